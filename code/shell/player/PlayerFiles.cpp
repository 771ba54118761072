#include "code/shell/player/PlayerFiles.h"

#include "code/shell/ShellHelpers.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFModsMgr.h"
#include "common/code/core/BFPaths.h"
#include "common/code/core/records/SharedFile.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "platform/os/Files.h"

#include <filesystem>

PlayerFiles::PlayerFiles(const BFString& folder, const char* ending)
    : mFolder(BFGameStateMgr::Get()->GetPaths()->mRoot + folder), mEnding(ending)
{
}

PlayerFiles PlayerFiles::Loadouts()
{
    return {BFGameStateMgr::Get()->GetPaths()->mLoadoutSaveFolder, ".load"};
}

PlayerFiles PlayerFiles::Characters()
{
    return {BFGameStateMgr::Get()->GetPaths()->mCustomSaveFolder, ".ccr"};
}

std::vector<BFString> PlayerFiles::GetNames() const
{
    std::vector<BFString> names;
    for (const std::string& file : ListFolder(mFolder.GetText(), std::string("*") + mEnding.GetText())) {
        names.emplace_back(file.substr(0, file.size() - mEnding.View().size()));
    }
    return names;
}

BFString PlayerFiles::GetPath(const BFString& name) const
{
    BFString file = name;
    file.Replace('\\', '/');
    file = file.From(int(file.View().rfind('/') + 1)); // also works without a slash
    file.TrimSpaces();
    return file.IsEmpty() || file.StartsWith(".") ? BFString() : mFolder + file + mEnding;
}

bool PlayerFiles::Exists(const BFString& name) const
{
    const BFString path = GetPath(name);
    std::error_code error; // the name may be too long
    return !path.IsEmpty() && std::filesystem::is_regular_file(FindRealPath(path.GetText()), error);
}

std::string PlayerFiles::Load(const BFString& name) const
{
    return Exists(name) ? LoadFile(FindRealPath(GetPath(name).GetText())) : std::string();
}

bool PlayerFiles::Save(const BFString& name, std::string_view bytes) const
{
    const BFString path = GetPath(name);
    std::error_code error; // reported by the failing write
    std::filesystem::create_directories(FindRealPath(mFolder.GetText()), error);
    const bool isSaved = !path.IsEmpty() && SaveFile(FindRealPath(path.GetText()), bytes);
    if (isSaved) {
        BFFileSystem::Get().PrepareWritePath(path.GetFileName(), mFolder);
        NoteSaved(path);
    }
    return isSaved;
}

bool PlayerFiles::Delete(const BFString& name) const
{
    const BFString path = GetPath(name);
    if (path.IsEmpty() || !DeleteFileAtPath(path.GetText())) {
        return false;
    }
    BFModsMgr::Get().RemoveFile(path.GetFileName(), mFolder);
    return true;
}

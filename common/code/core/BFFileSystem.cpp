#include "common/code/core/BFFileSystem.h"

#include "common/code/core/BFBinaryStream.h"
#include "platform/os/Files.h"

#include <algorithm>
#include <filesystem>
#include <sstream>

namespace {

BFString WithSlash(BFString folder)
{
    folder.Replace('\\', '/');
    return folder.EndsWith("/") ? folder : folder + "/";
}

bool LeavesFolder(const BFString& path)
{
    return ("/" + path + "/").Contains("/../");
}

} // namespace

BFString MakeFilePath(const BFString& path)
{
    BFString form = path;
    form.Replace('\\', '/');
    const BFString& base = BFFileSystem::Get().GetBaseFolder();
    if (form.StartsWith(base)) {
        BFString below = form.From(base.GetLength());
        below.MakeLower();
        return base + below;
    }
    if (!form.StartsWith("/")) {
        form.MakeLower();
    }
    return form;
}

BFString MakeFolderPath(const BFString& folder)
{
    std::error_code error;
    const std::filesystem::path whole = std::filesystem::absolute(WithSlash(folder).GetText(), error);
    return MakeFilePath(whole.lexically_normal().string());
}

bool FileExists(const BFString& path)
{
    const BFString form = MakeFilePath(path);
    const int name = form.FindLast('/') + 1;
    return !ListFolder(form.Mid(0, name).GetText(), form.From(name)).empty();
}

bool IsFileNewer(const BFString& first, const BFString& second)
{
    const std::int64_t firstTime = GetWriteTime(MakeFilePath(first).GetText());
    return firstTime != 0 && firstTime < GetWriteTime(MakeFilePath(second).GetText());
}

void BFFINDFILE::Add(const BFString& folder, const BFString& name)
{
    if (mNames.insert(name).second) {
        mPaths.Append(folder + name);
    }
}

BFFileSystem& BFFileSystem::Get()
{
    static BFFileSystem fileSystem;
    return fileSystem;
}

void BFFileSystem::BuildRoots(const BFString& dataPrefix)
{
    std::error_code error;
    mBaseFolder = WithSlash(std::filesystem::current_path(error).string());
    mRoots.clear();
    const BFString data = WithSlash(dataPrefix);
    mRoots.push_back(std::make_unique<BFSearchRoot>(data, true));
    mRoots.back()->AddFolders((mBaseFolder + data).GetText(), true);

    const std::string mods = FindRealPath((mBaseFolder + "mods/").GetText());
    for (const std::string& name : ListFolder(mods, "*.*")) {
        if (!name.starts_with('.') && std::filesystem::is_directory(FindRealPath(mods + name), error)) {
            AddRoot("mods/" + name + "/", false);
        }
    }
}

bool BFFileSystem::LoadIndex(const BFString& indexFile)
{
    std::istringstream in(LoadFile(indexFile.GetText()));

    mRoots.clear();
    mBaseFolder.ReadBin(in);
    mBaseFolder.Replace('\\', '/');
    BFString path;
    path.ReadBin(in);
    BFSearchRoot& root = *mRoots.emplace_back(std::make_unique<BFSearchRoot>(path, true));

    const BFString saves = MakeFolderPath("data/save/");
    std::vector<BFSearchDirectory*> directories(ReadCount(in, 4));
    for (BFSearchDirectory*& directory : directories) {
        path.ReadBin(in);
        path = MakeFilePath(path);
        if (LeavesFolder(path)) {
            return false;
        }
        directory = &root.AddDirectory(MakeFilePath(mBaseFolder + path));
    }
    for (std::uint32_t left = ReadCount(in, 5); left > 0; --left) {
        const auto directory = ReadBytes<std::uint8_t>(in);
        path.ReadBin(in);
        const BFString name = MakeFilePath(path).GetFileName();
        if (!in || directory >= directories.size() || name == "..") {
            return false;
        }
        if (!directories[directory]->path.StartsWith(saves)) {
            root.AddFile(*directories[directory], name);
        }
    }
    root.AddFolders(saves.GetText(), true); // the index is older than the player's files
    return bool(in);
}

BFSearchRoot& BFFileSystem::AddRoot(const BFString& path, bool withTop)
{
    BFSearchRoot& root = *mRoots.emplace_back(std::make_unique<BFSearchRoot>(path, false));
    root.AddFolders((mBaseFolder + path).GetText(), withTop);
    return root;
}

bool BFFileSystem::FindFile(const BFString& name, BFString& path) const
{
    return FindFileInDirectory(name, "", path, false);
}

bool BFFileSystem::FindFileInDirectory(const BFString& name, std::string_view directorySuffix, BFString& path,
                                       bool fallBack) const
{
    const BFString wanted = MakeFilePath(name.GetFileName());
    path.Clear();
    for (const auto& root : mRoots) {
        if (root->IsEnabled() && path.IsEmpty()) {
            path = root->FindFile(wanted, directorySuffix);
        }
    }
    return !path.IsEmpty() || (fallBack && FindFile(wanted, path));
}

bool BFFileSystem::Exists(const BFString& name) const
{
    BFString path;
    return FindFile(name, path);
}

BFString BFFileSystem::FindOwnFile(const BFString& name, std::string_view directorySuffix) const
{
    const auto main = std::ranges::find_if(mRoots, [](const auto& root) { return root->IsMain(); });
    return main == mRoots.end() ? BFString()
                                : (*main)->FindFile(MakeFilePath(name.GetFileName()), directorySuffix);
}

BFFINDFILE BFFileSystem::CreateFileList(const BFString& fileSuffix, std::string_view directorySuffix) const
{
    BFFINDFILE list;
    for (const auto& root : mRoots) {
        if (root->IsEnabled()) {
            root->ListFiles(MakeFilePath(fileSuffix), directorySuffix, list);
        }
    }
    return list;
}

bool BFFileSystem::PrepareWritePath(const BFString& fileName, const BFString& folder)
{
    if (mRoots.empty()) {
        return false;
    }
    const auto data = std::ranges::find_if(
        mRoots, [](const auto& root) { return root->IsEnabled() && root->GetPath() == "data/"; });
    BFSearchRoot& root = data == mRoots.end() ? *mRoots.front() : **data;
    const BFString path = MakeFolderPath(folder);
    BFSearchDirectory* directory = root.FindDirectory(path);
    if (directory && root.AddFile(*directory, MakeFilePath(fileName).GetFileName())) {
        return false;
    }
    root.AddFirst(path);
    return true;
}

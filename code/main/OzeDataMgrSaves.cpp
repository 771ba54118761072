// The list of saved games, from the oldest to the newest, as the menus show it.
#include "code/main/OzeDataMgr.h"

#include "code/main/OzeSaveGameHeader.h"
#include "code/main/OzeStateMgr.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFPaths.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "platform/os/Files.h"

#include <algorithm>
#include <fstream>

bool OzeDataMgr::LoadSaveHeaders()
{
    mSaves.clear();
    const BFPaths& paths = *BFGameStateMgr::Get()->GetPaths();
    RemoveUnfinishedFiles((paths.mRoot + paths.mGameSaveFolder).GetText());
    BFFINDFILE files = BFFileSystem::Get().CreateFileList(".sav", paths.mGameSaveFolder);
    while (files.HasNext()) {
        const BFString& path = files.Next();
        std::ifstream file(FindRealPath(path.GetText()), std::ios::binary);
        OzeSaveGameHeader header;
        if (file && header.ReadBin(file)) {
            header.mFileName = path.GetFileName(); // the file may have been renamed or copied
            header.mWriteTime = GetWriteTime(path.GetText());
            const auto isLater = [&](const OzeSaveGameHeader& other) {
                return other.CompareTime(header) >= 0;
            };
            mSaves.insert(std::ranges::find_if(mSaves, isLater), header);
        }
    }
    return true;
}

void OzeDataMgr::AddSaveHeader(const OzeSaveGameHeader& header)
{
    const auto same = std::ranges::find(mSaves, header.mFileName, &OzeSaveGameHeader::mFileName);
    if (same != mSaves.end()) {
        mSaves.erase(same);
    }
    mSaves.push_back(header);
}

void OzeDataMgr::RemoveSaveHeader(const OzeSaveGameHeader& header)
{
    std::erase_if(mSaves, [&header](const OzeSaveGameHeader& each) { return &each == &header; });
}

BFString OzeDataMgr::NextSaveGameName() const
{
    constexpr std::uint32_t kSave = TextId(103, 338);
    BFString base = BFStrMgr::Get() ? BFStrMgr::Get()->GetString(kSave) : BFString();
    base.MakeLower(); // like all names in the file system
    BFString name, path;
    int number = 0;
    do { // another copy of the game may have saved since the files were listed
        name = base + BFString::FormatZeroPadded(number++, 4) + ".sav";
    } while (BFFileSystem::Get().FindFileInDirectory(name, "mission/", path, true) ||
             FileExists(OzeStateMgr::Get()->GetSavePath(name)));
    return name;
}

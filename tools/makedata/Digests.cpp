#include "code/main/DataDigests.h"
#include "platform/os/Files.h"
#include "tools/makedata/Parts.h"

// With these checksums the game detects modified equipment files.
bool ListDigests(const DataFolders& folders)
{
    const std::filesystem::path equipment = folders.to / "equip";
    DataDigests digests;
    for (const std::string& name : ListFolder(equipment, "*.*")) {
        digests.Add((equipment / name).string());
    }
    std::error_code error; // Save() reports it
    std::filesystem::create_directories(folders.to / "motion", error);
    return digests.Save((folders.to / "motion/animdata0.bin").string());
}

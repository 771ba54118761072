#include "platform/os/Files.h"
#include "tools/makedata/Parts.h"

// The files that people write by hand.
bool CopyTexts(const DataFolders& folders)
{
    const std::pair<std::filesystem::path, std::filesystem::path> kFolders[] = {
        {folders.from / "sample", folders.to}, {folders.from / "mods", GetModsFolder(folders)}};
    for (const auto& [source, target] : kFolders) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
            if (entry.is_regular_file() &&
                !WriteDataFile(target / entry.path().lexically_relative(source), LoadFile(entry.path()))) {
                return false;
            }
        }
    }
    return true;
}

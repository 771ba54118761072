#include "platform/os/Files.h"
#include "tools/makedata/Parts.h"

#include <regex>

namespace {

// Sources name a sound by bank and event in hexadecimal, as sounds.xml does: "5A:2". The game reads one
// number, so this converts them.
std::string NumberSounds(const std::string& text)
{
    static const std::regex kSound(R"re((Sound(?:ID)?=")([0-9A-F]+):([0-9A-F]+)")re", std::regex::icase);
    std::string numbered;
    auto rest = text.cbegin();
    for (std::sregex_iterator sound(text.begin(), text.end(), kSound), end; sound != end; ++sound) {
        const unsigned long bank = std::stoul((*sound)[2], nullptr, 16),
                            event = std::stoul((*sound)[3], nullptr, 16);
        numbered.append(rest, (*sound)[1].second).append(std::to_string(bank << 16 | event)) += '"';
        rest = (*sound)[0].second;
    }
    return numbered.append(rest, text.cend());
}

} // namespace

// Copies the files that are written by hand. Players may have entered another address in onlineservice.ini.
bool CopyTexts(const DataFolders& folders)
{
    const std::pair<std::filesystem::path, std::filesystem::path> kFolders[] = {
        {folders.from / "sample", folders.to}, {folders.from / "mods", GetModsFolder(folders)}};
    for (const auto& [source, target] : kFolders) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
            const std::filesystem::path copy = target / entry.path().lexically_relative(source);
            const bool isKept = copy.filename() == "onlineservice.ini" && std::filesystem::exists(copy);
            if (entry.is_regular_file() && !isKept &&
                !WriteDataFile(copy, NumberSounds(LoadFile(entry.path())))) {
                return false;
            }
        }
    }
    return true;
}

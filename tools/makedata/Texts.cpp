#include "common/code/core/BFXMLDocument.h"
#include "platform/os/Files.h"
#include "tools/makedata/Parts.h"

#include <cstdio>
#include <fstream>
#include <sstream>

namespace {

std::string ReadWhole(const std::filesystem::path& path)
{
    std::ostringstream text;
    text << std::ifstream(path, std::ios::binary).rdbuf();
    return text.str();
}

} // namespace

const BFXMLTag* ParseSource(const std::filesystem::path& path, const char* rootName, BFXMLDocument& document)
{
    std::ifstream file(path);
    const BFXMLTag* const root = document.Parse(file) ? document.GetRootTag(rootName) : nullptr;
    if (!root) {
        std::fprintf(stderr, "%s: %s\n", path.c_str(), document.GetErrorText().GetText());
    }
    return root;
}

bool WriteDataFile(const std::filesystem::path& path, std::string_view content)
{
    if (std::filesystem::exists(path) && ReadWhole(path) == content) {
        return true;
    }
    std::error_code error;
    std::filesystem::create_directories(path.parent_path(), error);
    if (!SaveFile(path, content)) {
        std::fprintf(stderr, "could not write %s\n", path.c_str());
        return false;
    }
    return true;
}

// The files that people write by hand.
bool CopyTexts(const DataFolders& folders)
{
    const std::pair<std::filesystem::path, std::filesystem::path> kFolders[] = {
        {folders.from / "sample", folders.to}, {folders.from / "mods", GetModsFolder(folders)}};
    for (const auto& [source, target] : kFolders) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(source)) {
            if (entry.is_regular_file() &&
                !WriteDataFile(target / entry.path().lexically_relative(source), ReadWhole(entry.path()))) {
                return false;
            }
        }
    }
    return true;
}

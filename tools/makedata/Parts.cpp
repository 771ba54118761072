#include "tools/makedata/Parts.h"

#include "common/code/core/records/XMLFile.h"
#include "platform/os/Files.h"

#include <cstdio>

const BFXMLTag* ParseSource(const std::filesystem::path& path, const char* rootName, BFXMLDocument& document)
{
    const std::string error = ReadXMLFile(path.c_str(), rootName, document);
    if (!error.empty()) {
        std::fprintf(stderr, "%s\n", error.c_str());
    }
    return error.empty() ? document.GetRoot() : nullptr;
}

bool WriteDataFile(const std::filesystem::path& path, std::string_view content)
{
    if (std::filesystem::exists(path) && LoadFile(path) == content) {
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

BFString GetText(const BFXMLTag& tag, const char* attribute, const BFString& normal)
{
    BFString text;
    return tag.GetAttribute(attribute, text) ? text : normal;
}

std::vector<BFString> Split(const BFString& text, char separator)
{
    std::vector<BFString> parts;
    for (int start = 0, end = 0; start < text.GetLength(); start = end + 1) {
        end = text.FindCharFrom(separator, start);
        end = end < 0 ? text.GetLength() : end;
        parts.push_back(text.Mid(start, end));
    }
    return parts;
}

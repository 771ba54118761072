#include "common/code/core/records/XMLFile.h"

#include "platform/os/Files.h"
#include "platform/os/Latin1.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace {

// The parser accepts neither elements in comments nor anything before the root element, where editors write a
// byte order mark or a declaration.
void RemoveExtras(std::string& text)
{
    for (std::size_t start = 0; (start = text.find("<!--", start)) != text.npos;) {
        start += 4;
        const std::size_t length = std::min(text.find("-->", start), text.size()) - start;
        text.replace(start, length, length, ' ');
    }
    std::size_t root = text.find('<');
    while (root != text.npos && (text[root + 1] == '!' || text[root + 1] == '?')) {
        root = text.find('<', root + 1);
    }
    text.erase(0, root);
}

} // namespace

std::string ReadXMLFile(const BFString& path, const char* rootName, BFXMLDocument& document,
                        const char* stopName)
{
    std::string text = FromEditor(LoadFile(path.GetText()));
    if (text.empty() && !std::ifstream(FindRealPath(path.GetText()))) {
        return "Could not open file " + std::string(path);
    }
    RemoveExtras(text);
    std::istringstream in(std::move(text));
    const bool isParsed = document.Parse(in, stopName);
    if (isParsed && document.GetRootTag(rootName)) {
        return "";
    }
    const std::string error = isParsed ? "Invalid XML root node" : document.GetErrorText().GetText();
    return error + " in file: " + std::string(path);
}

std::string WriteXMLFile(const BFString& path, BFXMLWriter& document, bool attributesOnLines)
{
    std::ostringstream text;
    document.WriteBool(text, attributesOnLines);
    const bool isSaved = SaveFile(path.GetText(), ToUtf8(text.str())); // editors expect UTF-8
    return isSaved ? "" : "Could not open " + std::string(path) + " for saving";
}

#include "common/code/core/records/XMLFile.h"

#include "platform/os/Files.h"

#include <fstream>
#include <sstream>

std::string ReadXMLFile(const BFString& path, const char* rootName, BFXMLDocument& document,
                        const char* stopName)
{
    std::ifstream in(FindRealPath(path.GetText()));
    if (!in) {
        return "Could not open file " + std::string(path);
    }
    if (!document.Parse(in, stopName)) {
        return std::string(document.GetErrorText());
    }
    return document.GetRootTag(rootName) ? "" : kWrongRoot;
}

std::string WriteXMLFile(const BFString& path, BFXMLWriter& document, bool attributesOnLines)
{
    std::ostringstream text;
    document.WriteBool(text, attributesOnLines);
    return SaveFile(path.GetText(), text.str()) ? "" : "Could not open " + std::string(path) + " for saving";
}

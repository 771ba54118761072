#pragma once

#include "common/code/core/BFXMLDocument.h"

#include <iosfwd>
#include <string_view>

// A document to fill and save, with one element per line, indented with tabs.
//   BFXMLWriter file("KeyBindings");
//   file.GetRoot()->AddChild(BFXMLTag::CreateWithInt("Version", 3));
//   file.WriteBool(stream, false);
class BFXMLWriter : public BFXMLDocument {
public:
    explicit BFXMLWriter(const BFString& rootName) : BFXMLDocument(rootName) {}
    void WriteBool(std::ostream& out, bool attributesOnLines); // true: each attribute on a line of its own

private:
    void WriteTag(std::ostream& out, const BFXMLTag& tag, int depth) const;
    static void WriteEscaped(std::ostream& out, std::string_view text);

    bool mAttributesOnLines = false;
};

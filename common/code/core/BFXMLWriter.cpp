/*
 * Writes a document's tree as indented XML that BFXMLParser can read back. WriteBool stores the
 * layout choice and starts at the root, and WriteTag calls itself for the children, one tab deeper
 * each time. Names go out as they are, while values and texts pass through WriteEscaped.
 */
#include "common/code/core/BFXMLWriter.h"

#include <ostream>
#include <string>

void BFXMLWriter::WriteBool(std::ostream& out, bool attributesOnLines)
{
    mAttributesOnLines = attributesOnLines;
    // A document without a root writes nothing at all.
    if (const BFXMLTag* root = GetRoot()) {
        WriteTag(out, *root, 0);
        out << std::endl;
    }
}

// Ends without a line break; the caller adds those between elements.
void BFXMLWriter::WriteTag(std::ostream& out, const BFXMLTag& tag, int depth) const
{
    const std::string indent(std::size_t(depth), '\t');
    out << indent << '<' << tag.GetName();
    for (const BFXMLAttribute& attribute : tag.Attributes()) {
        if (mAttributesOnLines) {
            out << '\n' << indent << '\t';
        } else {
            out << ' ';
        }
        out << attribute.mName << " = \"";
        WriteEscaped(out, attribute.mValue);
        out << '"';
    }
    if (tag.GetFirstChild()) { // a text beside children isn't written
        out << '>';
        for (const BFXMLTag& child : tag.Children()) {
            out << '\n';
            WriteTag(out, child, depth + 1);
        }
        out << '\n' << indent << "</" << tag.GetName() << '>';
    } else if (!tag.GetValue().IsEmpty()) {
        const std::string_view value = tag.GetValue();
        // The reader skips leading whitespace and takes a leading quote for the start of a quoted text. After
        // an empty pair of quotes it keeps both.
        const bool isSkipped = std::string_view(" \t\r\n'").find(value.front()) != std::string_view::npos;
        // The text 'tis is written as '''tis, so the reader drops the empty pair and keeps the
        // rest. A leading double quote needs no such help, since it's written as &quot;.
        out << (isSkipped ? ">''" : ">");
        WriteEscaped(out, value);
        out << "</" << tag.GetName() << '>';
    } else {
        out << "/>";
    }
}

// Escapes exactly the four characters that the parser decodes. '&' has to be among them: a text
// "&amp;" goes out as "&amp;amp;" and is decoded once. Single quotes can stay, as attributes are
// written in double quotes.
void BFXMLWriter::WriteEscaped(std::ostream& out, std::string_view text)
{
    for (const char character : text) {
        switch (character) {
        case '"':
            out << "&quot;";
            break;
        case '&':
            out << "&amp;";
            break;
        case '<':
            out << "&lt;";
            break;
        case '>':
            out << "&gt;";
            break;
        default:
            out.put(character);
        }
    }
}

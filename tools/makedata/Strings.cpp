#include "tools/makedata/Interface.h"

#include "code/data/FieldValue.h"
#include "common/code/core/BFBinaryStream.h"

bool MakeStrings(const DataFolders& folders)
{
    BFXMLDocument document;
    const BFXMLTag* const source = ParseSource(folders.from / "sample-src/strings.xml", "Strings", document);
    if (!source) {
        return false;
    }
    struct Table {
        BFString name;
        std::vector<BFString> entries;
    };
    std::vector<Table> tables;
    for (const BFXMLTag& tag : source->Children()) {
        const auto number = std::size_t(ParseInt(GetText(tag, "number")));
        tables.resize(std::max(tables.size(), number + 1));
        Table& table = tables[number];
        table.name = GetText(tag, "name");
        for (const BFXMLTag& text : tag.Children()) {
            const auto entry = std::size_t(ParseInt(GetText(text, "number")));
            table.entries.resize(std::max(table.entries.size(), entry + 1));
            table.entries[entry] = text.GetValue();
        }
    }

    std::ostringstream out;
    BFString("Texts").WriteBin(out);
    WriteBytes(out, std::uint32_t(1));
    WriteBytes(out, std::uint16_t(tables.size()));
    for (const Table& table : tables) {
        table.name.WriteBin(out);
        BFString().WriteBin(out);          // no file of its own
        WriteBytes(out, std::uint16_t(0)); // no flag, nor is it read on demand
        WriteBytes(out, std::uint16_t(table.entries.size()));
        for (const BFString& text : table.entries) {
            text.WriteBin(out);
            WriteBytes(out, std::uint16_t(0));
        }
    }
    return WriteDataFile(folders.to / "shell/english/strings.bfres", out.str());
}

#include "tools/makedata/interface/Interface.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/records/FieldValue.h"

#include <map>

namespace {

struct Table {
    BFString name;
    BFString rest; // used for entries without a text
    std::vector<BFString> entries;
};
struct Texts {
    std::vector<Table> tables;
    std::map<BFString, BFString> named;
};

// French has spaces before some punctuation marks and after opening quotes. No line may break there.
BFString KeepPunctuationWithWords(std::string text)
{
    constexpr std::string_view kPunctuation = "?!:;\xBB"; // the last one is a closing quote
    constexpr char kOpeningQuote = '\xAB', kNoBreakSpace = '\xA0';
    for (std::size_t i = 1; i + 1 < text.size(); ++i) {
        if (text[i] == ' ' &&
            (text[i - 1] == kOpeningQuote || kPunctuation.find(text[i + 1]) != kPunctuation.npos)) {
            text[i] = kNoBreakSpace;
        }
    }
    return text;
}

void ReadTable(const BFXMLTag& tag, std::vector<Table>& tables)
{
    const auto number = std::size_t(ParseInt(GetText(tag, "number")));
    tables.resize(std::max(tables.size(), number + 1));
    Table& table = tables[number];
    table.name = GetText(tag, "name", table.name);
    if (const BFString rest = GetText(tag, "rest"); !rest.IsEmpty()) {
        table.rest = KeepPunctuationWithWords(std::string(rest));
    }
    for (const BFXMLTag& text : tag.Children()) {
        const auto entry = std::size_t(ParseInt(GetText(text, "number")));
        table.entries.resize(std::max(table.entries.size(), entry + 1));
        table.entries[entry] = KeepPunctuationWithWords(std::string(text.GetValue()));
    }
}

bool ReadTexts(const std::filesystem::path& path, Texts& texts)
{
    BFXMLDocument document;
    const BFXMLTag* const source = ParseSource(path, "Strings", document);
    if (!source) {
        return false;
    }
    for (const BFXMLTag& tag : source->Children()) {
        if (tag.GetName() == "Table") {
            ReadTable(tag, texts.tables);
            continue;
        }
        for (const BFXMLTag& text : tag.Children()) {
            texts.named[GetText(text, "name")] = KeepPunctuationWithWords(std::string(text.GetValue()));
        }
    }
    return true;
}

std::string MakeTables(const std::vector<Table>& tables)
{
    std::ostringstream out;
    BFString("Texts").WriteBin(out);
    WriteBytes(out, std::uint32_t(1));
    WriteBytes(out, std::uint16_t(tables.size()));
    for (const Table& table : tables) {
        table.name.WriteBin(out);
        BFString().WriteBin(out);          // no file of its own
        WriteBytes(out, std::uint16_t(0)); // no flags, not read on demand
        WriteBytes(out, std::uint16_t(table.entries.size()));
        for (const BFString& text : table.entries) {
            (text.IsEmpty() ? table.rest : text).WriteBin(out);
            WriteBytes(out, std::uint16_t(0));
        }
    }
    return out.str();
}

std::string MakeNamedTexts(const std::map<BFString, BFString>& texts)
{
    std::string lines;
    for (const auto& [name, text] : texts) {
        lines += '"' + std::string(name.View()) + "\" \"";
        for (const char letter : text.View()) {
            lines += letter == '"' || letter == '\\' ? std::string{'\\', letter} : std::string{letter};
        }
        lines += "\"\n";
    }
    return lines;
}

bool WriteTexts(const std::filesystem::path& folder, const Texts& texts)
{
    return WriteDataFile(folder / "strings.bfres", MakeTables(texts.tables)) &&
           WriteDataFile(folder / "strings.txt", MakeNamedTexts(texts.named));
}

} // namespace

bool MakeStrings(const DataFolders& folders)
{
    const std::filesystem::path sources = folders.from / "sample-src", shell = folders.to / "shell";
    Texts english;
    if (!ReadTexts(sources / "strings.xml", english) || !WriteTexts(shell / "english", english)) {
        return false;
    }
    for (const std::string language : {"french", "spanish", "german", "italian"}) {
        Texts texts = english;
        if (!ReadTexts(sources / ("strings-" + language + ".xml"), texts) ||
            !WriteTexts(shell / language, texts)) {
            return false;
        }
    }
    return true;
}

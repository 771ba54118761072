#include "common/code/ui/BFStrMgr.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/ui/BFInterfaceFile.h"
#include "common/code/ui/BFTokenizer.h"
#include "platform/os/Latin1.h"

#include <ranges>

int BFStrMgr::Initialize()
{
    mInitialized = true;
    return 0;
}

bool BFStrMgr::FindFile(const BFString& name, BFString& path) const
{
    return BFFileSystem::Get().FindFileInDirectory(name, mFolder, path, true);
}

bool BFStrMgr::LoadStrings(const BFString& folder)
{
    constexpr std::string_view kMethod = "BFStrMgr::LoadStrings";
    mFolder = folder;
    bool isSound = true;
    BFString path;
    if (const BFString name = "strings.bfres"; FindFile(name, path)) {
        isSound = ReadInterfaceFileOrFallBack(path, mFolder.View(), kMethod,
                                              [this](std::istream& in) { ReadTables(in); });
    } else {
        BFErrorRecord(kMethod, 124) << "could not find " << name << '\n';
    }
    mKeyedTexts.Clear(); // otherwise those of a mod would outlast it
    const auto readKeyed = [&](const BFString& file) {
        isSound &= ReadInterfaceFile(file, kMethod, [this](std::istream& in) { ReadKeyedTexts(in); });
    };
    if (const BFString name = "strings.txt"; FindFile(name, path)) {
        // Mods need only contain the texts that they add or change. The file found first is read last, so it
        // wins.
        for (const auto& root : std::views::reverse(BFFileSystem::Get().GetRoots())) {
            const BFString file = root->IsEnabled() ? root->FindFile(name, mFolder.View()) : BFString();
            if (!file.IsEmpty() && file != path) {
                readKeyed(file);
            }
        }
        readKeyed(path);
    } else {
        BFErrorRecord(kMethod, 138) << "could not find " << name << '\n';
    }
    return isSound;
}

void BFStrMgr::ReadTables(std::istream& in)
{
    BFString().ReadBin(in); // title and number, for information only
    in.ignore(4);
    const auto count = ReadBytes<std::uint16_t>(in);
    mTables.clear();
    for (std::uint32_t i = 0; i < count && in; ++i) {
        Table& table = mTables.emplace_back();
        table.name.ReadBin(in);
        table.fileName.ReadBin(in);
        in.ignore(1);
        table.isOnDemand = ReadBytes<std::uint8_t>(in) != 0;
        if (!table.isOnDemand) {
            ReadEntries(in, table);
        }
    }
}

void BFStrMgr::ReadEntries(std::istream& in, Table& table)
{
    table.isLoaded = true;
    table.entries.clear();
    const auto count = ReadBytes<std::uint16_t>(in);
    for (std::uint32_t i = 0; i < count && in; ++i) {
        table.entries.emplace_back().ReadBin(in);
        in.ignore(2);
    }
}

void BFStrMgr::ReadKeyedTexts(std::istream& in)
{
    constexpr std::size_t kLongestLine = 2046;
    for (std::string line; std::getline(in, line);) {
        if (line.size() > kLongestLine) {
            return in.setstate(std::ios::failbit);
        }
        line = FromEditor(line);
        BFTokenizer words(line);
        const BFString key = words.NextToken();
        words.SkipDelimiters();
        if (words.IsAtEnd() || key.StartsWith("//")) {
            continue;
        }
        const BFString text = words.NextToken();
        if (const auto known = mKeyedTexts.FindByName(key); known != mKeyedTexts.End()) {
            known->second = text;
        } else {
            mKeyedTexts.Insert(key, text);
        }
    }
    in.clear(); // reaching the end isn't an error
}

void BFStrMgr::LoadTable(std::uint32_t index)
{
    if (index >= mTables.size() || mTables[index].isLoaded) {
        return;
    }
    Table& table = mTables[index];
    if (BFString path; FindFile(table.fileName, path)) {
        ReadInterfaceFile(path, "BFStrMgr::LoadTable",
                          [&table](std::istream& in) { ReadEntries(in, table); });
        table.isLoaded = true; // even if damaged: avoids reading the file again for each text
    } else {
        BFErrorRecord("BFStrMgr::LoadTable", 224) << "could not find [" << table.fileName << "]\n";
    }
}

void BFStrMgr::UnloadTable(std::uint32_t index)
{
    if (index < mTables.size() && mTables[index].isOnDemand) {
        mTables[index].entries.clear(); // copies in use elsewhere stay valid
        mTables[index].isLoaded = false;
    }
}

BFString BFStrMgr::GetString(std::uint32_t id)
{
    const std::uint32_t index = id >> 20, entry = id & 0xFFFFF;
    if (index >= mTables.size()) {
        return "<invalid>";
    }
    LoadTable(index);
    const Table& table = mTables[index];
    if (entry < table.entries.size()) {
        return table.entries[entry];
    }
    return "NULL table=" + table.name + ", idx=" + std::to_string(entry);
}

bool BFStrMgr::HasString(std::uint32_t id)
{
    const std::uint32_t index = id >> 20, entry = id & 0xFFFFF;
    LoadTable(index);
    return index < mTables.size() && entry < mTables[index].entries.size();
}

BFString BFStrMgr::FormatString(std::uint32_t id, const Arguments& texts)
{
    const BFString format = GetString(id);
    std::string result;
    for (const char* c = format.GetText(); *c != '\0'; ++c) {
        if (*c != '%') {
            result += *c;
            continue;
        }
        const char code = *++c;
        if (code == '\0') {
            break;
        }
        if (code >= '0' && code <= '9') {
            const char* const text = texts[std::size_t(code - '0')];
            result += text ? text : "";
        } else {
            result += code == '%' ? "%" : std::string{'%', code};
        }
    }
    return result;
}

BFString BFStrMgr::GetKeyedString(const BFString& key) const
{
    const auto found = mKeyedTexts.FindByName(key);
    return found != mKeyedTexts.End() ? found->second : "!find key [" + key + "]";
}

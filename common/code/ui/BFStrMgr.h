#pragma once

#include "common/code/core/BFCounted.h"
#include "common/code/core/BFMap.h"
#include "common/code/core/BFString.h"
#include "common/code/framework/BFSingleton.h"

#include <array>
#include <vector>

constexpr std::uint32_t TextId(std::uint32_t table, std::uint32_t entry)
{
    return table << 20 | entry;
}

// All texts shown to the player, in one language. They are found by id or by key. A missing text is replaced
// by one that says so.
class BFStrMgr : public BFCounted, public BFSingleton<BFStrMgr> {
public:
    int Initialize();
    bool LoadStrings(const BFString& folder); // false when a file is damaged
    bool ReloadStrings() { return mFolder.IsEmpty() || LoadStrings(mFolder); }
    void LoadTable(std::uint32_t table); // on-demand tables are otherwise read on first use
    void UnloadTable(std::uint32_t table);

    BFString GetString(std::uint32_t id);
    bool HasString(std::uint32_t id);
    // %0 to %9 are replaced by the texts, %% by a percent sign.
    using Arguments = std::array<const char*, 10>; // null where not needed
    BFString FormatString(std::uint32_t id, const Arguments& texts);
    BFString FormatWithText(std::uint32_t id, const char* text) { return FormatString(id, {text}); }
    BFString GetKeyedString(const BFString& key) const;
    bool HasKey(const BFString& key) const { return mKeyedTexts.FindByName(key) != mKeyedTexts.End(); }

private:
    friend class BFSingleton<BFStrMgr>;
    BFStrMgr() = default;

    struct Table {
        BFString name = "String";
        BFString fileName; // only set for on-demand tables
        std::vector<BFString> entries;
        bool isOnDemand = false, isLoaded = false;
    };

    bool FindFile(const BFString& name, BFString& path) const;
    void ReadTables(std::istream& in);
    static void ReadEntries(std::istream& in, Table& table);
    void ReadKeyedTexts(std::istream& in);

    std::vector<Table> mTables;
    BFMap<BFString, BFString> mKeyedTexts;
    BFString mFolder;
    bool mInitialized = false;
};

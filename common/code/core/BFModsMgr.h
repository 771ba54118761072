#pragma once

#include "common/code/core/BFModInfo.h"
#include "common/code/core/BFString.h"

#include <iosfwd>
#include <vector>

// Decides which mods are active and whose files take precedence. Entry i belongs to the file system's root i,
// and the data folder has an entry too. Getters return an empty text, false or 0 for an index out of range.
class BFModsMgr {
public:
    static BFModsMgr& Get();

    void ScanMods(); // call it whenever the file system's roots have been rebuilt

    int GetModCount() const { return int(mMods.size()); }
    int GetActiveModCount() const;
    std::vector<BFString> GetActiveMods() const; // their paths, in order of precedence
    int FindMod(const BFString& path) const;     // "mods/name/" or "name/"; -1 when there is none
    int AddMod(const BFString& path);            // returns its index

    BFString GetModPath(int index, bool full) const;
    BFString GetModTitle(int index) const { return GetText(index, &BFModInfo::mTitle); }
    BFString GetModAuthor(int index) const { return GetText(index, &BFModInfo::mAuthor); }
    BFString GetModSupport(int index) const { return GetText(index, &BFModInfo::mSupport); }
    BFString GetModVersion(int index) const { return GetText(index, &BFModInfo::mVersion); }
    bool IsModValid(int index) const; // true for the data folder only
    bool IsModEnabled(int index) const;
    void EnableMod(int index) { SetEnabled(index, true); }
    void DisableMod(int index) { SetEnabled(index, false); }
    void EnableModByName(const BFString& path) { EnableMod(FindMod(path)); }

    int GetModOrder(int index) const;
    void SetModOrder(int index, int order); // takes effect with SortMods
    void SetModOrder(const BFString& path, int order) { SetModOrder(FindMod(path), order); }
    void SortMods();

    void LoadSettings(const BFString& fileName = "ModsSet.txt");
    void SaveModsSettings(const BFString& fileName); // merges the changes of other copies of the game
    void SaveSettings() { SaveModsSettings("ModsSet.txt"); }

    void RemoveFile(const BFString& fileName, const BFString& folder); // call it after deleting a file

private:
    BFModsMgr() = default;
    bool Has(int index) const { return index >= 0 && index < GetModCount(); }
    BFString GetText(int index, BFString BFModInfo::* text) const;
    void SetEnabled(int index, bool enabled);
    std::vector<BFString> ReadList(const BFString& fileName) const; // the listed mods that exist
    void ReadSettings(const BFString& fileName);
    void SaveList(const BFString& fileName, const std::vector<BFString>& own);

    std::vector<BFModInfo> mMods;
    std::vector<BFString> mKnown; // the active mods when the settings were last read or written here
};

#pragma once

#include "common/code/core/BFModInfo.h"
#include "common/code/core/BFString.h"

#include <iosfwd>
#include <vector>

// Decides which mods are active and whose files win. Entry i belongs to the file system's root i; the data
// folder has an entry too. An index out of range is answered with an empty text, false or 0.
class BFModsMgr {
public:
    static BFModsMgr& Get();

    void ScanMods(); // once, after the file system is built

    int GetModCount() const { return int(mMods.size()); }
    int GetActiveModCount() const;
    std::vector<BFString> GetActiveMods() const; // their paths, the one whose files win first
    int FindMod(const BFString& path) const;     // "mods/name/" or "name/"; -1 when there is none
    int AddMod(const BFString& path);            // answers its index

    BFString GetModPath(int index, bool full) const;
    BFString GetModTitle(int index) const { return GetText(index, &BFModInfo::mTitle); }
    BFString GetModAuthor(int index) const { return GetText(index, &BFModInfo::mAuthor); }
    BFString GetModSupport(int index) const { return GetText(index, &BFModInfo::mSupport); }
    BFString GetModVersion(int index) const { return GetText(index, &BFModInfo::mVersion); }
    bool IsModValid(int index) const; // the data folder, not a mod
    bool IsModEnabled(int index) const;
    void EnableMod(int index) { SetEnabled(index, true); }
    void DisableMod(int index) { SetEnabled(index, false); }
    void EnableModByName(const BFString& path) { EnableMod(FindMod(path)); }

    int GetModOrder(int index) const;
    void SetModOrder(int index, int order); // takes effect with SortMods
    void SetModOrder(const BFString& path, int order) { SetModOrder(FindMod(path), order); }
    void SortMods();

    void LoadSettings(const BFString& fileName = "ModsSet.txt");
    void SaveModsSettings(const BFString& fileName); // with what other copies of the game have switched
    void SaveSettings() { SaveModsSettings("ModsSet.txt"); }

    void RemoveFile(const BFString& fileName, const BFString& folder); // has been deleted; forget it

private:
    BFModsMgr() = default;
    bool Has(int index) const { return index >= 0 && index < GetModCount(); }
    BFString GetText(int index, BFString BFModInfo::* text) const;
    void SetEnabled(int index, bool enabled);
    std::vector<BFString> ReadList(const BFString& fileName) const; // the mods in it that are there
    void ReadSettings(const BFString& fileName);
    void SaveList(const BFString& fileName, const std::vector<BFString>& own);

    std::vector<BFModInfo> mMods;
    std::vector<BFString> mKnown; // the active ones, when the settings were read or written here
};

#include "common/code/core/BFModsMgr.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFTextTokenizer.h"
#include "common/code/core/records/SharedFile.h"
#include "platform/os/Files.h"
#include "platform/os/Latin1.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

BFModsMgr& BFModsMgr::Get()
{
    static BFModsMgr manager;
    return manager;
}

void BFModsMgr::ScanMods()
{
    mMods.clear();
    const auto& roots = BFFileSystem::Get().GetRoots();
    for (const auto& root : roots) {
        root->SetEnabled(root->IsMain());
        mMods.emplace_back(*root).mOrder = int(roots.size()) + 1;
    }
    for (const std::string& name : ListFolder("mods", "*.*")) { // a prebuilt index contains no mods
        const BFString path = MakeFilePath("mods/" + name + "/");
        std::error_code error;
        if (!name.starts_with('.') && std::filesystem::is_directory(FindRealPath(path.GetText()), error) &&
            FindMod(path) < 0) {
            AddMod(path);
        }
    }
    ReadSettings("ModsSet.txt");
    SortMods();
}

int BFModsMgr::GetActiveModCount() const
{
    return int(GetActiveMods().size());
}

std::vector<BFString> BFModsMgr::GetActiveMods() const
{
    std::vector<BFString> paths;
    for (const BFModInfo& mod : mMods) {
        if (mod.mRoot->IsEnabled() && !mod.mRoot->IsMain()) {
            paths.push_back(mod.GetName(true));
        }
    }
    return paths;
}

int BFModsMgr::FindMod(const BFString& path) const
{
    const auto found =
        std::ranges::find_if(mMods, [&](const BFModInfo& mod) { return mod.mRoot->GetPath() == path; });
    if (found != mMods.end()) {
        return int(found - mMods.begin());
    }
    return path.StartsWith("mods/") ? -1 : FindMod("mods/" + path);
}

int BFModsMgr::AddMod(const BFString& path)
{
    const int index = GetModCount();
    mMods.emplace_back(BFFileSystem::Get().AddRoot(path, false)).mOrder = index;
    return index;
}

BFString BFModsMgr::GetModPath(int index, bool full) const
{
    return Has(index) ? mMods[std::size_t(index)].GetName(full) : BFString();
}

BFString BFModsMgr::GetText(int index, BFString BFModInfo::* text) const
{
    return Has(index) ? mMods[std::size_t(index)].*text : BFString();
}

bool BFModsMgr::IsModValid(int index) const
{
    return Has(index) && mMods[std::size_t(index)].mRoot->IsMain();
}

bool BFModsMgr::IsModEnabled(int index) const
{
    return Has(index) && mMods[std::size_t(index)].mRoot->IsEnabled();
}

void BFModsMgr::SetEnabled(int index, bool enabled)
{
    if (Has(index)) {
        mMods[std::size_t(index)].mRoot->SetEnabled(enabled);
    }
}

int BFModsMgr::GetModOrder(int index) const
{
    return Has(index) ? mMods[std::size_t(index)].mOrder : 0;
}

void BFModsMgr::SetModOrder(int index, int order)
{
    if (Has(index)) {
        mMods[std::size_t(index)].mOrder = order;
    }
}

void BFModsMgr::SortMods()
{
    for (int i = 0; i < GetModCount(); ++i) {
        if (IsModValid(i)) {
            SetModOrder(i, i + GetModCount());
        }
    }
    for (bool swapped = true; swapped;) { // only a few entries, and their roots must move with them
        swapped = false;
        for (std::size_t i = 1; i < mMods.size(); ++i) {
            if (mMods[i].mOrder < mMods[i - 1].mOrder) {
                std::swap(mMods[i], mMods[i - 1]);
                BFFileSystem::Get().SwapRoots(i, i - 1);
                swapped = true;
            }
        }
    }
}

void BFModsMgr::LoadSettings(const BFString& fileName)
{
    const BFString path = MakeFilePath(fileName);
    if (!FileExists(path)) {
        BFErrorRecord("BFModsMgr::LoadSettings", 1393)
            << "BFModsMgr::LoadSettings: Could not find specified mod settings file " << path << '\n';
        return;
    }
    for (const BFModInfo& mod : mMods) {
        mod.mRoot->SetEnabled(mod.mRoot->IsMain());
    }
    ReadSettings(path);
    SortMods();
}

std::vector<BFString> BFModsMgr::ReadList(const BFString& fileName) const
{
    std::ifstream file(FindRealPath(fileName.GetText()));
    BFTextTokenizer words(file);
    std::vector<BFString> mods;
    for (BFString path; words.NextWord(path);) {
        path = MakeFilePath(path);
        if (!path.EndsWith("/")) { // people forget it
            path.AppendChar('/');
        }
        if (const int mod = FindMod(path); Has(mod) && !IsModValid(mod)) {
            mods.push_back(GetModPath(mod, true));
        }
    }
    return mods;
}

void BFModsMgr::ReadSettings(const BFString& fileName)
{
    mKnown = ReadList(fileName);
    int order = 0;
    for (const BFString& mod : mKnown) {
        EnableModByName(mod);
        SetModOrder(mod, ++order);
    }
}

void BFModsMgr::SaveModsSettings(const BFString& fileName)
{
    SaveList(fileName, GetActiveMods());
}

void BFModsMgr::SaveList(const BFString& fileName, const std::vector<BFString>& own)
{
    const FolderLock lock(fileName.GetText());
    const std::vector<BFString> stored = FileExists(fileName) ? ReadList(fileName) : mKnown;
    const auto isIn = [](const std::vector<BFString>& list, const BFString& mod) {
        return std::ranges::find(list, mod) != list.end();
    };
    std::vector<BFString> mods = own;
    std::erase_if(mods, [&](const BFString& mod) { return isIn(mKnown, mod) && !isIn(stored, mod); });
    std::ranges::copy_if(stored, std::back_inserter(mods),
                         [&](const BFString& mod) { return !isIn(own, mod) && !isIn(mKnown, mod); });
    for (const BFModInfo& mod : mMods) {
        if (mod.mRoot->IsEnabled() && mod.mRoot->IsMain()) {
            mods.push_back(mod.GetName(true));
        }
    }
    std::string text = "// MODS SETTINGS - LIST OF MODS ACTIVE ON THIS SYSTEM\n";
    for (const BFString& mod : mods) {
        text.append("\"").append(mod).append("\"\n");
    }
    if (SaveFile(fileName.GetText(), ToUtf8(text))) { // editors expect UTF-8
        mKnown = own;
        NoteSaved(fileName);
    } else {
        NoteUnsaved(fileName, [this, fileName, own] { SaveList(fileName, own); });
        BFErrorRecord("BFModsMgr::SaveModsSettings", 1471)
            << "BFModsSYSTEM: Could not open output file " << fileName << '\n';
    }
}

void BFModsMgr::RemoveFile(const BFString& fileName, const BFString& folder)
{
    for (const BFModInfo& mod : mMods) {
        mod.mRoot->RemoveFile(MakeFolderPath(folder), MakeFilePath(fileName).GetFileName());
    }
}

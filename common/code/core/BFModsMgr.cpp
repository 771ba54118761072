#include "common/code/core/BFModsMgr.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFTextTokenizer.h"
#include "platform/os/Files.h"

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
    for (const std::string& name : ListFolder("mods", "*.*")) { // a prebuilt index knows no mods
        const BFString path = MakeFilePath("mods/" + name + "/");
        std::error_code error;
        if (!name.starts_with('.') && std::filesystem::is_directory(FindRealPath(path.GetText()), error) &&
            FindMod(path) < 0) {
            AddMod(path);
        }
    }
    std::ifstream settings(FindRealPath("ModsSet.txt"));
    ReadSettings(settings);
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

BFString BFModsMgr::GetText(int index, BFString BFModInfo::*text) const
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
    for (bool swapped = true; swapped;) { // a few entries, and their roots have to move with them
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
    std::ifstream file(FindRealPath(path.GetText()));
    if (!file) {
        BFErrorRecord("BFModsMgr::LoadSettings", 1393)
            << "BFModsMgr::LoadSettings: Could not find specified mod settings file " << path << '\n';
        return;
    }
    for (const BFModInfo& mod : mMods) {
        mod.mRoot->SetEnabled(mod.mRoot->IsMain());
    }
    ReadSettings(file);
    SortMods();
}

void BFModsMgr::ReadSettings(std::istream& in)
{
    BFTextTokenizer words(in);
    int order = 0;
    for (BFString path; words.NextWord(path);) {
        EnableModByName(path);
        SetModOrder(path, ++order);
    }
}

void BFModsMgr::SaveModsSettings(const BFString& fileName) const
{
    std::string text = "// MODS SETTINGS - LIST OF MODS ACTIVE ON THIS SYSTEM\n";
    for (const bool main : {false, true}) {
        for (const BFModInfo& mod : mMods) {
            if (mod.mRoot->IsEnabled() && mod.mRoot->IsMain() == main) {
                text.append("\"").append(mod.GetName(true)).append("\"\n");
            }
        }
    }
    if (!SaveFile(fileName.GetText(), text)) {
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

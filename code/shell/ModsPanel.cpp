#include "code/shell/ModsPanel.h"

#include "code/main/OzeDataMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/GameSettingsPanel.h"
#include "common/code/core/BFModsMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

#include <istream>

namespace {

enum Child : std::uint32_t { kAvailableList, kActivateButton, kActiveList, kDeactivateButton };

// The data folder counts as a mod, but is neither listed nor changed.
bool IsListed(int mod)
{
    return !BFModsMgr::Get().IsModValid(mod);
}

void Renumber() // active mods first, then the data folder
{
    BFModsMgr& mods = BFModsMgr::Get();
    int order = 0;
    for (const bool isListed : {true, false}) {
        for (int mod = 0; mod < mods.GetModCount(); ++mod) {
            if (mods.IsModEnabled(mod) && IsListed(mod) == isListed) {
                mods.SetModOrder(mod, order++);
            }
        }
    }
}

void UseChosenMods()
{
    BFModsMgr::Get().SortMods();
    OzeDataMgr::Get()->ClearCatalog(); // otherwise weapons and characters of the previous mods remain
    OzeDataMgr::Get()->Reload(false, true);
}

} // namespace

void ModsPanel::Read(std::istream& in)
{
    ShellPanel::Read(in);
    if (GetChildCount() <= kDeactivateButton || !dynamic_cast<BFTable*>(GetChild(kAvailableList)) ||
        !dynamic_cast<BFTable*>(GetChild(kActiveList))) {
        in.setstate(std::ios::failbit);
    }
}

void ModsPanel::ResetImageSize()
{
    ShellPanel::ResetImageSize();
    mAvailable = static_cast<BFTable*>(GetChild(kAvailableList));
    mActive = static_cast<BFTable*>(GetChild(kActiveList));
}

void ModsPanel::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (on) {
        Fill();
    } else if (std::exchange(mIsChanged, false)) {
        UseChosenMods();
    }
}

void ModsPanel::Fill()
{
    const BFModsMgr& mods = BFModsMgr::Get();
    for (BFTable* const list : {mAvailable, mActive}) {
        list->ClearRows();
    }
    for (int mod = 0; mod < mods.GetModCount(); ++mod) {
        if (IsListed(mod)) {
            BFTable& list = mods.IsModEnabled(mod) ? *mActive : *mAvailable;
            list.AddRow(std::uint32_t(mod)).cells = {mods.GetModTitle(mod)};
        }
    }
    for (BFTable* const list : {mAvailable, mActive}) {
        list->SetEnabled(true);
        list->Refill(false);
    }
    GetChild(kActivateButton)->SetEnabled(!mAvailable->IsEmpty());
    GetChild(kDeactivateButton)->SetEnabled(!mActive->IsEmpty());
    ShowModInfo(mAvailable->IsEmpty() ? *mActive : *mAvailable);
}

void ModsPanel::Switch(BFTable& from, bool on)
{
    const int item = from.GetSelectedItem(), firstItem = from.GetFirstItem();
    const BFTable::Row* const row = from.GetRow(item);
    if (!row) {
        return;
    }
    BFModsMgr& mods = BFModsMgr::Get();
    const int mod = int(row->key);
    if (on) { // below the active mods, whose files take precedence
        mods.EnableMod(mod);
        mods.SetModOrder(mod, 2 * mods.GetModCount());
        mods.SortMods();
    } else {
        mods.DisableMod(mod);
    }
    Renumber();
    mods.SaveSettings();
    mIsChanged = true;
    Fill();
    from.KeepPlace(item, firstItem);
    if (!from.IsEmpty()) {
        ShowModInfo(from);
    }
}

void ModsPanel::DeactivateAll()
{
    BFModsMgr& mods = BFModsMgr::Get();
    for (int mod = 0; mod < mods.GetModCount(); ++mod) {
        if (IsListed(mod)) {
            mods.DisableMod(mod);
        }
    }
    Renumber();
    mods.SaveSettings();
    UseChosenMods();
}

void ModsPanel::ShowModInfo(BFTable& list) const
{
    constexpr std::uint32_t kAuthor = TextId(103, 317), kSupport = TextId(103, 318),
                            kVersion = TextId(103, 319);
    auto* const info = GetOwner()
                           ? dynamic_cast<GameSettingsPanel*>(GetOwner()->FindPanel(ShellRoot::kModInfoPanel))
                           : nullptr;
    const BFTable::Row* const row = list.GetRow(list.GetSelectedItem());
    if (!info) {
        return;
    }
    if (!row) {
        info->ShowTexts({});
        return;
    }
    const BFModsMgr& mods = BFModsMgr::Get();
    const int mod = int(row->key);
    const auto name = [](std::uint32_t text) { return BFStrMgr::Get()->GetString(text) + ": "; };
    info->ShowTexts({mods.GetModTitle(mod), name(kAuthor) + mods.GetModAuthor(mod),
                     name(kSupport) + mods.GetModSupport(mod), name(kVersion) + mods.GetModVersion(mod)});
}

bool ModsPanel::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked) {
        return ShellPanel::HandleMessage(message);
    }
    if (auto* const list = dynamic_cast<BFTable*>(clicked->GetParent())) {
        ShowModInfo(*list);
    } else if (clicked == GetChild(kActivateButton)) {
        Switch(*mAvailable, true);
    } else if (clicked == GetChild(kDeactivateButton)) {
        Switch(*mActive, false);
    }
    return true;
}

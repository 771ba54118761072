/*
 * Edits the key bindings in mBindings, a copy that Setup takes from the current mapping and
 * StoreBindings writes back and saves. One table selects a group, the other lists its actions with
 * their two keys. AskForKey hands the tab to the capture panel as a BFKeyBindings, whose AssignKey
 * override changes the copy and rebuilds the list. The mouse options go through the links of the
 * base class, and restoring defaults saves both kinds at once.
 */
#include "code/shell/options/OptionsTabControls.h"

#include "code/main/OzeInputMgr.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"

#include <algorithm>

namespace {

enum Child : std::uint32_t {
    kDescription,
    kGroups,
    kActions,
    kChangeButton,
    kSensitivity = 5,
    kReverseMouse,
    kDefaultsButton
};
constexpr std::uint16_t kKeyCapturePanel = 9; // child of the root
constexpr std::int32_t kNoKey = -1;

} // namespace

std::vector<OptionsTab::Link> OptionsTabControls::GetLinks(BFBaseOptions& options) const
{
    return {{kSensitivity, &options.mInput.mMouseLookSensitivity},
            {kReverseMouse, &options.mInput.mMouseLookReverseY}};
}

void OptionsTabControls::ResetImageSize()
{
    OptionsTab::ResetImageSize();
    mGroups = dynamic_cast<BFTable*>(GetChild(kGroups));
    mActions = dynamic_cast<BFTable*>(GetChild(kActions));
}

void OptionsTabControls::Setup()
{
    constexpr std::uint32_t kFirstText = TextId(103, 307), kGroupCount = 5;
    // ResetImageSize finds the tables, so it has to run before Setup; without both tables nothing
    // is loaded.
    if (!mGroups || !mActions) {
        return;
    }
    OptionsTab::Setup();
    mBindings = OzeInputMgr::Get()->GetCurrentMapping().mBindings;
    mGroup = 0;
    mGroups->ClearRows();
    // Groups are added in order from 0, so OnButton can use the selected row number as the group.
    for (std::uint32_t group = 0; group < kGroupCount; ++group) {
        mGroups->AddRow(group).cells = {BFStrMgr::Get()->GetString(kFirstText + group)};
    }
    mGroups->Refill(false);
    RebuildBindingList();
}

KeyBinding* OptionsTabControls::FindBinding(std::int32_t action)
{
    const auto found = std::ranges::find(mBindings, action, &KeyBinding::mAction);
    return found == mBindings.end() ? nullptr : &*found;
}

void OptionsTabControls::RebuildBindingList()
{
    // The selection is remembered as an action, because row numbers mean other actions once the
    // list is rebuilt for another group.
    const BFTable::Row* const selected = mActions->GetRow(mActions->GetSelectedItem());
    const std::uint32_t action = selected ? selected->key : 0;
    mActions->ClearRows();
    std::size_t row = 0;
    // A null row marks the end of the bindable actions; an action that has no entry in mBindings
    // is left out.
    while (const DefaultKeyBinding* const binding = OzeInputMgr::GetBindableRow(row++)) {
        const KeyBinding* const own = FindBinding(binding->mAction);
        if (binding->mGroup == mGroup && own) {
            mActions->AddRow(std::uint32_t(binding->mAction)).cells = {
                GetNameOfAction(binding->mAction), GetNameOfKey(own->mKey1), GetNameOfKey(own->mKey2)};
        }
    }
    if (mActions->FindRow(action)) {
        mActions->SelectKey(action);
    } else {
        mActions->SelectIndex(mActions->IsEmpty() ? -1 : 0);
    }
    mActions->Refill(false);
    ShowActionDescription();
}

void OptionsTabControls::ShowActionDescription()
{
    const BFTable::Row* const row = mActions->GetRow(mActions->GetSelectedItem());
    GetChild(kDescription)->SetText(row ? GetNameOfAction(std::int32_t(row->key), "_desc") : BFString());
}

std::vector<std::int32_t> OptionsTabControls::FindOtherActions(std::int32_t action, std::int32_t key) const
{
    std::vector<std::int32_t> others;
    for (const KeyBinding& binding : mBindings) {
        if (binding.mAction != action && (binding.mKey1 == key || binding.mKey2 == key)) {
            others.push_back(binding.mAction);
        }
    }
    return others;
}

bool OptionsTabControls::IsKeyFree(std::int32_t action, std::int32_t key) const
{
    return FindOtherActions(action, key).empty();
}

// Gives the action a key and takes it from the other actions. A free slot is used first, and when
// both are full the new key replaces both: from no keys, assigning A, B and C gives A, then A and
// B, then C alone.
void OptionsTabControls::AssignKey(std::int32_t action, std::int32_t key)
{
    if (KeyBinding* const binding = FindBinding(action)) {
        // A key the action already has changes nothing, so the options aren't marked as changed.
        if (binding->mKey1 == key || binding->mKey2 == key) {
            return;
        }
        if (binding->mKey1 != kNoKey && binding->mKey2 == kNoKey) {
            binding->mKey2 = key;
        } else {
            // An empty first slot leaves the second key alone; otherwise both slots were full and
            // the second is cleared.
            binding->mKey2 = binding->mKey1 == kNoKey ? binding->mKey2 : kNoKey;
            binding->mKey1 = key;
        }
        for (KeyBinding& other : mBindings) {
            for (std::int32_t* const taken : {&other.mKey1, &other.mKey2}) {
                if (&other != binding && *taken == key) {
                    *taken = kNoKey;
                }
            }
        }
    }
    RebuildBindingList();
    EnableApply();
}

void OptionsTabControls::AskForKey()
{
    ShellRoot& root = *ShellRoot::Get();
    const BFTable::Row* const row = mActions->GetRow(mActions->GetSelectedItem());
    if (auto* const panel = dynamic_cast<BFKeyCapturePanel*>(root.GetChild(kKeyCapturePanel)); panel && row) {
        panel->Ask(*this, std::int32_t(row->key));
        root.BringToFront(*panel);
        root.ShowScreenCentered(panel, mParent->GetId());
    }
}

void OptionsTabControls::StoreBindings() const
{
    OzeInputMgr::Get()->GetCurrentMapping().mBindings = mBindings;
    OzeInputMgr::Get()->SaveCurrentMapping("keys.xml");
}

void OptionsTabControls::Apply()
{
    OptionsTab::Apply();
    StoreBindings();
}

void OptionsTabControls::RestoreDefaults()
{
    const BFInputOptions defaults;
    GetOptions().mInput.mMouseLookReverseY = defaults.mMouseLookReverseY;
    GetOptions().mInput.mMouseLookSensitivity = defaults.mMouseLookSensitivity;
    SaveOptions();
    ShowOptions(GetOptions());
    // Emptied before the default bindings are filled in, so no edited one is left over.
    mBindings.SetSize(0);
    OzeInputMgr::GetBindableActions(mBindings);
    StoreBindings();
    RebuildBindingList();
}

void OptionsTabControls::OnButton(const BFComponent& clicked)
{
    // Clicks on rows have their table as parent. They only move the selection, so they don't count
    // as changes.
    if (clicked.GetParent() == mGroups) {
        // No selection is -1 and falls back to group 0.
        mGroup = std::uint32_t(std::max(mGroups->GetSelectedItem(), 0));
        RebuildBindingList();
    } else if (clicked.GetParent() == mActions) {
        ShowActionDescription();
    } else if (clicked.GetId() == kChangeButton) {
        AskForKey();
    } else if (clicked.GetId() == kDefaultsButton) {
        RestoreDefaults();
    } else {
        EnableApply();
    }
}

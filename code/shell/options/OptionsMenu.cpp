/*
 * Treats the tabs as one set of options that is loaded, entered and applied together. Read refuses
 * a layout in which a tab or the apply button is missing, so the other methods cast and use those
 * children without a check. Edits in the tabs arrive through NoteChange, and ApplyAll later makes
 * the tabs store their values before saving once.
 */
#include "code/shell/options/OptionsMenu.h"

#include "code/shell/ShellRoot.h"
#include "code/shell/options/OptionsTab.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

constexpr std::uint16_t kTabs[] = {OptionsMenu::kVideoTab, OptionsMenu::kAudioTab, OptionsMenu::kGameTab,
                                   OptionsMenu::kControlsTab, OptionsMenu::kMultiplayerTab};

} // namespace

OptionsMenu::OptionsMenu() : ShellPanel({std::begin(kTabs), std::end(kTabs)}) {}

void OptionsMenu::Read(std::istream& in)
{
    ShellPanel::Read(in);
    const bool isWhole =
        std::ranges::all_of(kTabs, [this](auto tab) { return dynamic_cast<OptionsTab*>(GetChild(tab)); });
    if (!isWhole || !GetChild(kApplyButton)) {
        in.setstate(std::ios::failbit);
        return;
    }
    GetChild(kApplyButton)->SetEnabled(false); // the tabs don't show the options yet
}

void OptionsMenu::Enter()
{
    if (EnterOnce()) {
        return;
    }
    for (const std::uint16_t tab : kTabs) {
        static_cast<OptionsTab*>(GetChild(tab))->Enter();
    }
    // Reset after the tabs are entered, so that changes noted while they fill their controls don't
    // count as the user's.
    mIsChanged = false;
    GetChild(kApplyButton)->SetEnabled(false);
}

void OptionsMenu::NoteChange(bool mayApply)
{
    mIsChanged = true;
    GetChild(kApplyButton)->SetEnabled(mayApply);
}

void OptionsMenu::SetVisible(bool on)
{
    // Read before the base class changes it, so that hiding a hidden panel again applies nothing.
    const bool wasVisible = IsVisible();
    ShellPanel::SetVisible(on);
    if (!on && wasVisible && mIsChanged) {
        ApplyAll();
    }
}

bool OptionsMenu::HandleMessage(const BFGameMessage& message)
{
    constexpr std::uint32_t kLaterNotice = TextId(103, 369);
    const BFComponent* const clicked = GetClicked(message);
    // Messages without a clicked component, and clicks on others, are left to the base class.
    if (!clicked || clicked != GetChild(kApplyButton)) {
        return ShellPanel::HandleMessage(message);
    }
    ApplyAll();
    if (BFGameStateMgr::Get()->IsGameType7()) {
        ShellRoot::Get()->ShowMessageBox(BFStrMgr::Get()->GetString(kLaterNotice), GetId());
    }
    return true;
}

void OptionsMenu::ApplyAll()
{
    mIsChanged = false;
    GetChild(kApplyButton)->SetEnabled(false);
    for (const std::uint16_t tab : kTabs) {
        static_cast<OptionsTab*>(GetChild(tab))->Apply();
    }
    OptionsTab::SaveOptions();
}

/*
 * Links the gameplay options to their controls and passes applied values on. ResetImageSize fills
 * the two drop-down lists, after which the base class shows and stores the options through
 * GetLinks. Apply also refreshes the HUD theme colors and, in one game mode, sets the movement
 * speed. Restoring defaults changes the options directly, saves them and shows them again without
 * waiting for the menu.
 */
#include "code/shell/options/OptionsTabGame.h"

#include "code/shell/ShellRoot.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

enum Child : std::uint32_t {
    kOwnWeapon = 1,
    kReticule,
    kAlternateSpeed,
    kHudTheme = 5,
    kRateOfFire = 7,
    kDefaultsButton
};

} // namespace

void OptionsTabGame::ResetImageSize()
{
    OptionsTab::ResetImageSize();
    // Text and key rise together with the row, so the stored number is also the row number; the
    // texts need consecutive ids.
    const auto fill = [this](std::uint32_t child, std::uint32_t firstText, std::uint32_t count) {
        if (auto* const list = dynamic_cast<BFDropDown*>(GetChild(child))) {
            for (std::uint32_t i = 0; i < count; ++i) {
                list->SetItemById(i, firstText + i, i);
            }
            list->Select(0);
        }
    };
    fill(kHudTheme, TextId(111, 62), 6);
    fill(kRateOfFire, TextId(103, 111), 3);
}

std::vector<OptionsTab::Link> OptionsTabGame::GetLinks(BFBaseOptions& options) const
{
    BFGameOptions& game = options.mGame;
    return {{kOwnWeapon, &game.mEnableFirstPersonWeapon},
            {kReticule, &game.mDisplayReticule},
            {kAlternateSpeed, &game.mSpAlternateMovementSpeed},
            {kHudTheme, &game.mHudTheme},
            {kRateOfFire, &game.mDefaultROF}};
}

void OptionsTabGame::Apply()
{
    // Stored first, because the movement speed below is read back from the options.
    OptionsTab::Apply();
    ShellRoot::Get()->RefreshHUDThemeColors();
    if (BFGameStateMgr::Get()->IsGameMode1()) {
        OzeGameConstants::Get().SetAlternateMovementSpeed(GetOptions().mGame.mSpAlternateMovementSpeed);
    }
}

void OptionsTabGame::RestoreDefaults()
{
    const BFGameOptions defaults;
    BFGameOptions& game = GetOptions().mGame;
    game.mEnableFirstPersonWeapon = defaults.mEnableFirstPersonWeapon;
    game.mDisplayReticule = defaults.mDisplayReticule;
    game.mHudTheme = defaults.mHudTheme;
    game.mDefaultROF = defaults.mDefaultROF;
    ShellRoot::Get()->RefreshHUDThemeColors();
    SaveOptions();
    Setup();
}

void OptionsTabGame::OnButton(const BFComponent& clicked)
{
    // The defaults are already saved, so this button doesn't mark a change.
    if (clicked.GetId() == kDefaultsButton) {
        RestoreDefaults();
    } else {
        EnableApply();
    }
}

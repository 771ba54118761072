#include "code/shell/player/EquipmentPage.h"

#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/ui/BFScreenMetrics.h"

void EquipmentPage::Align(std::uint16_t areaWidth, std::uint16_t areaHeight)
{
    constexpr int kSoldierWidth = 196;
    ShellPanel::Align(areaWidth, areaHeight);
    if (const BFGameStateMgr* const state = BFGameStateMgr::Get(); state && state->IsGameType7()) {
        mRelative.x = std::int16_t(mRelative.x - kSoldierWidth);
        UpdateAbsolutePosition();
    }
}

void EquipmentPage::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (on) {
        const BFScreenMetrics& screen = BFScreenMetrics::Get();
        Align(std::uint16_t(screen.displayWidth), std::uint16_t(screen.displayHeight));
    }
}

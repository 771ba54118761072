#include "code/shell/hud/TeamStatusPanel.h"

#include "code/main/FireTeam.h"
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/ui/BFFontMgr.h"

void TeamStatusPanel::Refresh()
{
    constexpr std::size_t kFont = 0;
    constexpr std::uint16_t kNameWidth = 84; // pixels; the health is to the right
    const SimHuman* const player = GetSimHumanForPanel("TeamStatusPanel", 301, "TeamStatusPanel");
    mCount = 0;
    const FireTeam* const team = OzeRulesMgr::Get()->GetSideFireTeam(OzeRulesMgr::kPlayersSide);
    for (std::size_t i = 0; team && i < team->GetMembers().size() && mCount < kMates; ++i) {
        const auto* const mate = dynamic_cast<const SimHuman*>(
            OzeSimulationMgr::Get()->GetSimObjectFromID(team->GetMembers()[i].objectID));
        if (mate && mate != player) {
            std::uint16_t start = 0;
            ShowText(mCount, BFFontMgr::Get()->FitText(mate->GetDisplayName(), kFont, kNameWidth, start));
            mHealth[mCount++] = mate->GetHealthState();
        }
    }
    for (std::uint32_t i = mCount; i < kMates; ++i) {
        ShowText(i, "");
    }
}

void TeamStatusPanel::DrawPieces()
{
    constexpr std::size_t kFirstRow = 1;
    constexpr float kWidth = 132, kHeight = 14, kStep = 21;
    for (std::uint32_t i = 0; i < mCount; ++i) {
        PutPiece(kFirstRow + mHealth[i], {0, float(i) * kStep, kWidth, kHeight}, GetForegroundColor());
    }
}

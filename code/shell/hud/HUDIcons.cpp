#include "code/shell/hud/HUDIcons.h"

#include "code/ai/FireTeamAI.h"
#include "code/shell/hud/TeamOrdersPanel.h"
#include "code/simulation/human/HumanControls.h"
#include "common/code/framework/OzeMessageMgr.h"

std::size_t HUDStanceIcon::ChoosePiece() const
{
    return GetStatus().stance == kCrouched ? 1 : 2;
}

std::size_t HUDTeamModeIcon::ChoosePiece() const
{
    const FireTeamAI* const team = FindSquadAI();
    return team && team->mSecondaryOrderMode == FireTeamAI::kAssault ? 2 : 1;
}

const BFHandlerRow<HUDStatusIcon> HUDStatusIcon::kRows[] = {
    {kMsgPushToTalk, &HUDStatusIcon::HandleTalk},
    {kMsgVoiceProcessed, &HUDStatusIcon::HandleProcessed},
    {kMsgResetMission, &HUDStatusIcon::HandleResetMission},
};

void HUDStatusIcon::Subscribe()
{
    HUDIcon::Subscribe();
    RegisterHandlers(*this, kRows);
}

void HUDStatusIcon::Unsubscribe()
{
    HUDIcon::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void HUDStatusIcon::HandleTalk(const BFGameMessage& message)
{
    if (bool isPressed = false; message.Read(isPressed) && isPressed) {
        SetVisible(true);
    }
}

void HUDStatusIcon::HandleProcessed(const BFGameMessage& message)
{
    if (bool isReleased = false; message.Get(1, isReleased) && isReleased) {
        SetVisible(false);
    }
}

#include "code/shell/hud/HUDIcons.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/SquadOrders.h"
#include "code/shell/hud/BFHudContainer.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFVoiceCapture.h"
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
    bool isPressed = false;
    if (!message.Read(isPressed)) {
        return;
    }
    const bool hearsSquad =
        !OzeStateMgr::Get()->IsMultiplayer() && BFVoiceCapture::Instance().GetMicrophone();
    if (isPressed || !hearsSquad) { // with voice commands, HandleProcessed hides the icon
        SetVisible(isPressed);
    }
}

void HUDStatusIcon::HandleProcessed(const BFGameMessage& message)
{
    if (bool isReleased = false; message.Get(1, isReleased) && isReleased) {
        SetVisible(false);
    }
}

bool HUDAwardIcon::IsWanted() const
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (!state.IsMultiplayerOrMode5() || state.GetGameInfo().mGameType == OzeGameInfo::kCoOpMission) {
        return false;
    }
    const SimHuman* const player = GetSimHumanForPanel(mPanelName, 163, mPanelName);
    const std::uint8_t holder = state.GetAwardHolder(mKind);
    return player && holder != kNoPlayerSlot && holder == state.FindPlayerSlot(player->GetObjectID());
}

void HUDAwardIcon::DrawPieces()
{
    float left = 0;
    for (std::uint32_t i = BFHudContainer::kIronMan; i < GetId(); ++i) {
        const BFComponent* const other = mParent->GetChild(i);
        left -= other && !other->IsVisible() ? float(mWidth) : 0;
    }
    PutPiece(1, {left, 0, float(mWidth), float(mHeight)}, GetForegroundColor());
}

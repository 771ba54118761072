#include "code/shell/hud/HUDRoundTimer.h"

#include "code/main/OzeStateMgr.h"
#include "code/shell/ClockText.h"
#include "common/code/framework/OzeMessageMgr.h"

const BFHandlerRow<HUDRoundTimer> HUDRoundTimer::kRows[] = {
    {kMsgFreezeRoundTimer, &HUDRoundTimer::HandleFreeze},
    {kMsgResetMission, &HUDRoundTimer::HandleResetMission},
};

void HUDRoundTimer::Subscribe()
{
    HUDPanel::Subscribe();
    RegisterHandlers(*this, kRows);
}

void HUDRoundTimer::Unsubscribe()
{
    HUDPanel::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void HUDRoundTimer::HandleFreeze(const BFGameMessage& message)
{
    message.Read(mFrozenTime);
}

bool HUDRoundTimer::IsWanted() const
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const OzeGameInfo& game = state.GetGameInfo();
    return mFrozenTime >= 0 || (state.IsMultiplayer() && !game.HasOneTeam() && game.mTimeLimit > 0);
}

void HUDRoundTimer::Refresh()
{
    const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    const int seconds =
        int(mFrozenTime >= 0 ? mFrozenTime : std::max(game.mTimeLimit - game.mGameTime, 0.0f));
    ShowText(0, GetClockText(seconds));
}

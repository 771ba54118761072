#include "code/main/Company.h"
#include "code/main/OzeRulesMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

void OzeRulesMgr::RegisterRound()
{
    using R = OzeRulesMgr;
    static constexpr BFHandlerRow<R> kRows[] = {
        {kMsgGameStateChanged, &R::HandleStateChanged}, {kMsgToggleRuleSwitch1, &R::HandleToggle},
        {kMsgToggleRuleSwitch2, &R::HandleToggle},      {kMsgToggleGodMode, &R::HandleToggle},
        {kMsgToggleRuleSwitch4, &R::HandleToggle},      {kMsgSetRuleSwitch0, &R::HandleSwitch},
        {kMsgSetRuleSwitch5, &R::HandleSwitch},         {kMsgSetSkillLevel, &R::HandleSkillLevel},
    };
    RegisterHandlers(*this, kRows);
}

void OzeRulesMgr::Update()
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (!state.IsGameType7() || state.IsMultiplayerOrMode5() || mTimerSeconds == 0) {
        return;
    }
    if (BFClockMgr::Get()->GetTime() - mTimerStart > float(mTimerSeconds)) {
        mTimerSeconds = 0;
        OzeScriptMgr::Get()->TriggerTimerExpiredForGame();
    }
}

void OzeRulesMgr::StartGameTimer()
{
    mMissionStart = BFClockMgr::Get()->GetTime() - mMissionTime;
}

void OzeRulesMgr::SetGameTimer(int seconds)
{
    mTimerSeconds = seconds;
    mTimerStart = BFClockMgr::Get()->GetTime();
    SendMessageToTeamMask1(kPlayersTeam, kMsgStartHudTimer, float(seconds));
}

float OzeRulesMgr::GetMissionTime() const
{
    return BFGameStateMgr::Get()->IsGameType7() ? BFClockMgr::Get()->GetTime() - mMissionStart : mMissionTime;
}

void OzeRulesMgr::SetMissionOutcome(int side)
{
    mIsMissionOver = true;
    mWinner = side;
}

void OzeRulesMgr::HandleStateChanged(const BFGameMessage& message)
{
    std::uint32_t state = 0, oldState = 0;
    if (!message.Read(state, oldState) || state >> 24 == oldState >> 24) {
        return;
    }
    switch (state >> 24) {
    case BFGameStateMgr::kTypePlaying:
        StartGameTimer();
        break;
    case BFGameStateMgr::kTypeEnded:
        mMissionTime = BFClockMgr::Get()->GetTime() - mMissionStart;
        break;
    case BFGameStateMgr::kTypeFrontEnd:
        mObjectives.clear();
        break;
    default:
        break;
    }
}

bool OzeRulesMgr::TestSwitch(Switch which) const
{
    return mSwitches[which] && (which == kNobodyIsHurt || BFGameStateMgr::Get()->IsOfflineGame());
}

void OzeRulesMgr::HandleToggle(const BFGameMessage& message)
{
    std::uint8_t& which = mSwitches[message.GetID() - kMsgToggleRuleSwitch1 + kEndlessItems];
    which = !which;
}

void OzeRulesMgr::HandleSwitch(const BFGameMessage& message)
{
    bool isOn = false;
    if (message.Read(isOn)) {
        mSwitches[message.GetID() == kMsgSetRuleSwitch0 ? kNobodyIsHurt : kBlindAI] = isOn;
    }
}

void OzeRulesMgr::HandleSkillLevel(const BFGameMessage& message)
{
    message.Read(mDifficultyLevel);
}

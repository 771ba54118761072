#include "code/ai/behaviors/team/TeamSettingBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/HandsUpBehavior.h"
#include "code/ai/behaviors/agent/SurrenderBehavior.h"

#include <algorithm>

void TeamSettingBehavior::Exchange(BehaviorStream& stream)
{
    stream(mWish.mSetting, mWish.mValue, mWish.mLock, mWish.mLabel);
}

BehaviorOutcome TeamSettingBehavior::ProcessTeam(FireTeamAI& team)
{
    switch (mWish.mSetting) {
    case AISetting::kCombatRules:
        team.mSecondaryOrderMode = mWish.mValue; // else the team goes back to its last order
        return std::exchange(team.mSecondaryMode, mWish.mValue) == mWish.mValue;
    case AISetting::kMovementRules:
        return SetMovementRules(team);
    case AISetting::kAIOff:
        return SwitchAI(team);
    case AISetting::kDisengage:
    case AISetting::kSurrender:
        Disengage(team);
        return true;
    case AISetting::kOrderMode:
        team.SetPrimaryOrderMode(mWish.mValue, 0, false);
        return true;
    case AISetting::kFormationHold:
        team.mFormationSuspended = mWish.mValue != 0;
        return true;
    case AISetting::kWayRank: // only for one agent
        return true;
    default: {
        bool isSet = true;
        for (const BFRef<HumanAI>& member : team.GetMembers()) {
            isSet &= mWish.Apply(*member);
        }
        return isSet;
    }
    }
}

bool TeamSettingBehavior::SetMovementRules(FireTeamAI& team) const
{
    if (!team.mAILed) {
        team.SetPrimaryOrderMode(mWish.mValue, 0, true);
        return true;
    }
    const bool isSet = team.mEngagementMode == mWish.mValue, isLastStep = !team.mBehaviors.GetLeafAt(1);
    if (!isSet || isLastStep) { // holding anew would keep the team from the rest of its plan
        team.SetEngagementMode(mWish.mValue);
    }
    return isSet;
}

bool TeamSettingBehavior::SwitchAI(FireTeamAI& team) const
{
    const bool isOff = mWish.mValue != 0;
    const bool isSet = team.mAIDisabled == isOff &&
                       std::ranges::all_of(team.GetMembers(), [isOff](const BFRef<HumanAI>& member) {
                           return member->mAIDisabled == isOff;
                       });
    if (!isSet) {
        team.mAIDisabled = isOff;
        for (const BFRef<HumanAI>& member : team.GetMembers()) {
            member->mAIDisabled = isOff;
        }
        return false;
    }
    if (isOff) {
        team.ClearBehaviors();
        for (const BFRef<HumanAI>& member : team.GetMembers()) {
            member->ResetBehaviors();
        }
    }
    return true;
}

void TeamSettingBehavior::Disengage(FireTeamAI& team) const
{
    constexpr std::int32_t kQuietly = 2, kFleeing = 3;
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        member->ResetBehaviors();
        if (mWish.mSetting == AISetting::kSurrender) {
            member->mBehaviors.PushFront(MakeBehavior<SurrenderBehavior>());
            continue;
        }
        auto handsUp = MakeBehavior<HandsUpBehavior>();
        handsUp->mState = mWish.mValue == 2 ? kFleeing : kQuietly;
        handsUp->mLock = mWish.mLock;
        member->mBehaviors.PushFront(handsUp);
    }
}

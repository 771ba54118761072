#include "code/ai/behaviors/agent/SettingBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"

void SettingBehavior::Exchange(BehaviorStream& stream)
{
    stream(mWish.mSetting, mWish.mValue, mWish.mLock, mWish.mLabel);
}

bool AISetting::Apply(HumanAI& agent) const
{
    AgentBody& body = agent.mBody;
    const auto value = std::uint32_t(mValue);
    const auto change = [this](bool& lock, bool isSet, const auto& set) {
        lock &= isSet; // unlocked for the change
        if (!isSet) {
            set();
            lock = mLock;
        }
        return isSet;
    };
    if (!agent.IsAlive() || agent.IsLedByPlayer()) {
        return true;
    }
    const HumanControls& now = agent.mSimHuman->mState.mControls;
    switch (mSetting) {
    case kPace: { // the lock applies even if the pace stays the same
        const bool isSet = body.mPace == mValue;
        body.mPaceLocked = false;
        agent.SetLastingPace(mValue);
        body.mPace = body.mPlannedPace = mValue; // even in a fight
        body.mPaceLocked = mLock;
        return isSet;
    }
    case kStance:
        body.mStanceAfterDucking = value; // agents that have ducked take it later
        return change(body.mStanceLocked, body.mStance == value, [&] { agent.SetStance(value); });
    case kAlertness: {
        const bool isSet =
            now.mAlertness == value || (Alertness::IsCombat(now.mAlertness) && Alertness::IsCombat(value));
        return change(body.mAlertnessLocked, isSet, [&] { agent.SetAlertness(value); });
    }
    case kWeapon: {
        const auto slot = std::uint8_t(mValue);
        return change(body.mWeaponLocked, agent.mSimHuman->mInventory.mWeaponSlot == slot,
                      [&] { agent.SetWeaponSlotRequest(slot); });
    }
    case kAIOff:
        if (agent.mAIDisabled == (mValue != 0)) {
            if (agent.mAIDisabled) {
                agent.ResetBehaviors();
            }
            return true;
        }
        agent.mAIDisabled = mValue != 0;
        return false;
    case kGrenades:
        return std::exchange(agent.mGrenadesAllowed, mValue == 1) == (mValue == 1);
    case kWayRank:
        agent.SetWayRank(mValue);
        return true;
    default:
        return true;
    }
}

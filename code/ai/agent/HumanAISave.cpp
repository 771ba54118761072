// The saved state of an agent.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

// A byte, with separate bits for being captive and having surrendered.
void ExchangeCaptivity(BehaviorStream& stream, AgentMood& mood)
{
    constexpr int kIsCaptive = 1, kHasGivenUp = 2;
    int bits =
        (mood.mCaptive ? kIsCaptive : 0) | (mood.mSurrenderState == AgentMood::kGivenUp ? kHasGivenUp : 0);
    stream.As<std::uint8_t>(bits);
    mood.mCaptive = (bits & kIsCaptive) != 0;
    mood.mSurrenderState = (bits & kHasGivenUp) != 0 ? AgentMood::kGivenUp : 0;
}

// The planned pace is in the upper half, which is 0 in older saved games.
void ExchangePace(BehaviorStream& stream, AgentBody& body)
{
    constexpr int kBits = 16, kMask = 0xffff;
    int paces = body.mPace | body.mPlannedPace << kBits;
    stream(paces);
    body.mPace = paces & kMask;
    body.mPlannedPace = paces > kMask ? paces >> kBits : AgentBody::kWalk;
}

// Saves one byte: 0 if the agent isn't ducking, otherwise 1 + the stance that it returns to afterwards.
void ExchangeDucking(BehaviorStream& stream, AgentMood& mood, AgentBody& body)
{
    std::uint32_t stored = mood.mTakingCover ? 1 + body.mStanceAfterDucking : 0;
    stream.As<std::uint8_t>(stored);
    mood.mTakingCover = stored > 0;
    body.mStanceAfterDucking = stored > 0 ? stored - 1 : body.mStanceAfterDucking;
}

} // namespace

void HumanAI::Exchange(BehaviorStream& stream)
{
    AIUnit::Exchange(stream);
    stream(mSimHumanId);
    if (stream.IsReading()) {
        AttachSimHuman(); // the saved values below override what this sets
        if (mSimHuman) {
            mSimHuman->FitIntoGap(); // the shape isn't saved
        }
    }
    std::int32_t team = mFireTeam ? mFireTeam->mIndex : -1;
    stream(team, mWasAIDriven, mStuck.mStuckTime);
    stream.As<std::int32_t>(mFormationSlot);
    stream(mLook.mMoveDirection, mLook.mLookDirection, mLook.mMaxTurnRate, mLook.mGlanceInterval,
           mLook.mNextGlanceTime, mLook.mGlanceSpread, mLook.mGlanceDirection, mLook.mGlancing,
           mLook.mGlanceUntilFacing);
    ExchangeCaptivity(stream, mMood);
    stream(mBody.mAlertnessLocked, mBody.mStanceLocked, mBody.mPaceLocked, mBody.mWeaponLocked,
           mAwarenessEnabled, mAIDisabled, mGrenadesAllowed);
    stream(mWay.mGivingWay, mWay.mWasGivingWay, mMood.mFidgetInterval, mLook.mLastGlanceTime, mStimulusTime,
           mStimulusSourceId, mStimulusPosition, mMood.mSuppressionStage, mMood.mSuppression, mWay.mWayRank,
           mHeading);
    ExchangeTrail(stream);
    mAwareness->Exchange(stream);
    mInventory->Exchange(stream);
    ExchangeBody(stream);
}

void HumanAI::ExchangeBody(BehaviorStream& stream)
{
    stream(mLook.mLookPriority, mBody.mStance);
    ExchangePace(stream, mBody);
    stream(mBody.mSavedPace);
    ExchangeDucking(stream, mMood, mBody);
    stream(mMood.mEngagedTime, mMood.mDisengagedTime, mMood.mCoverDelay, mMood.mLastCoverCheck,
           mBody.mNextReadyCheckTime);
    stream(mThinkEnabled, mLastPerceptionTime, mBody.mStanceChanged, mBody.mPendingWeaponPreference,
           mBody.mWeaponPreferenceTime, mEscortLeader);
    stream(mPeek.mCoverCycleTime, mPeek.mCoverExposed, mPeek.mCoverPeekKind);
}

void HumanAI::ExchangeTrail(BehaviorStream& stream)
{
    std::vector<BFVector3> points;
    for (std::size_t i = 0; i < mTrail.GetCount(); ++i) {
        points.push_back(mTrail.Get(i).mPoint);
    }
    stream(points);
    if (!stream.IsReading()) {
        return;
    }
    mTrail.Clear();
    for (const BFVector3& point : points) {
        if (BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(point)) {
            mTrail.Add(point, room);
        }
    }
}

void HumanAIAwareness::Exchange(BehaviorStream& stream)
{
    stream(mReactionDelay, mLastAlertness);
}

void HumanAIInventory::Exchange(BehaviorStream& stream)
{
    stream(mItemKind, mWeaponPreference, mItemReady, mPreferFullAuto, mFullAutoAvailable, mBurstAvailable,
           mSingleAvailable);
}

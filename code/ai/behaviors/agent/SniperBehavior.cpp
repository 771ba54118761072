#include "code/ai/behaviors/agent/SniperBehavior.h"

#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/data/Chance.h"
#include "code/data/MissionFile.h"
#include "code/data/PlanSteps.h"
#include "code/data/PointEntries.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

void SniperBehavior::Exchange(BehaviorStream& stream)
{
    stream(mPost);
    stream.As<std::uint8_t>(mStep);
    stream(mTimer, mCycles, mNearMisses, mMaxNearMisses);
    stream.As<std::uint8_t>(mLean);
    if (stream.IsReading() && mPost) {
        RecallTimes();
    }
}

void SniperBehavior::SetTimes(const SniperStep& step)
{
    mHideMin = step.mPeekFreqMin;
    mHideMax = step.mPeekFreqMax;
    mAimMin = step.mPeekLengthMin;
    mAimMax = step.mPeekLengthMax;
    mShotsMin = step.mShotFreqMin;
    mShotsMax = step.mShotFreqMax;
}

// Saved games lack the times: takes them from the plan that has sent the sniper here.
void SniperBehavior::RecallTimes()
{
    const SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    for (const SetupFilePlanEntry& plan : lists.Objects<SetupFilePlanEntry>()) {
        for (const PlanStepPtr& step : plan.mSteps) {
            const auto* const sniper = dynamic_cast<const SniperStep*>(&*step);
            const auto* const post =
                sniper ? lists.Find<SetupFileCoverPointEntry>(sniper->mCoverPoint) : nullptr;
            if (post && mPost.mRoom->FindCoverPointAt(post->mPos) == mPost.mPoint) {
                SetTimes(*sniper);
                return;
            }
        }
    }
}

// Starts listening for near misses, at the post or after a game has been loaded there.
void SniperBehavior::Listen(const HumanAI& agent)
{
    if (mHuman < 0 && mStep >= kHidden) {
        mHuman = agent.mSimHumanId;
        OzeMessageMgr::Get()->RegisterHandler(kMsgFireRequest,
                                              BFMemberCallback(this, &SniperBehavior::OnShot));
    }
}

void SniperBehavior::OnRemoved()
{
    if (mHuman >= 0) {
        OzeMessageMgr::Get()->UnregisterHandler(kMsgFireRequest, this);
        mHuman = -1;
    }
}

BehaviorOutcome SniperBehavior::ProcessAgent(HumanAI& agent)
{
    if (!mPost || mNearMisses > mMaxNearMisses) {
        return true;
    }
    Listen(agent);
    mTimer -= BFClockMgr::Get()->GetFrameTime();
    const bool isLow = !mPost.mPoint->mIsHigh;
    switch (mStep) {
    case kStart:
        mSubList.PushFront(TakeCoverBehavior::At(agent, mPost));
        mStep = kWalking;
        break;
    case kWalking:
        mSubList.ProcessAgent(agent);
        if (mSubList.IsEmpty()) {
            mCycles = BFRandom::GetShared().GetIntInRange(int(mShotsMin), int(mShotsMax));
            Hide();
        }
        break;
    case kHidden:
        if (isLow) {
            agent.SetStance(kCrouched);
        } else {
            agent.MoveToward(mPost.mPoint->mPosition);
        }
        if (mTimer < 0) {
            mStep = kAiming;
            mTimer = GetRandom(mAimMin, mAimMax);
        }
        break;
    default:
        Aim(agent);
        if (mTimer < 0) {
            if (--mCycles <= 0) {
                mCycles = BFRandom::GetShared().GetIntInRange(int(mShotsMin), int(mShotsMax));
            }
            Hide();
        }
    }
    return false;
}

void SniperBehavior::Hide()
{
    mStep = kHidden;
    mTimer = GetRandom(mHideMin, mHideMax);
}

void SniperBehavior::Aim(HumanAI& agent) const
{
    constexpr std::int32_t kRight = 2;
    if (!mPost.mPoint->mIsHigh) {
        agent.SetStance(kStanding);
    } else if (mLean != 0) {
        agent.Lean(mLean == kRight ? 1 : -1);
    }
    const OzeSimController* target = agent.mCombat->GetTarget();
    target =
        target ? target : BFGameObjectMgr::Find<SimHuman>(BFGameStateMgr::Get()->GetLocalPlayerObjectID());
    if (target) {
        agent.RequestLookAt(target->GetTargetPoint(), AgentLook::kAim, true);
        agent.FaceToward(target->GetPosition(), true);
    }
}

void SniperBehavior::OnShot(const BFGameMessage& message)
{
    constexpr float kClose = 9, kRange = 200;
    std::int32_t shooterID = -1;
    std::uint8_t slot = 0;
    BFVector3 muzzle, direction;
    const SimHuman* const human = BFGameObjectMgr::Find<SimHuman>(mHuman);
    const SimHuman* const shooter = human && message.Read(shooterID, slot, muzzle, direction)
                                        ? BFGameObjectMgr::Find<SimHuman>(shooterID)
                                        : nullptr;
    if (shooter && shooter->mTeam != human->mTeam &&
        PointSegmentDistanceSquared({muzzle, muzzle + direction * kRange}, human->GetTargetPoint()) <
            kClose * kClose) {
        ++mNearMisses;
        Hide();
    }
}

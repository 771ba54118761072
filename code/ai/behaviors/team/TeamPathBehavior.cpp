#include "code/ai/behaviors/team/TeamPathBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/team/TeamHoldBehavior.h"
#include "code/ai/behaviors/team/TeamLocationBehavior.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>

namespace {

bool IsFighting(const HumanAI* leader)
{
    const std::uint32_t alertness =
        leader && leader->mSimHuman ? leader->mSimHuman->mState.mControls.mAlertness : 0;
    return Alertness::IsCombat(alertness);
}

float ChooseNextPause()
{
    return BFClockMgr::Get()->GetTime() + BFRandom::GetShared().GetFloatInRange(10, 20);
}

} // namespace

BehaviorOutcome TeamPathBehavior::ProcessTeam(FireTeamAI& team)
{
    mHoldMode = team.mEngagementMode == FireTeamAI::kCarryOn;
    team.mInvestigateEnabled = true;
    if (team.mAlertLevel == FireTeamAI::kCalm && !mHoldMode && !IsFighting(team.GetLeader()) && mIndex >= 0 &&
        !mSubList.IsEmpty() && !mSubList.IsCurrentType(TeamHoldBehavior::kType) &&
        BFClockMgr::Get()->GetTime() > mNextPauseTime) {
        Rest(team);
    }
    if (!mSubList.IsEmpty()) {
        mSubList.ProcessTeam(team);
    } else if (Advance()) {
        mSubList.PushFront(MakeBehavior<TeamLocationBehavior>(mPoints[std::size_t(mIndex)]));
    } else {
        return true;
    }
    return false;
}

void TeamPathBehavior::Rest(FireTeamAI& team)
{
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        member->ResetBehaviors();
    }
    BFRandom& random = BFRandom::GetShared();
    const float duration = random.GetFloatInRange(3, 10);
    mSubList.Clear();
    auto hold = MakeBehavior<TeamHoldBehavior>(duration);
    hold->mHoldPoint = team.mLastLeaderPosition;
    hold->mReturnIfMoved = true;
    hold->mFacing = team.mFormation.mAxis;
    hold->mSpread = kBFPi / 4;
    const auto& members = team.GetMembers();
    members[std::size_t(random.GetIntInRange(0, int(members.size()) - 1))]->mMood.mFidgetInterval = -1;
    mSubList.PushBack(hold);
    mSubList.PushBack(MakeBehavior<TeamLocationBehavior>(mPoints[std::size_t(mIndex)])); // then walks on
    mNextPauseTime = ChooseNextPause() + duration;
}

bool TeamPathBehavior::Advance()
{
    const int count = int(mPoints.size());
    if (count == 0) {
        return false;
    }
    mIndex += mStep;
    if (mCourse == kRound) {
        mIndex %= count;
    } else if (mIndex >= count) {
        mStep = -1;
        mIndex = std::max(count - 2, 0);
        return mCourse == kToAndFro;
    } else if (mIndex < 0) {
        mStep = 1;
        mIndex = std::min(1, count - 1);
    }
    return true;
}

void TeamPathBehavior::Exchange(BehaviorStream& stream)
{
    bool bounces = mCourse != kOnce, loops = mCourse == kRound;
    stream(mPoints, bounces, loops, mIndex, mStep, mHoldMode);
    mCourse = loops ? kRound : bounces ? kToAndFro : kOnce;
    mIndex = std::clamp(mIndex, -1, int(mPoints.size()) - 1);
    mStep = mStep < 0 ? -1 : 1;
    if (stream.IsReading()) { // else every patrol would rest as soon as a game is loaded
        mNextPauseTime = ChooseNextPause();
    }
}

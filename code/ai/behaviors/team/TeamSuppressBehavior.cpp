#include "code/ai/behaviors/team/TeamSuppressBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/ScanBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

void TeamSuppressBehavior::Exchange(BehaviorStream& stream)
{
    stream(mState, mPoint, mPointGiven, mTimeLeft);
}

BehaviorOutcome TeamSuppressBehavior::ProcessTeam(FireTeamAI& team)
{
    constexpr float kSpread = kBFPi / 6, kFriendRadius = 0.75f;
    mTimeLeft -= BFClockMgr::Get()->GetFrameTime();
    if (mTimeLeft < 0) {
        OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kNoOrder;
        return true;
    }
    if (mState == kStart) {
        mState = kTakingCover;
        TakeCover(team);
        HumanAI* const nearest = mPointGiven ? team.NearestMember(mPoint) : nullptr;
        if (nearest) {
            StartScan(*nearest);
        }
        return mPointGiven && !nearest;
    }
    std::vector<BFRef<HumanAI>> mates = team.ActingMembers();
    std::erase_if(mates, [](const BFRef<HumanAI>& mate) { return mate->IsPlayer(); });
    const auto runs = [&mates](int type) {
        return std::ranges::any_of(
            mates, [type](const BFRef<HumanAI>& mate) { return mate->IsCurrentBehaviorType(type); });
    };
    for (const BFRef<HumanAI>& mate : mates) {
        if (mate->mBehaviors.IsEmpty()) {
            mate->mBehaviors.PushFront(
                GuardPositionBehavior::Watching(mPointGiven ? mPoint : team.GetWatchPoint(*mate), kSpread));
        }
    }
    if (mState == kTakingCover) {
        mState = runs(TakeCoverBehavior::kType) ? kTakingCover : kFiring;
        return false;
    }
    if (runs(ScanBehavior::kType)) {
        return false;
    }
    const auto shooter = std::ranges::find_if(mates, [&](const BFRef<HumanAI>& mate) {
        const BFVector3 eye = mate->mFeetPosition + OzeGameConstants::kUp * kEyeHeight; // stands up to fire
        const BFVector3 way = mPoint - eye;
        BFRayCastResult hit;
        return !mate->IsMotionActive(HumanMotionSlot::kReload) &&
               !BFSimScene::Get()->CastRay({eye, way.GetNormalized()}, hit, way.Length(), mate->mSimHuman,
                                           kShotPastPeopleRay) &&
               !mate->FindFriendInLineOfFire(mPoint, kFriendRadius);
    });
    if (shooter != mates.end()) {
        StartScan(**shooter);
    }
    return false;
}

void TeamSuppressBehavior::TakeCover(FireTeamAI& team) const
{
    constexpr float kRadius = 5;
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        const Threat* const threat = team.mThreats.GetNearest(member->mPosition);
        if (!member->IsPlayer() && (mPointGiven || threat)) {
            member->ResetBehaviors();
            member->mBehaviors.PushFront(
                TakeCoverBehavior::From(mPointGiven ? mPoint : threat->mPosition, kRadius));
        }
    }
}

void TeamSuppressBehavior::StartScan(HumanAI& member) const
{
    constexpr float kCosHalfAngle = 0.966f;
    const BFVector3 way = mPoint - member.GetEyePosition();
    if (way.IsZero()) {
        return;
    }
    auto scan = ScanBehavior::Over(way.GetNormalized(), kCosHalfAngle);
    scan->mMayThrow = false;
    scan->mDoneWhenUnready = scan->mDoneWhenBlocked = scan->mFireWithoutThreat = true;
    member.mBehaviors.PushFront(scan);
    member.SetStance(kCrouched);
}

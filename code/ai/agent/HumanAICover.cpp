// Cover points, and how an agent looks out from them.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/TeamMoveToBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/data/Chance.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFTurnLeft.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

// The direction for looking out from a cover point that is closest to the wanted one.
BFVector3 GetCoverDirection(const CoverPlace& place, const BFVector3& direction, float aside)
{
    if (!place.mPoint->mIsHigh) {
        return place.GetFacing();
    }
    const auto& [left, right] = place.mPoint->mEdges;
    return left.Dot(direction.XY()) > right.Dot(direction.XY()) ? TurnLeft({left.x, left.y, 0}, -aside)
                                                                : TurnLeft({right.x, right.y, 0}, aside);
}

} // namespace

int HumanAI::ChooseCoverCandidate(std::span<const CoverPlace> candidates, const BFVector3& direction,
                                  float minimum) const
{
    constexpr float kSameWay = 0.9848f, kAside = kBFPi / 12;
    int best = -1;
    for (std::size_t i = 0; i < candidates.size(); ++i) {
        const float score = GetCoverDirection(candidates[i], direction, kAside).Dot(direction);
        if (score > minimum) {
            best = int(i);
            minimum = score;
        }
    }
    if (best < 0) {
        return best;
    }
    const BFVector3 chosen = GetCoverDirection(candidates[std::size_t(best)], direction, kAside);
    const auto getDistance = [this, &candidates](std::size_t i) {
        return BFVector3::DistanceSquared(candidates[i].mPoint->mPosition, mFeetPosition);
    };
    for (std::size_t i = 0; i < candidates.size(); ++i) {
        if (GetCoverDirection(candidates[i], chosen, kAside).Dot(chosen) > kSameWay &&
            getDistance(i) < getDistance(std::size_t(best))) {
            best = int(i);
        }
    }
    return best;
}

void HumanAI::TakeCoverAwayFrom(const BFVector3& threat)
{
    constexpr float kFarEnough = 4, kSameHeight = 0.5f;
    if (GetCoverPoint()) {
        return;
    }
    const BFVector3 danger = threat - mFeetPosition;
    CoverPlace place = CoverPlace::Choose(mRoom, [&](const BFSimCoverPoint& point) {
        const BFVector3 way = point.mPosition - mFeetPosition;
        return danger.Dot(way) <= 0 && way.LengthSquared() >= kFarEnough * kFarEnough
                   ? BFVector3::DistanceSquared(point.mPosition, threat)
                   : CoverPlace::kUnfit;
    });
    const bool hasOwnCover = mRoom && mRoom->GetCoverPoint(0);
    for (std::size_t i = 0; mRoom && !hasOwnCover && !place && i < mRoom->mPortals.size(); ++i) {
        const BFSimPortal& doorway = *mRoom->mPortals[i];
        if (IsPassable(doorway) && danger.Dot(doorway.mCentre - mFeetPosition) <= 0) {
            place = CoverPlace::Choose(doorway.GetOtherRoom(mRoom), [&](const BFSimCoverPoint& point) {
                return std::abs(point.mPosition.z - mFeetPosition.z) <= kSameHeight
                           ? BFVector3::DistanceSquared(point.mPosition, doorway.mCentre)
                           : CoverPlace::kUnfit;
            });
        }
    }
    auto behavior = TakeCoverBehavior::From(threat);
    if (!place) {
        place = CoverPlace::FindNearest(mRoom, mFeetPosition);
    }
    behavior->SetCoverPoint(*this, place);
    mBehaviors.PushFront(behavior);
}

// Usually chooses to peek over the top, sometimes round the side.
void HumanAI::ChooseCoverPeekKind()
{
    constexpr float kAside = 0.3f;
    if (const CoverPlace cover = GetCoverPoint()) {
        const std::uint32_t kind = cover.mPoint->mValue;
        mPeek.mCoverPeekKind = kind != 0 && kind != AgentPeek::kStandUp && GetRandom(0, 1) <= kAside
                                   ? int(kind)
                                   : int(AgentPeek::kStandUp);
    }
}

bool HumanAI::PeekFromCover(const BFVector3& threat)
{
    const CoverPlace cover = GetCoverPoint();
    if (!cover || IsBusyWithWeapon() || mWay.mGivingWay) { // leaning prevents walking
        return false;
    }
    int kind = cover.mPoint->mIsHigh ? int(cover.mPoint->mValue) : mPeek.mCoverPeekKind;
    if (kind == AgentPeek::kEitherSide) {
        kind = cover.GetFacing().XY().Cross((threat - mFeetPosition).XY()) > 0 ? AgentPeek::kLeanLeft
                                                                               : AgentPeek::kLeanRight;
    }
    switch (kind) {
    case AgentPeek::kLeanLeft:
        LeanToNegativeSide();
        return true;
    case AgentPeek::kLeanRight:
        LeanToPositiveSide();
        return true;
    case AgentPeek::kStandUp:
        SetStance(kStanding);
        return true;
    default:
        return false;
    }
}

void HumanAI::PostRegionEntered(const CoverPlace& place)
{
    if (place && !(place == GetCoverPoint())) {
        mPeek.mLastCover = GetCoverPoint();
        SendMessageToTeamMask1(kPlayersTeam, kMsgTakeCoverPoint, mSimHumanId, place.mRoom->GetID(),
                               std::uint32_t(place.GetIndex()));
    }
}

void HumanAI::PostRegionLeft()
{
    if (const CoverPlace place = GetCoverPoint()) {
        mPeek.mLastCover = place;
        SendMessageToTeamMask1(kPlayersTeam, kMsgReleaseCoverPoint, mSimHumanId);
    }
}

void HumanAI::PostRegionClaim(std::uint8_t lean)
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgHoldPosition, mSimHumanId, lean != 0);
    ChooseCoverPeekKind();
}

void HumanAI::PostStatusCue()
{
    if (mSimHuman->GetStatusFlag()) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgEnemyVoiceCue, mSimHumanId, kCryOnFire);
    }
}

// An agent without another task peeks out of cover at intervals.
void HumanAI::UpdateCoverPeek()
{
    constexpr float kWideAngle = 25 * kBFPi / 180, kAhead = 20;
    const CoverPlace cover = GetCoverPoint();
    if (!cover || IsCurrentBehaviorInCover() || IsPlayer() || cover.mPoint->mValue == 0 ||
        HasBehaviorType(GuardPositionBehavior::kType) ||
        mFireTeam->mBehaviors.ContainsType(ClearRoomBehavior::kType) ||
        mFireTeam->mBehaviors.ContainsType(TeamMoveToBehavior::kType) ||
        IsMotionActive(HumanMotionSlot::kTurn) || IsOnLadder()) {
        return;
    }
    if (mCurrentLocation) { // walking away
        if (IsSettledAtCoverPoint()) {
            PostRegionLeft();
        }
        return;
    }
    const BFVector3 facing = cover.GetFacing();
    if (!IsSettledAtCoverPoint()) {
        if (AngleBetweenDirections(facing, mForward) <= kWideAngle) {
            PostRegionClaim(std::uint8_t(cover.mPoint->mValue));
        }
        return;
    }
    const BFVector3 outside = GetEyePosition() + facing * kAhead;
    RequestLookAt(outside, AgentLook::kScan, true);
    const float now = BFClockMgr::Get()->GetTime();
    const bool isReloading = IsMotionActive(HumanMotionSlot::kReload);
    mPeek.mCoverExposed &= !isReloading;
    const bool isLow = !cover.mPoint->mIsHigh;
    if (isLow && !IsCorvale() && mSimHuman->mState.mControls.mAlertness >= Alertness::kUnderFire) {
        mPeek.mCoverCycleTime = now + GetRandom(2, 4);
        mPeek.mCoverExposed = false;
        SetStance(kCrouched);
    } else if (!mPeek.mCoverExposed) {
        if (isLow) {
            SetStance(kCrouched);
        }
        if (!isReloading && now >= mPeek.mCoverCycleTime) {
            mPeek.mCoverExposed = true;
            mPeek.mCoverCycleTime = now + GetRandom(3, 4);
        }
    } else if (now >= mPeek.mCoverCycleTime) {
        mPeek.mCoverExposed = false;
        mPeek.mCoverCycleTime = now + GetRandom(2, 4);
        ChooseCoverPeekKind();
    } else {
        PeekFromCover(outside);
    }
}

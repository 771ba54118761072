// What an agent can see or reach from its position.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimGlass.h"
#include "common/code/core/BFTurnLeft.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kRoomRaise = 0.1f;

} // namespace

bool HumanAI::IsInRoom(const BFSimRoom* room) const
{
    return room && mRoom &&
           (room == mRoom || std::ranges::find(mRoom->mNeighbours, room) != mRoom->mNeighbours.end());
}

bool HumanAI::IsPointInRoomGroup(const BFVector3& point) const
{
    return IsInRoom(BFSimScene::Get()->FindRoomBelow(point, true, kRoomRaise));
}

bool HumanAI::IsJoinedBy(const BFSimRoom* room, const BFVector3& feet) const
{
    constexpr float kOtherFloor = 2;
    if (!room || !mRoom || std::abs(feet.z - mFeetPosition.z) >= kOtherFloor) {
        return false;
    }
    const BFSimPortal* const own = FindDoorwayAt(*mRoom, mFeetPosition); // in a doorway, both rooms count
    return (room == mRoom || (own && room == own->GetOtherRoom(mRoom))) && !FindDoorwayAt(*room, feet);
}

void HumanAI::UpdateStuckTimer()
{
    const BFClockMgr& clock = *BFClockMgr::Get();
    if (IsPlayer() || IsOnLadder()) {
        mStuck.Reset();
    } else if (mStuck.Update(mPosition, clock.GetTime(), clock.GetFrameTime(),
                             mSimHuman->mState.mControls.IsMoving())) {
        GetOn();
    }
}

BFVector3 HumanAI::GetLookFromPosition(int lean) const
{
    constexpr float kAside = 0.5f;
    const float side = lean < 0 ? 1.0f : lean > 0 ? -1.0f : 0;
    return mSimHuman->GetViewPoint() + mSideAxis * (side * kAside);
}

// A distant point counts as visible even if something close to it is in the way.
bool HumanAI::HasLineOfSight(const BFVector3& point, int lean) const
{
    constexpr float kBack = 0.3f, kCloseEnough = 2, kFarEnough = 8;
    const BFVector3 from = GetLookFromPosition(lean);
    const float distance = BFVector3::Distance(point, from);
    const BFVector3 direction = (point - from).GetNormalized();
    BFRayCastResult hit;
    if (!BFSimScene::Get()->CastRay({from - direction * kBack, direction}, hit, distance, mSimHuman,
                                    kLetsThrownThingsThrough)) {
        return true;
    }
    return hit.mRoom == mRoom && std::abs(distance - hit.mDistance) < kCloseEnough &&
           hit.mDistance >= kFarEnough;
}

bool HumanAI::CanSeePointWithLean(const BFVector3& point, int& lean) const
{
    lean = 0;
    if (!mFireTeam || !mFireTeam->IsRoomUnoccupied(point, mRoom, *this)) {
        return false;
    }
    if (HasLineOfSight(point, lean)) {
        return true;
    }
    for (const int side : {-1, 1}) {
        if (GetCoverPoint() && HasLineOfSight(point, side)) {
            lean = side;
            return true;
        }
    }
    return false;
}

// The way must be free straight ahead, or at least on both sides.
bool HumanAI::IsPathClear(const BFVector3& point, float angle) const
{
    constexpr float kThere = 1, kRange = 5, kAside = 0.6666f;
    if (!mSimHuman->mInventory.GetSelectedItem()) {
        return false;
    }
    const BFVector3 from = mSimHuman->GetViewPoint(), way = point - from;
    if (way.LengthSquared() < kThere * kThere) {
        return true;
    }
    const auto isFree = [&](float turn) {
        const BFVector3 direction = TurnLeft(way.GetNormalized(), turn);
        BFRayCastResult hit;
        return !BFSimScene::Get()->CastRay({from, direction}, hit, std::min(way.Length(), kRange), mSimHuman,
                                           kShotPastPeopleRay);
    };
    return isFree(0) || (isFree(angle * kAside) && isFree(-angle * kAside));
}

// Shots start straight above the feet: an edge may stop them even if the agent sees past it.
bool HumanAI::CanHit(const BFVector3& point) const
{
    const BFVector3 from = mSimHuman->GetViewPoint(), way = point - from;
    BFRayCastResult hit;
    if (!BFSimScene::Get()->CastRay({from, way.GetNormalized()}, hit, way.Length(), mSimHuman,
                                    kShotPastPeopleRay)) {
        return true;
    }
    const auto* const pane = dynamic_cast<const SimGlass*>(hit.mOwner);
    return pane && pane->IsFragile();
}

bool HumanAI::IsWayStraight(const BFVector3& point) const
{
    std::int32_t node = kNoNavNode;
    return mRoom && !NavMesh::IsStraightPathBlocked(mFeetPosition, point, node, mRoom->GetID());
}

// Teammates step away from a player who is about to fire.
void HumanAI::StepOutOfSpotlight()
{
    constexpr float kBeyond = 0.5f;
    const Behavior* const current = mBehaviors.GetCurrent();
    if (!OzeAIMgr::sChasesSpotlight || IsPlayer() || (current && !current->AllowsDiversion()) ||
        mSimHuman->mState.mControls.IsMoving() || IsSettledAtCoverPoint()) {
        return;
    }
    const DangerArea* const circle = mFireTeam->FindSpotlightCircle(mPosition);
    if (!circle) {
        return;
    }
    const BFVector3 away = BFVector3{mPosition.x - circle->mCentre.x, mPosition.y - circle->mCentre.y, 0};
    BFVector3 target = mPosition + away.GetNormalized() * (circle->mRadius + kBeyond);
    if (!BFSimScene::Get()->FindRoomBelow(target, true, kRoomRaise) &&
        (!mRoom ||
         BFSimScene::Get()->GetNavMesh().FindNearestNodes(mRoom->GetID(), target, &target) == kNoNavNode)) {
        return;
    }
    if (const BFRef<LocationBehavior> way = LocationBehavior::To(target)) {
        mBehaviors.PushFront(way);
    }
}

// Plans where the team stacks up at a door, the members' roles, and the points of interest in the room.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/agent/BreachChargeBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/OpenDoorBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr float kInRow = 1.25f; // distance between members in a row

BFVector3 Raise(const BFVector2& v, float height)
{
    return {v.x, v.y, height};
}

BFVector3 OnFloor(BFVector3 point)
{
    SimQueries::SnapToFloor(point);
    return point;
}

bool IsOnMesh(const BFVector3& point)
{
    return BFSimScene::Get()->GetNavMesh().FindNodeContaining(point, kAnyRoom) != kNoNavNode;
}

BFVector3 Trace(const BFVector3& from, const BFVector3& way)
{
    return BFSimScene::Get()->GetNavMesh().CastRayToBoundary(from, way.XY());
}

} // namespace

bool ClearRoomBehavior::HasGrenade(const HumanAI& member) const
{
    return mGrenadeKind == kFrag    ? member.mInventory->HasFrag()
           : mGrenadeKind == kFlash ? member.mInventory->HasFlash()
                                    : true;
}

bool ClearRoomBehavior::CanBreach(const HumanAI& member) const
{
    const HumanAIInventory& items = *member.mInventory;
    return mBreachMethod == OpenDoorBehavior::kCharge    ? items.HasBreachingCharge()
           : mBreachMethod == OpenDoorBehavior::kShotgun ? items.HasShotgun()
           : mBreachMethod == OpenDoorBehavior::kRam     ? items.HasRam()
                                                         : true;
}

bool ClearRoomBehavior::Plan(FireTeamAI& team)
{
    constexpr float kAttackDelay = 1;
    const HumanAI& leader = *team.GetLeader();
    mPlayerSquad = leader.IsCorvale() && !team.mAILed; // allies of the squad follow their own plan
    Members mates = team.ActingMembers();
    std::erase_if(mates, [](const BFRef<HumanAI>& mate) { return mate->IsPlayer(); });
    mates.resize(std::min(mates.size(), kRoles));
    if (mates.empty() || !ComputeStackPoints(leader)) {
        return false;
    }
    if (!mOneSided && UsesGrenade()) {
        std::swap(mStackPoints[2], mStackPoints[3]);
        std::swap(mReachable[2], mReachable[3]);
    }
    mMemberCount = std::int32_t(mates.size());
    team.mFormationSuspended = true;
    AssignRoles(mates);
    if (HumanAI* const first = GetMember(0); first && mBreachMethod == OpenDoorBehavior::kShotgun) {
        first->RequestReload();
    }
    StackMembers(team);
    mPhase = kStacking;
    if (mPlayerSquad) {
        Say(team, mGrenadeKind == kSearch ? kCueAcknowledged : kCueOpeningDoor);
    }
    if (team.mAILed) {
        team.mSecondaryMode = team.mSecondaryOrderMode = FireTeamAI::kAssault;
    } else {
        team.SetSecondaryOrderMode(FireTeamAI::kAssault, kAttackDelay);
    }
    return true;
}

bool ClearRoomBehavior::ComputeStackPoints(const HumanAI& leader)
{
    constexpr float kBeside = 0.55f, kFromWall = 0.05f;
    const BFSimPortal* const portal = BFSimScene::Get()->FindPortalByName(mPortalName);
    const SimDoor* const door = FindDoor(mDoorId);
    if (!portal || !door) {
        return false;
    }
    mPortalCentre = portal->mCentre;
    mNormal = BFVector3{portal->mNormal.x, portal->mNormal.y, 0}.GetNormalized();
    const auto jambs = portal->GetGroundSegment();
    const bool isTurned = mNormal.Dot(leader.mPosition - mPortalCentre) < 0;
    mNormal = isTurned ? -mNormal : mNormal;
    mJambA = jambs[isTurned ? 1 : 0];
    mJambB = jambs[isTurned ? 0 : 1];
    const BFVector2 half = mJambA - mPortalCentre.XY();
    mWallDir = BFVector3{half.x, half.y, 0}.GetNormalized().XY();
    const BFVector3 wall = Raise(mWallDir, 0);
    const float height = OnFloor(mPortalCentre + mNormal).z;
    const BFVector3 left = OnFloor(Raise(mJambA, height) + mNormal + wall * kBeside),
                    right = OnFloor(Raise(mJambB, height) + mNormal - wall * kBeside);
    const bool isLeftFree = IsOnMesh(left), isRightFree = IsOnMesh(right);
    if (isLeftFree && isRightFree) {
        PlaceBesideDoor(*door, left, right, height);
        return true;
    }
    if (!isLeftFree && !isRightFree) {
        return false;
    }
    mOneSided = true; // members line up straight away from the wall
    const BFVector3 first = Trace(isLeftFree ? left : right, -mNormal) + mNormal * kFromWall;
    for (std::size_t i = 0; i < kRoles; ++i) {
        mStackPoints[i] = OnFloor(first + mNormal * (kInRow * float(i)));
    }
    return true;
}

void ClearRoomBehavior::PlaceBesideDoor(const SimDoor& door, const BFVector3& left, const BFVector3& right,
                                        float height)
{
    constexpr float kSecond = 1.4f, kFromWall = 0.05f, kNearer = 0.3f, kOut = 0.2f, kRoomToPass = 0.7f;
    const BFVector3 wall = Raise(mWallDir, 0);
    const BFVector3 a = Trace(left, -mNormal), b = Trace(right, -mNormal);
    mStackPoints = {a, b, a + wall * kSecond, b - wall * kSecond};
    const BFVector3 before = OnFloor(mPortalCentre + mNormal);
    for (std::size_t i = 0; i < kRoles; ++i) {
        BFVector3& point = mStackPoints[i];
        point.z = height;
        point = OnFloor(point + mNormal * kFromWall);
        std::int32_t node = kNoNavNode;
        mReachable[i] = !NavMesh::IsStraightPathBlocked(before, point, node, kAnyRoom);
    }
    if (!mReachable[0]) {
        mStackPoints[0] = OnFloor(mStackPoints[0] - wall * kNearer + mNormal * (mReachable[1] ? kOut : 0));
    }
    if (!mReachable[1]) {
        mStackPoints[1] = OnFloor(mStackPoints[1] + wall * kNearer + mNormal * (mReachable[0] ? kOut : 0));
    }
    for (const std::size_t i : {2u, 3u}) {
        // In a narrow place nobody gets past the member in front.
        mReachable[i] = mReachable[i] && IsOnMesh(mStackPoints[i - 2] + mNormal * kRoomToPass);
        mStackPoints[i] = mReachable[i] ? mStackPoints[i] : OnFloor(mStackPoints[i - 2] + mNormal * kInRow);
    }
    const BFVector2 hinge = door.GetReferencePointWorld().XY();
    if ((hinge - mJambB).LengthSquared() < (hinge - mJambA).LengthSquared()) {
        std::swap(mStackPoints[0], mStackPoints[1]);
        std::swap(mStackPoints[2], mStackPoints[3]);
        std::swap(mReachable[0], mReachable[1]);
        std::swap(mReachable[2], mReachable[3]);
    }
}

// The first member opens and the second one throws, if any member can. Otherwise each place goes to the
// member nearest to it.
void ClearRoomBehavior::AssignRoles(const Members& candidates)
{
    constexpr std::size_t kThree = 3, kDisabled = 2; // role left out in a team of three
    std::vector<std::size_t> roles;
    for (std::size_t role = 0; roles.size() < candidates.size(); ++role) {
        if (mOneSided || candidates.size() != kThree || role != kDisabled) {
            roles.push_back(role);
        }
    }
    Members left = candidates;
    const auto count = [&left](const auto& test) {
        return std::ranges::count_if(left, [&test](const BFRef<HumanAI>& mate) { return test(*mate); });
    };
    const auto breaches = [this](const HumanAI& mate) { return CanBreach(mate); };
    const auto throws = [this](const HumanAI& mate) { return HasGrenade(mate); };
    const bool isOneForBoth = count(breaches) == 1 && count(throws) == 1 &&
                              count([&](const HumanAI& m) { return breaches(m) && throws(m); }) == 1;
    for (const std::size_t role : roles) {
        const auto getCost = [&](const BFRef<HumanAI>& mate) {
            constexpr float kUnfit = 1e6f;
            const bool isFit = role == 0 ? breaches(*mate) : role == 1 ? isOneForBoth || throws(*mate) : true;
            return BFVector3::DistanceSquared(mate->mPosition, mStackPoints[role]) + (isFit ? 0 : kUnfit) +
                   // the only member with a grenade is kept for the second role
                   (role == 0 && !isOneForBoth && throws(*mate) && count(throws) == 1 && count(breaches) > 1
                        ? kUnfit
                        : 0);
        };
        const auto best = std::ranges::min_element(left, {}, getCost);
        mMembers[role] = AgentLink(best->Get());
        left.erase(best);
    }
}

void ClearRoomBehavior::StackMembers(FireTeamAI& team) const
{
    constexpr float kArrived = 0.35f;
    const BFSimRoom* const behind = BFSimScene::Get()->FindRoomBelow(mPortalCentre - mNormal);
    for (const BFRef<HumanAI>& member : team.ActingMembers()) {
        if (!member->IsPlayer()) {
            member->ResetBehaviors();
        }
    }
    for (std::size_t role = 0; role < kRoles; ++role) {
        HumanAI* const member = GetMember(role);
        if (!member) {
            continue;
        }
        if (const BFRef<LocationBehavior> way =
                LocationBehavior::To(mStackPoints[role], AgentBody::kSprint)) {
            way->mArriveRadius = kArrived;
            way->mAvoidRoomId = behind ? behind->GetID() : -1;
            member->mBehaviors.PushFront(way);
        }
        if (role == 0 && mBreachMethod == OpenDoorBehavior::kCharge) {
            const BFVector3 spot = mPortalCentre + mNormal;
            member->mBehaviors.PushFront(
                MakeBehavior<BreachChargeBehavior>(mDoorId, BFVector3{spot.x, spot.y, mStackPoints[0].z}));
        }
        member->SetStance(kStanding);
        member->mSimHuman->SetSideShape(true);
        member->SetWayRank(int(role) + 1);
    }
}

bool ClearRoomBehavior::IsSeenFromRoom(const BFVector3& place) const
{
    constexpr float kDeep = 2.3f, kBody = 0.8f;
    const BFVector3 way = place - mPortalCentre;
    const float aside = std::abs(mWallDir.Dot(way.XY())) * kDeep / (kDeep + std::max(mNormal.Dot(way), 0.0f));
    return aside < std::abs(mWallDir.Dot(mJambA - mPortalCentre.XY())) + kBody;
}

// Members who stand in front of the door for lack of space step aside before it opens.
void ClearRoomBehavior::HideMates(std::size_t firstRole) const
{
    for (std::size_t role = firstRole; role < kRoles; ++role) {
        if (GetMember(role)) {
            HideMate(role);
        }
    }
}

// Sends the member to the nearest free place along the wall, or else a few steps from it.
void ClearRoomBehavior::HideMate(std::size_t role) const
{
    constexpr float kStep = 0.8f;
    constexpr int kMostSteps = 5, kRows = 3;
    HumanAI& member = *GetMember(role);
    if (!IsSeenFromRoom(member.mPosition)) {
        return;
    }
    const BFVector2 aside = (mStackPoints[role] - mPortalCentre).XY();
    const bool mayCross = mPhase == kStacking; // passes the doorway only while the door is closed
    std::vector<BFVector3> places;
    for (int row = 0; row < kRows && places.empty(); ++row) {
        const BFVector3 middle = mStackPoints[role] + mNormal * (kStep * float(row));
        for (int steps = -kMostSteps; steps <= kMostSteps; ++steps) {
            const BFVector3 place = OnFloor(middle + Raise(mWallDir * (kStep * float(steps)), 0));
            if (!IsSeenFromRoom(place) && IsOnMesh(place) && !member.IsTaken(place, HumanAI::kElbowRoom) &&
                (mayCross || aside.Dot((place - mPortalCentre).XY()) > 0)) {
                places.push_back(place);
            }
        }
    }
    const auto nearest = std::ranges::min_element(places, {}, [&member](const BFVector3& place) {
        return BFVector3::DistanceSquared(place, member.mPosition);
    });
    if (nearest == places.end()) {
        return;
    }
    if (const BFRef<LocationBehavior> way = LocationBehavior::To(*nearest, AgentBody::kWalk)) {
        member.mBehaviors.PushFront(way);
    }
}

// Finds the corners as seen from the door, and the points that the members look at when they come in.
void ClearRoomBehavior::ComputeRoomCorners()
{
    constexpr float kEyes = 1.6f, kMargin = 1;
    mCornersReady = true;
    const BFVector3 inside = mPortalCentre - mNormal;
    const BFSimScene& scene = *BFSimScene::Get();
    const BFSimRoom* const room = scene.FindRoomBelow(inside);
    if (!room) {
        return;
    }
    const float floor = OnFloor(inside).z;
    std::array<float, 4> best;
    best.fill(std::numeric_limits<float>::lowest());
    for (const NavMeshNode& node : scene.GetNavMesh().GetNodes()) {
        if (node.mRoom != room->GetID()) {
            continue;
        }
        for (const BFVector3& vertex : node.mVertices) {
            const float along = mWallDir.Dot(vertex.XY()), out = mNormal.Dot(vertex),
                        level = std::abs(floor - vertex.z);
            const std::array scores = {along + out, -along + out, along - out, -along - out};
            for (std::size_t i = 0; i < scores.size(); ++i) {
                if (scores[i] - level > best[i]) {
                    best[i] = scores[i] - level;
                    mCorners[i] = vertex;
                }
            }
        }
    }
    const BFVector3 centre = (mCorners[0] + mCorners[1] + mCorners[2] + mCorners[3]) / 4;
    mLookPoints = {(mCorners[0] + mCorners[2] + centre * 2) / 4, centre,
                   (mCorners[1] + mCorners[3] + centre * 2) / 4};
    for (BFVector3& point : mLookPoints) {
        scene.GetNavMesh().FindNearestNodes(room->GetID(), point, &point);
        point.z += kEyes;
    }
    for (const BFSimPortal* const portal : room->mPortals) {
        if (portal->mName != mPortalName) {
            const float radius = BFVector3::Distance(portal->mCorners[0], portal->mCentre) + kMargin;
            mAvoidAreas.push_back({portal->mCentre, radius});
        }
    }
}

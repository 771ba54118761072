// Formation slots and positions of a fire team.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/SettingBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <array>

void FireTeamAI::UpdateFormation()
{
    if (const HumanAI* const leader = GetLeader()) {
        mFormation.Update(leader->mPosition, leader->mHeading, CountActiveMembers());
    }
}

// Members stay on the side where they are. The one nearest to the goal watches the rear.
void FireTeamAI::AssignFormationSlots(const BFVector3& from, const BFVector3& to)
{
    constexpr std::size_t kMost = 5;
    constexpr std::size_t kLeft = 1, kRight = 2, kBack = 3, kFarLeft = 4, kFarRight = 5;
    std::vector<BFRef<HumanAI>> members = ActingMembers(GetLeader());
    if (members.empty() || members.size() > kMost) {
        return;
    }
    const auto getDistance = [&to](const BFRef<HumanAI>& member) {
        return BFVector3::DistanceSquared(member->mPosition, to);
    };
    if (members.size() > 2) {
        const auto first = std::ranges::min_element(members, {}, getDistance);
        (*first)->mFormationSlot = kBack;
        members.erase(first);
    }
    const BFVector2 way = to.XY() - from.XY();
    std::ranges::stable_sort(members, std::greater(), [&way](const BFRef<HumanAI>& member) {
        return way.Cross(member->mPosition.XY());
    });
    const auto share = [&](std::size_t first, std::size_t second, std::size_t near, std::size_t far) {
        const bool isFirstNearer = getDistance(members[first]) < getDistance(members[second]);
        members[isFirstNearer ? first : second]->mFormationSlot = near;
        members[isFirstNearer ? second : first]->mFormationSlot = far;
    };
    if (members.size() <= 2) {
        members[0]->mFormationSlot = kLeft;
        members.back()->mFormationSlot = members.size() == 2 ? kRight : kLeft;
        return;
    }
    share(0, 1, kLeft, kFarLeft);
    if (members.size() == 3) {
        members[2]->mFormationSlot = kRight;
    } else {
        share(2, 3, kRight, kFarRight);
    }
}

// Positions at rest

// The leader looks ahead, odd slots look to the left and even ones to the right.
BFVector3 FireTeamAI::DrawWatchDirection(const HumanAI& member) const
{
    constexpr float kAside = kBFPi / 4;
    const float turn = BFRandom::GetShared().GetFloatInRange(0, kAside);
    const float yaw = YawOf(GetLeader()->mForward);
    return member.mFormationSlot == 0
               ? GetLeader()->mForward
               : DirectionFromAngles(member.mFormationSlot % 2 ? yaw + turn : yaw - turn);
}

void FireTeamAI::LookAround()
{
    constexpr float kAhead = 10, kSpread = kBFPi / 4, kDuration = 30;
    if (!GetLeader()) {
        return;
    }
    for (const BFRef<HumanAI>& member : ActingMembers()) {
        const Behavior* const task = member->mBehaviors.GetCurrent();
        if (member->IsPlayer() || member->IsSettledAtCoverPoint() || (task && !task->AllowsRegroup())) {
            continue;
        }
        auto guard = GuardPositionBehavior::Watching(member->mPosition + DrawWatchDirection(*member) * kAhead,
                                                     kSpread);
        guard->mNoNoiseCheck = mMembers.size() > 2;
        guard->mEndTime = BFClockMgr::Get()->GetTime() + kDuration;
        member->mBehaviors.PushFront(guard);
    }
}

void FireTeamAI::FaceOutward()
{
    constexpr float kAhead = 10, kSpread = kBFPi / 4;
    for (const BFRef<HumanAI>& member : GetLeader() ? ActingMembers() : std::vector<BFRef<HumanAI>>()) {
        if (!member->IsPlayer()) {
            auto guard = GuardPositionBehavior::Watching(
                member->mPosition + DrawWatchDirection(*member) * kAhead, kSpread);
            guard->mNoNoiseCheck = true;
            member->ResetBehaviors();
            member->mBehaviors.PushFront(guard);
        }
    }
}

// Sends each member to the next cover point in the leader's room.
void FireTeamAI::SpreadToCover()
{
    constexpr float kSpread = kBFPi / 12;
    const HumanAI* const leader = GetLeader();
    BFSimRoom* const room = leader ? leader->mRoom : nullptr;
    if (!room || !room->GetCoverPoint(0)) {
        return;
    }
    std::size_t next = 0;
    for (const BFRef<HumanAI>& member : ActingMembers()) {
        BFSimCoverPoint* point = room->GetCoverPoint(next++);
        if (!point) {
            point = room->GetCoverPoint(0);
            next = 1;
        }
        auto guard = GuardPositionBehavior::Watching(
            point->mPosition + CoverPlace(room, point).GetFacing() * 10, kSpread);
        member->ResetBehaviors();
        member->mBehaviors.PushFront(guard);
        member->mBehaviors.PushFront(TakeCoverBehavior::At(*member, {room, point}, Behavior::kOutOfAction));
    }
    mSpreadDone = true;
}

void FireTeamAI::SpreadOnce(const HumanAI& leader)
{
    if (!mSpreadDone && mUpdateCount > kFirstUpdates && mEngagementMode != kCarryOn &&
        GetLeader() == &leader && leader.CanAct() &&
        leader.mSimHuman->mState.mControls.mAlertness == Alertness::kWary &&
        !mBehaviors.IsCurrentType(ClearRoomBehavior::kType)) {
        SpreadToCover();
    }
}

// Each member watches a different direction, from cover that faces it if there is any near the leader.
void FireTeamAI::SpreadAroundLeader(float range)
{
    struct Post {
        BFRef<HumanAI> member;
        BFVector3 direction;
    };
    constexpr float kSameHeight = 0.5f, kAhead = 20, kTaken = 0.5f, kTogether = 5;
    constexpr std::array kLimits = {0.9659f, 0.866f, 0.7071f, 0.5f, 0.0f, -0.5f, -1.001f};
    const HumanAI *const player = GetFirstPlayerMember(), *const leader = GetLeader();
    std::vector<BFRef<HumanAI>> mates = ActingMembers(player);
    if (mates.empty() || !leader) {
        return;
    }
    const auto getDistance = [](const HumanAI& member, const BFVector3& point) {
        return BFVector3::Distance(member.mFeetPosition, point);
    };
    const float step = 2 * kBFPi / float(mates.size());
    std::vector<Post> posts;
    std::vector<CoverPlace> places;
    float yaw = mFormation.mYaw + kBFPi;
    for (const BFRef<HumanAI>& mate : mates) {
        mate->PostRegionLeft();
        posts.push_back({mate, DirectionFromAngles(yaw)});
        yaw += step;
        const float farthest = std::max(kTogether, getDistance(*leader, mate->mFeetPosition));
        for (BFSimCoverPoint* const point :
             mate->mRoom ? mate->mRoom->CollectCoverInRange(mate->mFeetPosition, range, kSameHeight, 10)
                         : std::vector<BFSimCoverPoint*>()) {
            const CoverPlace place = {mate->mRoom, point};
            const float distance = getDistance(*leader, point->mPosition);
            const bool isTaken =
                distance < kTaken || (player && getDistance(*player, point->mPosition) < kTaken);
            if (!isTaken && distance <= farthest && std::ranges::find(places, place) == places.end() &&
                mate->IsWayStraight(point->mPosition)) {
                places.push_back(place);
            }
        }
    }
    for (const float limit : kLimits) {
        std::erase_if(posts, [&](const Post& post) {
            const bool isLeader = post.member.Get() == leader; // stays where the others have gathered
            const int chosen =
                isLeader ? -1 : post.member->ChooseCoverCandidate(places, post.direction, limit);
            if (chosen < 0) {
                return false;
            }
            const CoverPlace place = places[std::size_t(chosen)];
            places.erase(places.begin() + chosen);
            post.member->ResetBehaviors();
            post.member->mBehaviors.PushFront(GuardPositionBehavior::Watching(
                place.mPoint->mPosition + place.GetFacing() * kAhead, 0.9f * step / 4));
            post.member->mBehaviors.PushFront(TakeCoverBehavior::At(*post.member, place));
            return true;
        });
    }
    for (const Post& post : posts) {
        post.member->mLook.mRescanRequested = true;
        post.member->ResetBehaviors();
        post.member->mBehaviors.PushFront(
            GuardPositionBehavior::Watching(post.member->mPosition + post.direction * kAhead, step / 4));
        post.member->mBehaviors.PushFront(MakeBehavior<SettingBehavior>(AISetting::kStance, kCrouched));
    }
    for (std::size_t i = 1; i < mates.size(); ++i) { // members start one after another
        const float delay = BFRandom::GetShared().GetFloatInRange(0.3f, 0.5f) * float(i);
        mates[i]->mBehaviors.PushFront(MakeBehavior<WaitBehavior>(delay));
    }
}

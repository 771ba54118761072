// How the squad follows the player over a ladder: it covers the ladder first, then climbs one by one.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/team/TeamFollowLeaderBehavior.h"
#include "code/ai/paths/Ladders.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

constexpr float kSameHeight = 1;

} // namespace

bool TeamFollowLeaderBehavior::PassLadder(FireTeamAI& team, HumanAI& leader)
{
    if (leader.IsOnLadder()) {
        if (!std::exchange(mLadderSetUp, true)) {
            CoverLadder(team, leader);
        }
        return false;
    }
    if (!std::exchange(mHeightTaken, true)) {
        mLeaderHeight = leader.mPosition.z;
        mClimber = {};
    }
    HumanAI* const climber = mClimber.Get();
    if (climber && !climber->IsCurrentBehaviorType(TakeCoverBehavior::kType)) {
        constexpr int kLast = 100;
        climber->SetWayRank(kLast);
        mClimber = {};
    }
    const bool isOccupied = std::ranges::any_of(
        team.GetMembers(), [](const BFRef<HumanAI>& member) { return member->IsOnLadder(); });
    if (isOccupied || mClimber.IsSet()) {
        return false;
    }
    const bool areAllOver = std::ranges::all_of(team.ActingMembers(), [this](const BFRef<HumanAI>& member) {
        return std::abs(member->mPosition.z - mLeaderHeight) < kSameHeight;
    });
    if (!areAllOver) {
        SendNextOver(team, leader);
    }
    return areAllOver || !mClimber.IsSet();
}

void TeamFollowLeaderBehavior::CoverLadder(FireTeamAI& team, const HumanAI& leader)
{
    constexpr float kNear = 1.5f, kAround = 8;
    BFSimRoom* const room = leader.mRoom;
    mLadder = room ? room->FindLadderNear(leader.mPosition, kNear, kNear) : nullptr;
    if (!mLadder) {
        return;
    }
    const bool isUpper = leader.mPosition.z < GetLadderCentre(*mLadder).z;
    const BFVector3 end = GetLadderEnd(*mLadder, !isUpper); // where the others are
    BFSimRoom* const below = BFSimScene::Get()->FindRoomBelow(end);
    Members mates = team.ActingMembers(&leader);
    std::erase_if(mates, [&leader](const BFRef<HumanAI>& mate) {
        return mate->IsPlayer() || std::abs(mate->mPosition.z - leader.mPosition.z) > kSameHeight;
    });
    const std::vector<BFSimCoverPoint*> points =
        below ? below->CollectCoverInRange(end, kAround, kSameHeight, mates.size())
              : std::vector<BFSimCoverPoint*>();
    if (points.size() < mates.size()) {
        return;
    }
    team.mFormationSuspended = true;
    for (std::size_t i = 0; i < mates.size(); ++i) {
        auto cover = TakeCoverBehavior::At(*mates[i], {below, points[i]});
        cover->mGuardAfter = true;
        mates[i]->ResetBehaviors();
        mates[i]->mBehaviors.PushFront(cover);
    }
}

void TeamFollowLeaderBehavior::SendNextOver(FireTeamAI& team, const HumanAI& leader)
{
    constexpr int kFirst = 1;
    for (const BFRef<HumanAI>& member : team.ActingMembers(&leader)) {
        if (member->IsPlayer() || std::abs(member->mPosition.z - mLeaderHeight) < kSameHeight) {
            continue;
        }
        const CoverPlace place = CoverPlace::Choose(leader.mRoom, [&](const BFSimCoverPoint& point) {
            const bool isFit = std::abs(point.mPosition.z - leader.mPosition.z) < kSameHeight &&
                               !team.IsAnyMemberNear(member->mSimHumanId, point.mPosition);
            return isFit ? BFVector3::DistanceSquared(point.mPosition, leader.mFeetPosition)
                         : CoverPlace::kUnfit;
        });
        if (!place) {
            return; // follows without cover
        }
        auto cover = TakeCoverBehavior::At(*member, place);
        cover->mGuardAfter = true;
        member->ResetBehaviors();
        member->SetStance(kStanding);
        member->SetWayRank(kFirst);
        member->mBehaviors.PushFront(cover);
        mClimber = AgentLink(member.Get());
        return;
    }
}

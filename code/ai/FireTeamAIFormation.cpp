// Who walks where.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/paths/NMPathFinder.h"

#include <algorithm>

void FireTeamAI::UpdateFormation()
{
    if (const HumanAI* const leader = GetLeader()) {
        mFormation.Update(leader->mPosition, leader->mHeading, CountActiveMembers());
    }
}

// The left half of the team walks on the left, and who is farthest ahead watches the way back.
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

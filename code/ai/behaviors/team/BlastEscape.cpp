#include "code/ai/behaviors/team/BlastEscape.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/BlastShelter.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

// Used when no place nearby is safe: the farther away, the better.
std::optional<BFVector3> FindFarthest(const BFVector3& from, const BFVector3& centre)
{
    constexpr float kWay = 7;
    constexpr int kWays = 12;
    std::optional<BFVector3> farthest;
    float most = BFVector3::DistanceSquared(from, centre) + 1;
    for (int way = 0; way < kWays; ++way) {
        const BFVector3 direction = DirectionFromAngles(float(way) * 2 * kBFPi / kWays);
        const BFVector3 end = BFSimScene::Get()->GetNavMesh().CastRayToBoundary(from, direction.XY() * kWay);
        if (const float distance = BFVector3::DistanceSquared(end, centre); distance > most) {
            most = distance;
            farthest = end;
        }
    }
    return farthest;
}

// Where the member's teammates stand or are going.
std::vector<BFVector3> ListTakenPlaces(const HumanAI& member)
{
    std::vector<BFVector3> taken;
    for (const BFRef<HumanAI>& other : member.mFireTeam->GetMembers()) {
        if (other.Get() != &member && other->IsAlive()) {
            const LocationBehavior* const walk = other->FindWalk();
            taken.push_back(walk ? walk->GetTarget() : other->mFeetPosition);
        }
    }
    return taken;
}

} // namespace

HumanAI* BlastEscape::FindNext(const FireTeamAI& team)
{
    constexpr float kInterval = 0.05f;
    mNextLook -= BFClockMgr::Get()->GetFrameTime();
    if (mNextLook > 0) {
        return nullptr;
    }
    mNextLook = kInterval;
    HumanAI& member = *team.GetMembers()[++mTurn % team.GetMembers().size()];
    return member.IsPlayer() ? nullptr : &member;
}

void BlastEscape::Send(HumanAI& member, const ExplosionData& blast, const BFVector3& centre,
                       const HumanAI* thrower) const
{
    constexpr float kHeldUp = 0.5f, kAboveFloor = 0.05f;
    constexpr std::size_t kRounds = 5; // members who are held up try another way every few rounds
    const BFVector3 feet = member.mFeetPosition, place = centre + OzeGameConstants::kUp * kAboveFloor;
    BlastShelter shelter(blast, place);
    const bool looksAnew = mTurn / member.mFireTeam->GetMembers().size() % kRounds == 0,
               isRunning = member.IsCurrentBehaviorType(LocationBehavior::kType),
               isSafe = shelter.Covers(feet);
    if (isSafe ? !isRunning
               : isRunning && (!looksAnew || member.mSimHuman->GetVelocity().Length() > kHeldUp)) {
        return;
    }
    if (isRunning) {
        member.mBehaviors.RemoveFront();
    }
    if (isSafe) {
        return;
    }
    if (thrower) {
        shelter.KeepClearOfThrow(thrower->mFeetPosition);
    }
    std::optional<BFVector3> goal = shelter.Find(feet, ListTakenPlaces(member));
    if (!goal && !thrower) {
        goal = FindFarthest(feet, place);
    }
    if (const auto way = goal ? LocationBehavior::To(*goal, AgentBody::kSprint) : nullptr) {
        member.SetStance(kStanding); // crouching halves the speed
        member.mBehaviors.PushFront(way);
    }
}

#include "code/ai/behaviors/team/BlastEscape.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/behaviors/agent/BlastShelter.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"

namespace {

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
    if (member.IsCurrentBehaviorType(WaitBehavior::kType)) { // after stepping aside
        member.mBehaviors.RemoveFront();
    }
    const bool looksAnew = mTurn / member.mFireTeam->GetMembers().size() % kRounds == 0,
               isRunning = member.IsCurrentBehaviorType(LocationBehavior::kType),
               isSafe = shelter.Covers(feet);
    if (isRunning) { // crouching halves the speed
        member.mMood.mTakingCover = false;
        member.SetStance(kStanding);
    }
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
    const std::vector<BFVector3> taken = ListTakenPlaces(member);
    std::optional<BFVector3> goal = shelter.Find(feet, taken);
    if (!goal && !thrower) {
        goal = shelter.FindFar(feet, taken);
        goal = goal ? goal : shelter.FindFarthest(feet);
    }
    if (const auto way = goal ? LocationBehavior::To(*goal, AgentBody::kRun) : nullptr) {
        member.SetStance(kStanding);
        member.mBehaviors.PushFront(way);
    }
}

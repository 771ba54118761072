#include "code/ai/behaviors/agent/ClimbLadderBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/paths/Ladders.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"

#include <algorithm>

namespace {

// Asks people who rest at either end of the ladder to make room, as they would block it.
void AskForRoom(const HumanAI& agent, const BFSimLadder& ladder)
{
    constexpr float kNear = 1;
    const auto isAtEnd = [&ladder](const HumanAI& other, bool isUpper) {
        return BFVector3::DistanceSquared(other.mFeetPosition, GetLadderEnd(ladder, isUpper)) < kNear * kNear;
    };
    OzeAIMgr::Get()->VisitTeams([&](const FireTeamAI& team) { // hostages have teams of their own
        for (const BFRef<HumanAI>& other : team.GetMembers()) {
            if (other.Get() != &agent && !other->IsPlayer() && other->IsAlive() && !other->FindWalk() &&
                (isAtEnd(*other, false) || isAtEnd(*other, true))) {
                other->SetWayLeader(&agent);
            }
        }
    });
}

// Also notices people who have got onto the ladder in this very frame.
bool IsTaken(const BFSimLadder& ladder)
{
    constexpr float kAround = 1.5f, kBeyond = 1;
    bool isTaken = false;
    OzeAIMgr::Get()->VisitTeams([&](const FireTeamAI& team) {
        isTaken |= std::ranges::any_of(team.GetMembers(), [&ladder](const BFRef<HumanAI>& member) {
            return member->IsOnLadder() && ladder.IsNear(member->mFeetPosition, kAround, kBeyond);
        });
    });
    return isTaken;
}

} // namespace

BFRef<ClimbLadderBehavior> ClimbLadderBehavior::Off(bool goesUp)
{
    auto behavior = MakeBehavior<ClimbLadderBehavior>();
    behavior->mState = kClimbing;
    behavior->mGoingUp = goesUp;
    return behavior;
}

void ClimbLadderBehavior::Exchange(BehaviorStream& stream)
{
    stream(mState, mGoingUp, mLadder);
}

BehaviorOutcome ClimbLadderBehavior::ProcessAgent(HumanAI& agent)
{
    if (!mLadder && mState != kClimbing) {
        return true;
    }
    if (mState == kWaiting) {
        if (!agent.mFireTeam->mMemberOnLadder || agent.IsOnLadder()) {
            agent.RequestLookAt(GetLadderCentre(*mLadder), AgentLook::kScan, true);
            mState = kApproaching;
        }
    } else if (mState == kApproaching) {
        if (agent.IsOnLadder()) {
            mState = kClimbing;
        } else {
            Approach(agent);
        }
    } else if (!agent.IsOnLadder()) {
        return true;
    } else {
        mGoingUp ? agent.MoveForward() : agent.MoveBack();
    }
    return false;
}

void ClimbLadderBehavior::Approach(HumanAI& agent)
{
    constexpr float kThere = 1.1f;
    const BFVector3 centre = GetLadderCentre(*mLadder);
    const BFVector3 foot = {centre.x, centre.y, agent.mPosition.z};
    const BFVector3 way = (foot - agent.mPosition).GetNormalized();
    agent.SetLookDirection(way, AgentLook::kTarget);
    agent.mLook.mMoveDirection = way;
    AskForRoom(agent, *mLadder);
    if (!IsTaken(*mLadder) && !agent.IsMotionActive(HumanMotionSlot::kTurn)) {
        agent.PressUse();
    }
    if (BFVector3::DistanceSquared(foot, agent.mPosition) > kThere * kThere) {
        agent.SetPace(AgentBody::kWalk);
        agent.StepToward(foot);
    }
    mGoingUp = centre.z >= agent.mPosition.z;
}

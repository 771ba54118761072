#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

#include <array>
#include <deque>
#include <vector>

// The squad goes where the player has pointed, and stacks up before each room on the way.
class TeamMoveToBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 49, .classID = 196, .answers = BehaviorInfo::kLeavesCrouch}> {
public:
    TeamMoveToBehavior() = default;
    explicit TeamMoveToBehavior(const BFVector3& target) { SetTargetLocation(target); }
    bool SetTargetLocation(const BFVector3& target); // logs an error and returns false outside all rooms
    const BFVector3& GetTargetLocation() const { return mTargetLocation; }

    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void OnRemoved() override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum State : std::int32_t { kStart, kWalking, kGathering, kFinishing, kZoneAhead, kPausing, kEntering };
    using Members = std::vector<BFRef<HumanAI>>;

    Members GetMates(const FireTeamAI& team) const; // AI-led and able to act
    void Begin(FireTeamAI& team, HumanAI& player);
    void Send(FireTeamAI& team, HumanAI& mate, std::size_t place, float leaderDistance);
    void Walk(FireTeamAI& team);
    void Gather(FireTeamAI& team);
    bool Finish(FireTeamAI& team, HumanAI& player) const;
    void AssignStackPoints(FireTeamAI& team);
    void EnterZone(FireTeamAI& team);
    void StopLeader(HumanAI& leader);
    void SendIn(FireTeamAI& team, HumanAI& mate);
    static void HoldMember(HumanAI& member);
    static bool IsHolding(const HumanAI& member);

    float mTimer = 0;
    std::int32_t mState = kStart;
    BFVector3 mTargetLocation;
    std::int32_t mZoneId = 0;
    BFVector3 mZoneCentre;
    std::deque<AgentLink> mStackMembers; // in the order of entry
    BFVector3 mEntryPoint;               // where the leader has left the zone
    std::array<bool, 4> mInPlace{};      // already near the target at the start
    bool mSpreadAtGoal = true;
};

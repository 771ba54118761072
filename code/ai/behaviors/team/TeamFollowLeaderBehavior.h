#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

#include <vector>

class BFSimRoom;
struct BFSimLadder;

// The squad stays together behind the player.
class TeamFollowLeaderBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 33, .classID = 140, .answers = BehaviorInfo::kRegroups}> {
public:
    enum Phase : std::int32_t { kRegrouping, kMarching, kResting, kAheadWithLeader, kHelpingLeader, kLadder };

    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

    void LineUpAnew();                                    // reacts as if the leader had moved
    void WaitAt(const BFVector3& point, BFSimRoom* room); // waits until the leader moves on
    void OnMemberUsedItem(FireTeamAI& team, const HumanAI& member);
    void OnLeaderAttacked(FireTeamAI& team, const HumanAI& leader, const HumanAI& attacker);

private:
    using Members = std::vector<BFRef<HumanAI>>;

    void Regroup(FireTeamAI& team, HumanAI& leader);
    void Rest(FireTeamAI& team, HumanAI& leader);
    void LineUp(FireTeamAI& team, HumanAI& leader);
    void MatchStance(const FireTeamAI& team, const HumanAI& leader) const;
    void Crouch(FireTeamAI& team) const;
    static bool HasIdleMember(const FireTeamAI& team);
    bool AreTogether(const FireTeamAI& team, const HumanAI& leader, float range) const;
    void FollowAgain(FireTeamAI& team, const HumanAI& leader);
    bool PrepareReaction(FireTeamAI& team, float& lastTime) const;
    Members GetFreeMembers(const FireTeamAI& team, const HumanAI& skipped) const;

    bool PassLadder(FireTeamAI& team, HumanAI& leader); // true once all have climbed it
    void CoverLadder(FireTeamAI& team, const HumanAI& leader);
    void SendNextOver(FireTeamAI& team, const HumanAI& leader);

    BFVector3 mLeaderPosition;
    float mPhaseTime = 0;
    std::int32_t mPhase = kRegrouping;
    AgentLink mLeader;
    bool mLadderSetUp = false;
    BFSimLadder* mLadder = nullptr;
    AgentLink mClimber;
    float mLeaderHeight = 0;
    bool mHeightTaken = false, mLeaderOnLadder = false;
    BFSimRoom* mLeaderRoom = nullptr;
    std::int32_t mLastUpdate = -1; // the team's update in which this last ran
    float mLastAimCheck = -100, mLastTargetCheck = -100;
};

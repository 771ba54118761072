#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

class BFSimRoom;

// Stays near a leader: in the team's formation, or on the leader's trail. While the leader rests or fights,
// takes cover if there is any.
class FollowBehavior final
    : public BehaviorOf<BehaviorInfo{
          .type = 2, .classID = 122, .answers = BehaviorInfo::kDivertible | BehaviorInfo::kRegroups}> {
public:
    explicit FollowBehavior(const HumanAI* leader = nullptr) : mLeader(leader) {}
    void SetLeader(const HumanAI& leader) { mLeader = AgentLink(&leader); }
    bool HasArrived() const { return mArrived; }

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    bool SpotTooFar(const HumanAI& agent, const HumanAI& leader) const;
    bool ComputeSpot(const HumanAI& agent, const HumanAI& leader);
    static BFVector3 FindPlaceBeside(const HumanAI& agent, const HumanAI& leader);
    void ChoosePace(HumanAI& agent, const HumanAI& leader) const;
    bool ComesClose(const HumanAI& leader) const;
    static bool IsLeftOutside(const HumanAI& leader, const BFSimRoom* room, const BFVector3& feet);
    bool NeedsMove(const HumanAI& agent, const HumanAI& leader) const;
    bool NeedsCover(const HumanAI& agent, const HumanAI& leader) const;
    bool TakeCover(HumanAI& agent, const HumanAI& leader) const; // false if there is none
    void GoToSpot();

    AgentLink mLeader;
    bool mUseTrail = false; // members of other teams have no place in the formation
    bool mArrived = false;  // near enough to the leader
    float mRepathTimer = 0; // seconds until a new spot is chosen
    float mCoverTimer = 0;  // seconds until the next search for cover
    BFVector3 mSpot;
    BFSimRoom* mSpotRoom = nullptr;
    BFVector3 mLeaderPlace;     // where the leader was when the spot was chosen
    bool mLeaderRested = false; // when the spot was chosen
};

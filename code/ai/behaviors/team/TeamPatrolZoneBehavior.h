#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFBox.h"
#include "common/code/core/BFSphere.h"

#include <optional>
#include <vector>

class BFSimRoom;

// Stays in its zones, and moves to another place within them now and then.
class TeamPatrolZoneBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 29, .classID = 126, .answers = BehaviorInfo::kRegroups}> {
public:
    void AddCircle(const BFVector3& centre, float radius) { mCircles.push_back({centre, radius}); }
    void AddBox(const BFBox& box) { mBoxes.push_back(box); }

    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    BFVector3 DrawPoint(float height) const;
    std::optional<BFVector3> FindNextPoint(const HumanAI& leader) const;

    std::vector<BFSphere> mCircles;
    std::vector<BFBox> mBoxes;
    float mNextMoveTime = -1;
};

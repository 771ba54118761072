#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// The player sends one teammate to an entry point, a door or an object. The others hold and watch.
class SquadMemberOrderBehavior final : public BehaviorOf<BehaviorInfo{.type = 57, .classID = 207}> {
public:
    enum Order : std::int32_t { kEntryPoint, kOpenDoor, kUseObject, kUseDoor };

    SquadMemberOrderBehavior() = default;
    SquadMemberOrderBehavior(std::int32_t order, std::int32_t first, std::int32_t second);
    bool KeepsCrouchMode() const override;
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum Step : std::int32_t { kStart, kBusy, kReturning = 3 };

    bool Give(FireTeamAI& team, const HumanAI* player); // false if it can't be carried out
    bool SendToEntryPoint(HumanAI& mate) const;
    bool SendToDoor(HumanAI& mate);
    bool SendToObject(HumanAI& mate) const;
    void RankMembers(FireTeamAI& team, const HumanAI& mate, const HumanAI* player) const;
    void Return(HumanAI& mate) const;

    std::int32_t mStep = kStart, mOrder = kEntryPoint;
    std::int32_t mZoneId = 0, mPointIndex = 0;
    AgentLink mMember;
    BFVector3 mReturnPoint;
    std::int32_t mObjectId = -1;
};

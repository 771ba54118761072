#pragma once

#include "code/ai/behaviors/Behavior.h"

class SimDoor;

// Opens a door: by hand, with a tool, or by shooting its locks.
class OpenDoorBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 25, .classID = 180, .answers = BehaviorInfo::kLeavesCrouch}> {
public:
    enum Method : std::int32_t { kByHand, kCharge, kShotgun, kRam, kWait, kKick };

    explicit OpenDoorBehavior(std::int32_t door = -1, std::int32_t method = kByHand)
        : mDoorId(door), mMethod(method)
    {
    }
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    void SetOffCharge(HumanAI& agent);
    void ShootLock(HumanAI& agent, SimDoor& door);
    BFRef<Behavior> WalkRound(HumanAI& agent, const SimDoor& door);

    std::int32_t mDoorId, mMethod;
    std::uint8_t mDoorPoint = 0; // lock to shoot at
    float mTimer = 0;            // seconds; what it measures depends on mMethod
};

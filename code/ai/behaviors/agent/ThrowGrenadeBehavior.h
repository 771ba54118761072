#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "code/ai/behaviors/agent/ThrowAim.h"
#include "common/code/core/BFVector3.h"

#include <optional>

class BFSimRoom;

// Throws or launches a grenade at a place.
class ThrowGrenadeBehavior final : public BehaviorOf<BehaviorInfo{.type = 21,
                                                                  .classID = 152,
                                                                  .priority = Behavior::kOutOfAction,
                                                                  .answers = BehaviorInfo::kLeavesCrouch}> {
public:
    static BFRef<ThrowGrenadeBehavior> At(const BFVector3& target, int lean);
    // Whether a grenade would get there without hurting friends.
    static bool CanThrowAt(const BFVector3& target, BFSimRoom* room, const HumanAI& agent, int lean);

    bool IsSwinging() const { return mStep >= kHolding; } // also true after the throw
    bool HasThrown() const { return mStep >= kThrowing; }
    bool HasLeftHand() const { return mStep >= kRecovering; }

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

    bool mNoFacing = false;   // throws without facing the target first
    bool mSkipChecks = false; // set for ordered throws
    std::int8_t mLean = 0;    // below 0: left
    std::int32_t mGrenadeType = 1;
    std::optional<BFVector3> mPlace; // walks there while taking the grenade out

private:
    enum Step : std::int32_t { kStart, kWaiting, kAiming, kHolding = 4, kThrowing, kRecovering };

    bool Begin(HumanAI& agent);
    bool Aim(HumanAI& agent); // false if it can't be thrown
    bool CheckThrow(const HumanAI& agent) const;
    bool FliesAsAimed(const HumanAI& agent) const;
    bool SparesFriends(const HumanAI& agent, bool sparesPlayers = true) const;
    BehaviorOutcome Finish(HumanAI& agent) const;

    std::int32_t mStep = kStart;
    BFVector3 mTarget;
    BFSimRoom* mTargetRoom = nullptr;
    float mTimer = 0;
    float mWaited = 0;            // seconds spent ready to throw
    std::optional<int> mGrenades; // count of all kinds before the throw
    bool mLauncher = false;
    std::int32_t mHumanId = -1;
    ThrowAim mAim;
};

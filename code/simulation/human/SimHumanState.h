#pragma once

#include "code/simulation/human/HumanControls.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/framework/BFObjectState.h"
#include "common/code/framework/OzeGameConstants.h"

#include <limits>

class BFGameMessage;

// State that updates don't carry: each machine keeps its own.
struct HumanLife {
    static constexpr float kAlive = std::numeric_limits<float>::max();
    static constexpr std::int32_t kNoBone = 23;

    float mFieldOfView = OzeGameConstants::kFieldOfView, mTargetFieldOfView = OzeGameConstants::kFieldOfView;
    BFVector3 mFacing = OzeGameConstants::kForward; // where the body faces
    BFVector3 mAim = OzeGameConstants::kForward;    // where the person looks
    BFVector3 mVelocity;
    bool mIsLedByAI = false;
    float mTimeOfDeath = kAlive;
    std::int32_t mKiller = -1;
    std::uint16_t mKillKind = 0;
    std::int32_t mHitBone = kNoBone; // body part that was last hit
    std::uint16_t mHitKind = 0;      // DamageKind bits of the last hit
    BFVector3 mHitNormal{0, 0, 1};
    float mStunStart = 0, mStunLength = 0;
};

// Records the messages that a person receives, which keeps the state the same on all machines. Requests
// become events, which are announced as kMsgActionEvent.
class SimHumanState : public BFObjectState, public BFPooledObject<SimHumanState> {
public:
    static constexpr BFPoolSettings kPool = {"Simulation", "SimHumanState", 1, 1};
    static constexpr std::uint16_t kClassID = 61;

    SimHumanState();
    std::uint16_t GetClassID() const override { return kClassID; }
    BFRef<BFObjectStateUpdate> CreateUpdate() const override;
    void Reset() override; // prepares for a new life of the same person

    void RegisterMessageHandlers(std::int32_t objectID); // before those of the person itself
    void UnregisterMessageHandlers();

    bool IsDead() const { return mLife.mTimeOfDeath != HumanLife::kAlive; }
    void UpdateFacing(); // calculates mFacing and mAim from the angles
    void SetTimes(float state, float event) { mStateTime = state, mEventTime = event; }

    HumanControls mControls;
    HumanLife mLife;

private:
    void HandleActionEvent(const BFGameMessage& message);
    void HandleAngle(const BFGameMessage& message);
    void HandleDirection(const BFGameMessage& message);
    void HandleHeading(const BFGameMessage& message);
    void HandlePosition(const BFGameMessage& message);
    void HandleAxis(const BFGameMessage& message);
    void HandleValue(const BFGameMessage& message);
    void HandleSlot(const BFGameMessage& message);
    void HandleDamage(const BFGameMessage& message);
    void HandleStun(const BFGameMessage& message);
    void HandleFireMode(const BFGameMessage& message);
    void HandleChoice(const BFGameMessage& message);
    void HandleKey(const BFGameMessage& message);
    void HandleSpeed(const BFGameMessage& message);
    void HandleSwitch(const BFGameMessage& message);
    void HandleAction(const BFGameMessage& message);
    void HandleRequest(const BFGameMessage& message);
    void HandleThrow(const BFGameMessage& message);

    struct Row;
    static const Row kRows[];
    template <class... Values> void Announce(HumanEvent event, const Values&... values) const;
    void Touch(); // sets the time of the last change
};

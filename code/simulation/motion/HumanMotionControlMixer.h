#pragma once

#include "code/simulation/motion/HeldItemPlacer.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/motion/MotionFacts.h"
#include "common/code/animation/CharacterLight.h"
#include "common/code/animation/MotionManager.h"

class ActorData;
class BFGroupNode;
struct MotionStateHandler;

// Moves a person: chooses a motion for each slot, mixes them, and turns the body to where he looks. How far
// the motions go is how far he goes.
class HumanMotionControlMixer : public MotionEventContext {
public:
    explicit HumanMotionControlMixer(SimHuman& human);

    bool LoadMotions(const ActorData& actor,
                     BFGroupNode& node); // his models, which the node shows; false: none
    void Reset();                        // for a new life

    void Update(float seconds);
    bool HasMotions() const;
    BFVector3 GetRootVelocity() const { return mManager.GetRootVelocity(); } // in a second, against the body

    bool IsControllerActive(HumanMotionSlot slot) const { return GetSlot(slot).handler; }
    std::uint16_t GetMotionId(HumanMotionSlot slot) const { return GetSlot(slot).motion; }
    SimHuman& GetHuman() { return mHuman; }

private:
    struct Slot {
        const MotionStateHandler* handler = nullptr; // null: it does not run
        std::uint16_t motion = 0;
    };
    Slot& GetSlot(HumanMotionSlot slot) { return mSlots[std::size_t(slot)]; }
    const Slot& GetSlot(HumanMotionSlot slot) const { return mSlots[std::size_t(slot)]; }

    void ArrangeLayers();
    void UpdateSlot(HumanMotionSlot slot, const MotionFacts& facts);
    void PlayMotion(HumanMotionSlot slot, const MotionStateHandler& handler, const MotionFacts& facts);
    void StopSlot(HumanMotionSlot slot);
    void WeighWalks();
    void UpdateLight();

    void TurnToView(); // HumanMotionControlMixerLook.cpp

    SimHuman& mHuman;
    MotionManager mManager;
    std::array<Slot, kHumanMotionSlotCount> mSlots;
    HeldItemPlacer mHeldItem;
    CharacterLight mLight;
};

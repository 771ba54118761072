#pragma once

#include "code/simulation/human/HumanControls.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/framework/BFObjectStateUpdate.h"

// What has changed of a person, on its way to other machines, or what the AI wishes of one that it leads.
class SimHumanStateUpdate : public BFObjectStateUpdate, public BFPooledObject<SimHumanStateUpdate> {
public:
    static constexpr BFPoolSettings kPool = {"Simulation", "SimHumanStateUpdate", 1, 1};
    static constexpr std::uint16_t kClassID = 91;

    enum Part : std::uint16_t { // of the controls
        kEvents = 0x1,
        kPlace = 0x2, // and the angles
        kAxes = 0x4,
        kThrow = 0x8,
        kGesture = 0x10,
        kStance = 0x20,
        kSlots = 0x40,
        kKeys = 0x80,
        kDamage = 0x100,
        kAlertness = 0x200,
        kMotionRequest = 0x400,
        kActionTarget = 0x800,
        kSpeedFactor = 0x1000,
        kWhole = 0x1FFE // the events come with it when there are any
    };

    std::uint16_t GetClassID() const override { return kClassID; }
    std::uint16_t GetMessageID() const override;
    void Reset() override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    // What it carries. Each answers false, and leaves it invalid, for a state that is not a person's.
    bool Compute(const BFObjectState& now, const BFObjectState& before);
    bool Capture(const BFObjectState& state) override;
    // Angles become differences, as input adds to them. Slot 255 is no wish.
    bool ComputeForAgent(const HumanControls& wanted, const BFObjectState& state);

    void ApplyTo(BFObjectState& state) const override;
    void ApplyAsMessages() const; // a replica does what the person did
    void ApplyAsInput() const;    // the person does it, as if a player had pressed the keys

    void MakeKeyFrame();                                                 // now
    void LeaveOutPlace() { mParts &= std::uint16_t(~(kPlace | kKeys)); } // and what he held there
    void ReplaceKeys(std::uint16_t held);                                // in its events
    // Whether a person can have come to its place in this time.
    bool FitsDelta(const BFObjectState& state, float seconds) const;
    bool IsKeyFrame() const override { return mValid && (mIsKeyFrame || (mParts & kEvents) != 0); }
    bool Fires() const { return (mParts & kEvents) != 0 && (mControls.mEvents & kEventFire) != 0; }
    bool HasChanges() const { return mValid && mParts != 0; }
    std::uint16_t GetParts() const { return mParts; }

private:
    void TellManner() const; // pace, gesture and alertness, which no key changes
    void ReplayEvents() const;
    void PressEvents() const;
    void PressKeys() const;
    template <class... Values> void Tell(std::uint16_t id, const Values&... values) const; // this machine
    template <class... Values> void Press(std::uint16_t id, const Values&... values) const;

    std::uint16_t mParts = 0;
    bool mIsKeyFrame = false;
    HumanControls mControls;
};

#pragma once

#include "code/simulation/human/HumanControls.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/framework/BFObjectStateUpdate.h"

// Changes to a person's state, sent to other machines, or the wishes of the AI that controls a person.
class SimHumanStateUpdate : public BFObjectStateUpdate, public BFPooledObject<SimHumanStateUpdate> {
public:
    static constexpr BFPoolSettings kPool = {"Simulation", "SimHumanStateUpdate", 1, 1};
    static constexpr std::uint16_t kClassID = 91;

    enum Part : std::uint16_t { // which controls the update contains
        kEvents = 0x1,
        kPlace = 0x2, // position and angles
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
        kWhole = 0x1FFE // kEvents is added if there are any
    };

    std::uint16_t GetClassID() const override { return kClassID; }
    std::uint16_t GetMessageID() const override;
    void Reset() override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    // These fill the update. They return false and leave it invalid unless the state is that of a person.
    bool Compute(const BFObjectState& now, const BFObjectState& before);
    bool Capture(const BFObjectState& state) override;
    // Angles become differences, as input is relative. Slot 255 means no change.
    bool ComputeForAgent(const HumanControls& wanted, const BFObjectState& state);

    void ApplyTo(BFObjectState& state) const override;
    void ApplyAsMessages() const; // makes a replica repeat what the person did
    void ApplyAsInput() const;    // makes the person act as if a player had pressed the keys

    void MakeKeyFrame();                                                 // stamps it with the current time
    void LeaveOutPlace() { mParts &= std::uint16_t(~(kPlace | kKeys)); } // also omits the held keys
    void ReplaceKeys(std::uint16_t held);                                // corrects its key events
    // Whether a person can get from the place in that state to the place in this update within that time.
    bool FitsDelta(const BFObjectState& state, float seconds) const;
    bool IsKeyFrame() const override { return mValid && (mIsKeyFrame || (mParts & kEvents) != 0); }
    bool Fires() const { return (mParts & kEvents) != 0 && (mControls.mEvents & kEventFire) != 0; }
    bool HasChanges() const { return mValid && mParts != 0; }
    std::uint16_t GetParts() const { return mParts; }

private:
    void TellManner() const; // speed, gesture and alertness, which no key changes
    void ReplayEvents() const;
    void PressEvents() const;
    void PressKeys() const;
    template <class... Values> void Tell(std::uint16_t id, const Values&... values) const; // only locally
    template <class... Values> void Press(std::uint16_t id, const Values&... values) const;

    std::uint16_t mParts = 0;
    bool mIsKeyFrame = false;
    HumanControls mControls;
};

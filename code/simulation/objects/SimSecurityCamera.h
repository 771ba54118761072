#pragma once

#include "code/simulation/objects/SimManipulatableObject.h"
#include "common/code/sound/SndEmitterRef.h"

class SimHuman;

// A security camera. It sweeps, stops when it sees a Corvale soldier, and in missions soon raises the alarm.
// Players can switch it off or look through it.
class SimSecurityCamera : public SimManipulatableObject {
public:
    static constexpr std::uint16_t kClassID = 88;
    enum State : std::int32_t { kSweeping, kSuspicious, kAlarmed, kOff };

    static bool IsWatcher(const SimHuman& human); // in a match, the mercenaries watch the cameras
    State GetCameraState() const { return mCameraState; }
    float GetGasPause() const { return mGasCooldown; } // seconds until it can let out gas again
    BFVector3 GetViewDirection() const;                // the view of players looking through it
    BFVector3 GetViewPoint() const override;
    BFVector3 GetUsePoint() const override;

    bool IsUsable() const override { return !mIsScripted && !mIsUsed && !mIsAlarmLatched; }
    float GetMotionLevel() const override;
    void Reset() override;
    void Update() override;
    void OnTouched(const DamageInfo& damage) override;

    std::uint16_t GetClassID() const override { return kClassID; }
    void InitializeFromMessage(const BFGameMessage& setup) override;
    void RegisterMessageHandlers() override;
    void UnregisterMessageHandlers() override;
    void HandleMessage(const BFGameMessage& message) override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    void Manipulate(std::int32_t user, std::uint8_t phase) override;

private:
    bool IsShot() const { return HasFlag(kDestroyed) || HasFlag(kHasAdvanced); } // any damage is enough
    void FindHead();
    void RequestState(State state) const;
    void ChangeState(const BFGameMessage& message);
    void ResumeSweep(float since);
    void EndViews(); // players on this machine stop looking through it
    void PlayStateSound();
    void StopSound();
    void UpdateLight() const;

    void Watch();
    void SendPhase();
    bool CanSeeTarget();
    bool CanSee(const SimHuman& human) const;
    void TellSensor() const;
    void HandleGasRequest(const BFGameMessage& message) const;
    void HandleGasRelease(const BFGameMessage& message);

    BFXformObject* mHead = nullptr; // the part that turns
    BFVector3 mViewOrigin, mLight;  // in the frame of mHead
    BFVector3 mGasPoint;
    State mCameraState = kSweeping;
    bool mIsAlarmLatched = false;
    bool mIsScripted = false; // set by a script, so that sightings don't change the state
    bool mIgnoresDun = false, mIsBlind = false;
    float mLastSightCheck = 0, mStateTime = 0, mOffTime = 0, mAlarmEndTime = 0; // game time
    float mLastPhaseSync = -100;
    float mGasCooldown = 0; // seconds left
    SndEmitterRef mSound;
};

#pragma once

#include "common/code/core/records/DataRecord.h"

// A disturbance of the shooter's aim: it rises to its value during the attack and fades during the decay.
// Each subclass has a curve of its own.
struct AccuracyEnvelope : DataRecord<AccuracyEnvelope> {
    enum class Phase : std::uint8_t { Attack, Decay, Hold, Idle };

    static const Form<AccuracyEnvelope> kForm;

    virtual ~AccuracyEnvelope() = default;
    virtual float Update(float frameTime) = 0; // returns the current value
    virtual void Trigger();

    float mAttack = 0, mValue = 0, mDecay = 0; // times in seconds
    bool mHold = true;                         // stays at its value until mPhase is set to Decay
    Phase mPhase = Phase::Idle;
    float mTimer = 0; // seconds; counts up during the attack, down during the decay

protected:
    bool Advance(float frameTime); // true at the end of an attack or decay
    float GetRise() const { return mAttack > 0 ? mTimer / mAttack : 1; }
    float GetRest() const { return mDecay > 0 ? mTimer / mDecay : 0; }
};

struct AttackEnvelope final : AccuracyEnvelope {
    float Update(float frameTime) override;
};

struct DecayEnvelope final : AccuracyEnvelope { // skips the attack
    float Update(float frameTime) override;

private:
    float mOutput = 0;
};

// Each trigger adds to the current value, so recoil builds up shot after shot.
struct AccumulatingEnvelope final : AccuracyEnvelope {
    float Update(float frameTime) override;
    void Trigger() override;

private:
    float mBase = 0;
};

struct ScaledDecayEnvelope final : AccuracyEnvelope {
    float Update(float frameTime) override;

    float mScale = 0; // factor on the value, set by the caller to trigger the decay
};

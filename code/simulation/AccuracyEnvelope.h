#pragma once

#include "common/code/core/records/DataRecord.h"

// One disturbance of a shooter's aim over time: it rises to its value within the attack time and is gone
// after the decay time. The kinds differ in how they do that.
struct AccuracyEnvelope : DataRecord<AccuracyEnvelope> {
    enum class Phase : std::uint8_t { Attack, Decay, Hold, Idle };

    static const Form<AccuracyEnvelope> kForm;

    virtual ~AccuracyEnvelope() = default;
    virtual float Update(float frameTime) = 0; // the value now
    virtual void Trigger();

    float mAttack = 0, mValue = 0, mDecay = 0; // times in seconds
    bool mHold = true;                         // stays at its value until someone lets it decay
    Phase mPhase = Phase::Idle;
    float mTimer = 0; // within the phase

protected:
    bool Advance(float frameTime); // true at the end of an attack or decay
    float GetRise() const { return mAttack > 0 ? mTimer / mAttack : 1; }
    float GetRest() const { return mDecay > 0 ? mTimer / mDecay : 0; }
};

struct AttackEnvelope final : AccuracyEnvelope {
    float Update(float frameTime) override;
};

struct DecayEnvelope final : AccuracyEnvelope { // begins at its value
    float Update(float frameTime) override;

private:
    float mOutput = 0;
};

// Rises from where it was when it is triggered again: shot after shot, the barrel climbs.
struct AccumulatingEnvelope final : AccuracyEnvelope {
    float Update(float frameTime) override;
    void Trigger() override;

private:
    float mBase = 0;
};

struct ScaledDecayEnvelope final : AccuracyEnvelope {
    float Update(float frameTime) override;

    float mScale = 0; // of the value; whoever triggers it sets it
};

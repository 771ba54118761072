#include "code/simulation/AccuracyEnvelope.h"

constinit const Form<AccuracyEnvelope> AccuracyEnvelope::kForm = {
    .fields{
        {"Attack", Into<&AccuracyEnvelope::mAttack, Decimals<3>>},
        {"Value", Into<&AccuracyEnvelope::mValue, Decimals<3>>},
        {"Decay", Into<&AccuracyEnvelope::mDecay, Decimals<3>>},
    },
    .binary{
        Into<&AccuracyEnvelope::mAttack>,
        Into<&AccuracyEnvelope::mDecay>,
        Into<&AccuracyEnvelope::mValue>,
    },
};

void AccuracyEnvelope::Trigger()
{
    mPhase = Phase::Attack;
    mTimer = 0;
}

bool AccuracyEnvelope::Advance(float frameTime)
{
    if (mPhase == Phase::Attack) {
        mTimer += frameTime;
        if (mTimer >= mAttack) {
            mPhase = mHold ? Phase::Hold : Phase::Decay;
            mTimer = mHold ? mAttack : mDecay;
            return true;
        }
    } else if (mPhase == Phase::Decay) {
        mTimer -= frameTime;
        if (mTimer <= 0 || mDecay <= 0) {
            mPhase = Phase::Idle;
            mTimer = 0;
            return true;
        }
    }
    return false;
}

float AttackEnvelope::Update(float frameTime)
{
    if (Advance(frameTime) && mPhase != Phase::Idle) {
        return mValue; // the top of the attack
    }
    switch (mPhase) {
    case Phase::Attack:
        return GetRise() * mValue;
    case Phase::Decay:
        return GetRest() * mValue;
    case Phase::Hold:
        return mValue;
    case Phase::Idle:
        break;
    }
    return 0;
}

float DecayEnvelope::Update(float frameTime)
{
    if (mPhase == Phase::Decay) {
        Advance(frameTime);
        mOutput = GetRest() * mValue;
    } else if (mPhase != Phase::Idle) {
        mPhase = Phase::Decay;
        mTimer = mDecay;
    }
    return mOutput;
}

float AccumulatingEnvelope::Update(float frameTime)
{
    if (Advance(frameTime)) {
        return mBase = mPhase == Phase::Idle ? 0 : mValue;
    }
    switch (mPhase) {
    case Phase::Attack:
        return std::min(GetRise() * mValue + mBase, mValue);
    case Phase::Decay:
        return GetRest() * mBase;
    case Phase::Hold:
        return mBase = mValue;
    case Phase::Idle:
        break;
    }
    return 0;
}

void AccumulatingEnvelope::Trigger()
{
    if (mPhase == Phase::Decay) {
        mBase *= GetRest();
    } else if (mPhase == Phase::Attack) {
        mBase = std::min(mBase + GetRise() * mValue, mValue);
    }
    AccuracyEnvelope::Trigger();
}

float ScaledDecayEnvelope::Update(float frameTime)
{
    mTimer = std::max(mTimer - frameTime, 0.0f);
    mScale *= GetRest();
    return mScale * mValue;
}

#pragma once

#include "code/simulation/AccuracyEnvelope.h"

// Accuracy settings from the files of guns, combat models and character sets.

struct WoundData : DataRecord<WoundData> { // "GlobalData": how much wounds widen the spread
    static const Form<WoundData> kForm;

    std::array<AttackEnvelope, 6> mLocations; // head, chest, left arm, right arm, left leg, right leg
    DecayEnvelope mDamage;
};

struct MovementEnvelopes : DataRecord<MovementEnvelopes> {
    static const Form<MovementEnvelopes> kForm;

    AttackEnvelope mStill, mWalk, mRun;
};

struct TurningEnvelopes : DataRecord<TurningEnvelopes> {
    static const Form<TurningEnvelopes> kForm;

    ScaledDecayEnvelope mTurning;
    AttackEnvelope mLeaning;
};

struct PlayerAccuracyData : DataRecord<PlayerAccuracyData> { // "PlayerAccuracy"
    static const Form<PlayerAccuracyData> kForm;

    float mMinimum = 10, mMaximum = 100; // limits of the spread
    MovementEnvelopes mCrouching, mStanding;
    TurningEnvelopes mTurning;
    AccumulatingEnvelope mRecoil;
    AttackEnvelope mReload, mReady;
};

struct AIAccuracyData : DataRecord<AIAccuracyData> { // "AIAccuracy" in the file of a gun
    static const Form<AIAccuracyData> kForm;

    std::int16_t mBaseAccuracy = 0, mRecoil = 0;
    std::int16_t mShooterShuffle = 0, mShooterWalk = 0, mShooterRun = 0;
    std::int16_t mOverhead = 0, mWild = 0;
};

struct AITeamAccuracyData : DataRecord<AITeamAccuracyData> { // "AITeamAccuracyData"
    static const Form<AITeamAccuracyData> kForm;

    std::int16_t mNormal = 0, mChallenge = 0;
    std::int16_t mPointBlank = 0, mUnderSuppressiveFire = 0, mSurpriseSuppression = 0, mForcedMiss = 0;
    std::int16_t mAdjustForcedMissSingleShot = 0, mAdjustForcedMissBurst = 0, mAdjustForcedMissFullAuto = 0;
    std::int16_t mTargetShuffle = 0, mTargetWalk = 0, mTargetRun = 0;
};

struct AICharacterData : DataRecord<AICharacterData> { // "AICGSData"
    static const Form<AICharacterData> kForm;

    std::int16_t mSkillLevel = 0, mDarkness = 0;
    std::int16_t mArmWound = 0, mChestWound = 0, mHeadWound = 0, mLegWound = 0;
};

#include "code/simulation/AccuracyData.h"

static constexpr Form<WoundData> kWounded = {
    .elements{
        {"Head", Into<&WoundData::mLocations, At<0>>},
        {"Chest", Into<&WoundData::mLocations, At<1>>},
        {"LeftArm", Into<&WoundData::mLocations, At<2>>},
        {"RightArm", Into<&WoundData::mLocations, At<3>>},
        {"LeftLeg", Into<&WoundData::mLocations, At<4>>},
        {"RightLeg", Into<&WoundData::mLocations, At<5>>},
        {"Damage", Into<&WoundData::mDamage>},
    },
};
constinit const Form<WoundData> WoundData::kForm = {.elements{{"Wounded", Within<kWounded>}}};

constinit const Form<MovementEnvelopes> MovementEnvelopes::kForm = {
    .elements{
        {"Still", Into<&MovementEnvelopes::mStill>},
        {"Walk", Into<&MovementEnvelopes::mWalk>},
        {"Run", Into<&MovementEnvelopes::mRun>},
    },
};

constinit const Form<TurningEnvelopes> TurningEnvelopes::kForm = {
    .elements{
        {"Turning", Into<&TurningEnvelopes::mTurning>},
        {"Leaning", Into<&TurningEnvelopes::mLeaning>},
    },
};

static constexpr Form<PlayerAccuracyData> kSpread = {
    .fields{
        {"GAmin", Into<&PlayerAccuracyData::mMinimum, Decimals<3>>},
        {"GAmax", Into<&PlayerAccuracyData::mMaximum, Decimals<3>>},
    },
};
constinit const Form<PlayerAccuracyData> PlayerAccuracyData::kForm = {
    .elements{
        {"Accuracy", Within<kSpread>},
        {"Recoil", Into<&PlayerAccuracyData::mRecoil>},
        {"Reload", Into<&PlayerAccuracyData::mReload>},
        {"Ready", Into<&PlayerAccuracyData::mReady>},
        {"Crouching", Into<&PlayerAccuracyData::mCrouching>},
        {"Standing", Into<&PlayerAccuracyData::mStanding>},
        {"Turning", Into<&PlayerAccuracyData::mTurning>},
    },
    .binary{
        Within<kSpread>,
        Into<&PlayerAccuracyData::mCrouching>,
        Into<&PlayerAccuracyData::mStanding>,
        Into<&PlayerAccuracyData::mTurning>,
        Into<&PlayerAccuracyData::mRecoil>,
        Into<&PlayerAccuracyData::mReload>,
        Into<&PlayerAccuracyData::mReady>,
    },
};

static constexpr Form<AIAccuracyData> kGunAccuracy = {
    .fields{
        {"BaseAccuracy", Into<&AIAccuracyData::mBaseAccuracy>},
        {"Recoil", Into<&AIAccuracyData::mRecoil>},
    },
};
static constexpr Form<AIAccuracyData> kShooterMovement = {
    .fields{
        {"ShooterShuffle", Into<&AIAccuracyData::mShooterShuffle>},
        {"ShooterWalk", Into<&AIAccuracyData::mShooterWalk>},
        {"ShooterRun", Into<&AIAccuracyData::mShooterRun>},
    },
};
static constexpr Form<AIAccuracyData> kMethodOfFire = {
    .fields{
        {"Overhead", Into<&AIAccuracyData::mOverhead>},
        {"Wild", Into<&AIAccuracyData::mWild>},
    },
};
constinit const Form<AIAccuracyData> AIAccuracyData::kForm = {
    .elements{
        {"Accuracy", Within<kGunAccuracy>},
        {"Movement", Within<kShooterMovement>},
        {"MethodOfFire", Within<kMethodOfFire>},
    },
};

static constexpr Form<AITeamAccuracyData> kDifficulty = {
    .fields{
        {"Normal", Into<&AITeamAccuracyData::mNormal>},
        {"Challenge", Into<&AITeamAccuracyData::mChallenge>},
    },
};
static constexpr Form<AITeamAccuracyData> kCombat = {
    .fields{
        {"ForcedMiss", Into<&AITeamAccuracyData::mForcedMiss>},
        {"UnderSuppressiveFire", Into<&AITeamAccuracyData::mUnderSuppressiveFire>},
        {"SurpriseSuppression", Into<&AITeamAccuracyData::mSurpriseSuppression>},
        {"PointBlank", Into<&AITeamAccuracyData::mPointBlank>},
        {"AdjustForcedMissSingleShot", Into<&AITeamAccuracyData::mAdjustForcedMissSingleShot>},
        {"AdjustForcedMissBurst", Into<&AITeamAccuracyData::mAdjustForcedMissBurst>},
        {"AdjustForcedMissFullAuto", Into<&AITeamAccuracyData::mAdjustForcedMissFullAuto>},
    },
};
static constexpr Form<AITeamAccuracyData> kTargetMovement = {
    .fields{
        {"TargetShuffle", Into<&AITeamAccuracyData::mTargetShuffle>},
        {"TargetWalk", Into<&AITeamAccuracyData::mTargetWalk>},
        {"TargetRun", Into<&AITeamAccuracyData::mTargetRun>},
    },
};
constinit const Form<AITeamAccuracyData> AITeamAccuracyData::kForm = {
    .elements{
        {"Difficulty", Within<kDifficulty>},
        {"Combat", Within<kCombat>},
        {"Movement", Within<kTargetMovement>},
    },
    .binary{
        Into<&AITeamAccuracyData::mChallenge>,
        Into<&AITeamAccuracyData::mNormal>,
        Into<&AITeamAccuracyData::mForcedMiss>,
        Into<&AITeamAccuracyData::mSurpriseSuppression>,
        Into<&AITeamAccuracyData::mUnderSuppressiveFire>,
        Into<&AITeamAccuracyData::mPointBlank>,
        Into<&AITeamAccuracyData::mAdjustForcedMissSingleShot>,
        Into<&AITeamAccuracyData::mAdjustForcedMissBurst>,
        Into<&AITeamAccuracyData::mAdjustForcedMissFullAuto>,
        Within<kTargetMovement>,
    },
};

static constexpr Form<AICharacterData> kSkill = {
    .fields{
        {"AISkillLevel", Into<&AICharacterData::mSkillLevel>},
        {"Darkness", Into<&AICharacterData::mDarkness>},
    },
};
static constexpr Form<AICharacterData> kWounds = {
    .fields{
        {"Arm", Into<&AICharacterData::mArmWound>},
        {"Chest", Into<&AICharacterData::mChestWound>},
        {"Head", Into<&AICharacterData::mHeadWound>},
        {"Leg", Into<&AICharacterData::mLegWound>},
    },
};
constinit const Form<AICharacterData> AICharacterData::kForm = {
    .elements{
        {"Accuracy", Within<kSkill>},
        {"Wounds", Within<kWounds>},
    },
};

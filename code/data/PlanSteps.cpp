/*
 * Ties the stored names of step values to the members that hold them, with one table per class.
 * The strings are part of the data format: a member can be renamed, but changing its string breaks
 * existing files. The tables are constinit, so they are ready before any dynamic initialisation
 * and don't depend on the order in which source files are initialised.
 */
#include "code/data/PlanSteps.h"

// Shared by CombatROEStep and MoveROEStep, so a change here alters the data of both.
constinit const Form<StateStep> StateStep::kForm = {
    .fields{
        {"State", Into<&Self::mState, InByte>},
    },
};

// Shared by PaceStep, StanceStep and WeaponSelectStep; a field added here appears in all three.
constinit const Form<ChangeStep> ChangeStep::kForm = {
    .fields{
        {"Change", Into<&Self::mChange, InByte>},
        {"Type", Into<&Self::mType, InByte>},
    },
};

constinit const Form<DefendZoneStep> DefendZoneStep::kForm = {
    .fields{
        {"ZoneId", Into<&Self::mZoneId>},
    },
};

constinit const Form<AlertnessStep> AlertnessStep::kForm = {
    .fields{
        {"Change", Into<&Self::mChange, InByte>},
        {"State", Into<&Self::mState, InByte>},
    },
};

constinit const Form<AmbushStep> AmbushStep::kForm = {
    .fields{
        {"PivotPoint", Into<&Self::mPivotPoint>},
        {"LookPos", Into<&Self::mLookPos>},
    },
};

constinit const Form<AnimationStep> AnimationStep::kForm = {
    .fields{
        {"File", Into<&Self::mFile, FilePath>},
    },
};

constinit const Form<ClearRoomStep> ClearRoomStep::kForm = {
    .fields{
        {"Room", Into<&Self::mRoom>},
        {"Grenade", Into<&Self::mGrenade>},
    },
};

constinit const Form<UseCoverPointStep> UseCoverPointStep::kForm = {
    .fields{
        {"CoverPointId", Into<&Self::mCoverPointId>},
    },
};

constinit const Form<TakeCoverFromStep> TakeCoverFromStep::kForm = {
    .fields{
        {"ThreatLocation", Into<&Self::mThreatLocation>},
    },
};

constinit const Form<DestroyTargetStep> DestroyTargetStep::kForm = {
    .fields{
        {"Target", Into<&Self::mTarget>},
    },
};

// Has a binary list of its own because the stream holds mChange before mFlee, the reverse of the
// fields. A new member has to be added to both lists.
constinit const Form<DisengageStep> DisengageStep::kForm = {
    .fields{
        {"Flee", Into<&Self::mFlee>},
        {"Change", Into<&Self::mChange, InByte>},
    },
    .binary{Into<&Self::mChange, InByte>, Into<&Self::mFlee>},
};

constinit const Form<FollowStep> FollowStep::kForm = {
    .fields{
        {"Target", Into<&Self::mTarget>},
        {"Range", Into<&Self::mRange, Decimals<2>>},
    },
};

constinit const Form<GrenadesStep> GrenadesStep::kForm = {
    .fields{
        {"Available", Into<&Self::mAvailable>},
    },
};

constinit const Form<OrientationStep> OrientationStep::kForm = {
    .fields{
        {"Pos", Into<&Self::mPos>},
        {"Facing", Into<&Self::mFacing, Decimals<2>>},
    },
};

constinit const Form<ToggleAIStep> ToggleAIStep::kForm = {
    .fields{
        {"Enabled", Into<&Self::mEnabled>},
    },
};

// File is a number here, so it goes without the FilePath conversion that AnimationStep uses for
// its File.
constinit const Form<VoiceStep> VoiceStep::kForm = {
    .fields{
        {"File", Into<&Self::mFile>},
        {"Type", Into<&Self::mType>},
    },
};

// Text keeps hundredths of a second, so a time of 0.125 changes when written and read back.
constinit const Form<WaitStep> WaitStep::kForm = {
    .fields{
        {"Time", Into<&Self::mTime, Decimals<2>>},
    },
};

// These names start in lower case, unlike those of the other steps. Keep them as they are, since
// they are what the files contain.
constinit const Form<SniperStep> SniperStep::kForm = {
    .fields{
        {"peekFreqMin", Into<&Self::mPeekFreqMin>},
        {"peekFreqMax", Into<&Self::mPeekFreqMax>},
        {"peekLengthMin", Into<&Self::mPeekLengthMin>},
        {"peekLengthMax", Into<&Self::mPeekLengthMax>},
        {"shotFreqMin", Into<&Self::mShotFreqMin>},
        {"shotFreqMax", Into<&Self::mShotFreqMax>},
        {"delayMin", Into<&Self::mDelayMin>},
        {"delayMax", Into<&Self::mDelayMax>},
        {"coverPoint", Into<&Self::mCoverPoint>},
        {"shotAtAbortCount", Into<&Self::mShotAtAbortCount>},
        {"leanPref", Into<&Self::mLeanPref, InByte>},
    },
};

/*
 * Defines the plan steps that consist of a few plain values. Each concrete class passes its own
 * type to SetupKind, which links it to its SetupType, and names a memory pool. A class with values
 * of its own also puts SetupForm into its bases, directly or through StepKind, and declares a
 * kForm that lists them. Classes that add no values leave both out and rely on the form of their
 * base. A new step also needs a place in kStepTypes in PlanStep.cpp, or it can't be read from a
 * binary plan.
 */
#pragma once

#include "code/data/PlanStep.h"

// Steps with only a few values. Those with points to follow are in PathSteps.h.

template <class T, SetupType kType, class Base = PlanStep>
using StepKind = SetupKind<T, kType, SetupForm<T, Base>>;

// Base for steps that hold one state. It has no SetupType, so it can't be created as a step
// itself; the final classes below supply the type.
class StateStep : public SetupForm<StateStep, PlanStep> {
public:
    static const Form<Self> kForm;

    std::int32_t mState = 0;
};

// Base for steps that hold a change and a type. The meaning of the numbers depends on the derived
// step, so don't compare them across classes.
class ChangeStep : public SetupForm<ChangeStep, PlanStep> {
public:
    static const Form<Self> kForm;

    std::int32_t mChange = 0, mType = 0;
};

// Differs from MoveROEStep in its type and pool alone; both keep their value in mState.
class CombatROEStep final : public SetupKind<CombatROEStep, SetupType::CombatROE, StateStep> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("CombatROEStep");
};

class MoveROEStep final : public SetupKind<MoveROEStep, SetupType::MoveROE, StateStep> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("MoveROEStep");
};

// Uses the form of ChangeStep, as StanceStep and WeaponSelectStep do, so the three store the same
// two values and are told apart by type.
class PaceStep final : public SetupKind<PaceStep, SetupType::Pace, ChangeStep> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("PaceStep");
};

class StanceStep final : public SetupKind<StanceStep, SetupType::Stance, ChangeStep> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("StanceStep");
};

class WeaponSelectStep final : public SetupKind<WeaponSelectStep, SetupType::WeaponSelect, ChangeStep> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("WeaponSelectStep");
};

// Has no values, so its presence and position in the plan are what it tells. It therefore needs no
// form.
class PatrolStep final : public SetupKind<PatrolStep, SetupType::Patrol, PlanStep> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("PatrolStep");
};

class RestartStep final : public SetupKind<RestartStep, SetupType::Restart, PlanStep> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("RestartStep");
};

// PlanStep::Create takes DefendZone as the lowest type that is a step, so moving this type in the
// enum changes which types can be created.
class DefendZoneStep final : public StepKind<DefendZoneStep, SetupType::DefendZone> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("DefendZoneStep");
    static const Form<Self> kForm;

    // Starts at -1 rather than 0, so a new step doesn't point to a zone numbered 0.
    std::int32_t mZoneId = -1;
};

// Pairs a change with a state, which neither StateStep nor ChangeStep does, hence its own form.
class AlertnessStep final : public StepKind<AlertnessStep, SetupType::Alertness> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("AlertnessStep");
    static const Form<Self> kForm;

    std::int32_t mChange = 0, mState = 0;
};

class AmbushStep final : public StepKind<AmbushStep, SetupType::Ambush> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("AmbushStep");
    static const Form<Self> kForm;

    BFVector3 mPivotPoint, mLookPos;
};

class AnimationStep final : public StepKind<AnimationStep, SetupType::Animation> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("AnimationStep");
    static const Form<Self> kForm;

    // A file path, converted by FilePath in the form when read or written.
    BFString mFile;
};

class ClearRoomStep final : public StepKind<ClearRoomStep, SetupType::ClearRoom> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("ClearRoomStep");
    static const Form<Self> kForm;

    BFString mRoom;
    // A number, not a flag, although GrenadesStep uses a bool.
    std::int32_t mGrenade = 0;
};

class UseCoverPointStep final : public StepKind<UseCoverPointStep, SetupType::UseCoverPoint> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("UseCoverPointStep");
    static const Form<Self> kForm;

    std::int32_t mCoverPointId = -1;
};

class TakeCoverFromStep final : public StepKind<TakeCoverFromStep, SetupType::TakeCoverFrom> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("TakeCoverFromStep");
    static const Form<Self> kForm;

    BFVector3 mThreatLocation;
};

class DestroyTargetStep final : public StepKind<DestroyTargetStep, SetupType::DestroyTarget> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("DestroyTargetStep");
    static const Form<Self> kForm;

    // A string, unlike the numeric ids in the zone and cover point steps.
    BFString mTarget;
};

// The one step here whose binary order differs from its field order; see its form before adding a
// member.
class DisengageStep final : public StepKind<DisengageStep, SetupType::Disengage> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("DisengageStep");
    static const Form<Self> kForm;

    std::int32_t mChange = 0;
    bool mFlee = false; // gives up for good; if false, surrenders and may be led away
};

class FollowStep final : public StepKind<FollowStep, SetupType::Follow> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("FollowStep");
    static const Form<Self> kForm;

    BFString mTarget;
    // Text keeps two decimals of this.
    float mRange = 0;
};

class GrenadesStep final : public StepKind<GrenadesStep, SetupType::Grenades> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("GrenadesStep");
    static const Form<Self> kForm;

    bool mAvailable = false;
};

class OrientationStep final : public StepKind<OrientationStep, SetupType::Orientation> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("OrientationStep");
    static const Form<Self> kForm;

    BFVector3 mPos;
    float mFacing = 0;
};

class ToggleAIStep final : public StepKind<ToggleAIStep, SetupType::ToggleAI> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("ToggleAIStep");
    static const Form<Self> kForm;

    // Code that creates a step must set this to get the enabled state, as a new step starts with
    // false.
    bool mEnabled = false;
};

class VoiceStep final : public StepKind<VoiceStep, SetupType::Voice> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("VoiceStep");
    static const Form<Self> kForm;

    // A number, with -1 until one is set; AnimationStep::mFile is a path instead.
    std::int32_t mFile = -1;
    BFString mType;
};

class WaitStep final : public StepKind<WaitStep, SetupType::Wait> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("WaitStep");
    static const Form<Self> kForm;

    float mTime = 0; // in seconds
};

// Holds its timings as pairs of a minimum and a maximum. The class doesn't put a pair in order, so
// whoever fills it must keep the minimum at or below the maximum.
class SniperStep final : public StepKind<SniperStep, SetupType::Sniper> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SniperStep");
    static const Form<Self> kForm;

    // Both ends of each pair start at 1, which makes the default a fixed value rather than a
    // range.
    float mPeekFreqMin = 1, mPeekFreqMax = 1, mPeekLengthMin = 1, mPeekLengthMax = 1;
    float mShotFreqMin = 1, mShotFreqMax = 1, mDelayMin = 1, mDelayMax = 1;
    // -1 until a cover point is set, as in UseCoverPointStep.
    std::int32_t mCoverPoint = -1;
    std::int32_t mShotAtAbortCount = 1;
    std::int32_t mLeanPref = 0;
};

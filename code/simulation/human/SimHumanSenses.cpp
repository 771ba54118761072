// How well a person sees and hears, and how noticeable they are.
#include "code/ai/agent/HumanAI.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/senses/MentalImage.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>
#include <cmath>

namespace {

using G = OzeGameConstants;

// Relative to a person who runs upright.
constexpr float kCrouchedSight = 0.7f, kRestingSight = 0.5f, kSlowSight = 0.6f, kWalkSight = 0.8f;

float GetMovementSight(const HumanControls& controls)
{
    return !controls.IsMoving()                                             ? kRestingSight
           : (controls.mKeys & kSpeedRun) && (controls.mKeys & kKeyForward) ? 1
           : controls.mKeys & kSpeedSlow                                    ? kSlowSight
                                                                            : kWalkSight;
}

float Approach(float value, float target, float step)
{
    return std::clamp(target, value - step, value + step);
}

} // namespace

bool SimHuman::IsOfPlayersTeam() const
{
    const HumanAI* const agent = GetAgent();
    return !IsNotPlayerControlled() || (agent && !agent->IsInAITeam());
}

float SimHuman::GetAlertnessFactor() const
{
    const std::uint32_t alertness = mState.mControls.mAlertness;
    return G::kAlertness[alertness < Alertness::kCombat     ? alertness
                         : alertness == Alertness::kGivenUp ? 3
                                                            : 4];
}

void SimHuman::UpdateSenses(float dt)
{
    const HumanControls& controls = mState.mControls;
    const float zoom = std::tan(G::kFieldOfView / 2) / std::tan(mState.mLife.mFieldOfView / 2);
    mSenses.mSightRange = zoom * GetAlertnessFactor();
    if (const float speed = mState.mLife.mVelocity.Length(); speed > G::kSightSpeed) {
        const float lost = speed / G::kBlindSpeed;
        mSenses.mSightRange *= std::max(1 - lost * lost, G::kLeastSight);
    }
    mSenses.mDetectionRadius =
        (controls.mStance == kStanding ? 1 : kCrouchedSight) * GetMovementSight(controls);
    UpdateMotionLevel(dt);
    UpdateLightLevel(false);
    RecoverHearing();
}

void SimHuman::UpdateMotionLevel(float dt)
{
    constexpr float kBusyHands = 0.1f;
    const BFVector3 aim = mState.mLife.mAim;
    const float turn = dt > 0 ? BFVector3::Distance(aim, mSenses.mLastAim) / dt : 0;
    mSenses.mLastAim = aim;
    float level = 0;
    if (!IsDead()) {
        const bool isBusy = IsDoing({HumanMotionSlot::kFire, HumanMotionSlot::kUseItem});
        level = G::kRestingMotion + mState.mLife.mVelocity.Length() / G::kMaxSpeed +
                turn / G::kMotionTurnRate + (isBusy ? kBusyHands : 0);
    } else if (mMixer && mMixer->IsRagdollActive()) { // the body is still falling
        const BFVector3 fall = mMixer->GetRagdoll().GetBodyVelocity(std::uint32_t(HumanBone::Pelvis));
        level = G::kRestingMotion + fall.Length() / G::kMaxSpeed;
    }
    level = std::min(level, 1.0f);
    float& shown = mSenses.mMotionLevel;
    shown = shown < 0 ? level : Approach(shown, level, dt);
}

void SimHuman::RaiseHearingThreshold(float level)
{
    mSenses.mHearingThreshold = std::max(mSenses.mHearingThreshold, level - G::kHearingOffset);
}

void SimHuman::RecoverHearing()
{
    float& threshold = mSenses.mHearingThreshold;
    const float recovery = BFClockMgr::Get()->GetFrameTime() * G::kHearingRecovery;
    threshold = std::max(threshold - recovery, std::min(threshold, G::kHearingThreshold));
}

BFVector3 SimHuman::GetSightPoint(int index) const
{
    static constexpr HumanBone kBones[MentalImage::kBodyPoints] = {
        HumanBone::Head,         HumanBone::LeftCalf,      HumanBone::RightCalf,
        HumanBone::LeftUpperarm, HumanBone::RightUpperarm, HumanBone::Chest};
    return GetBonePoint(kBones[index % MentalImage::kBodyPoints]);
}

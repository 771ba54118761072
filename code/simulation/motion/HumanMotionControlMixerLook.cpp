// People turn to what they look at.
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

void HumanMotionControlMixer::TurnToView()
{
    constexpr float kMostPitch = 40 * std::numbers::pi_v<float> / 180; // of the chest
    const HumanControls& controls = mHuman.mState.mControls;
    const float yaw = GetTurn(controls.mBodyYaw, controls.mAimYaw);
    const float pitch = -controls.mAimPitch; // down
    const float bend = std::clamp(pitch, controls.mStance == kCrouched ? 0 : -kMostPitch, kMostPitch);
    const BFVector3 side = {-std::sin(yaw), std::cos(yaw), 0};
    const auto about = [](const BFVector3& axis, float angle) {
        return BFQuaternion().SetFromAxisAngle(axis, angle);
    };
    const auto turn = [this](HumanBone bone, const BFQuaternion& by) {
        if (const auto number = std::size_t(bone); number < mManager.GetSkeleton()->GetBones().size()) {
            mManager.SetBoneOverride(number, by);
        }
    };
    const BFQuaternion half = about(side, bend / 2) * about({0, 0, 1}, yaw / 2);
    turn(HumanBone::Stomach, half);
    turn(HumanBone::Chest, half);
    for (const HumanBone bone : {HumanBone::Head, HumanBone::LeftUpperarm, HumanBone::RightUpperarm}) {
        turn(bone, about(side, pitch - bend));
    }
}

// His body gives way at the wound and comes back. Players are not to be thrown off their aim.
void HumanMotionControlMixer::Jerk(const ImpulseInfo& push)
{
    constexpr float kStrength = 0.6f, kMost = 0.4f;         // radians
    constexpr float kWhileWalking = 0.2f, kStanding = 0.6f; // seconds
    const std::size_t bone = push.mPart & kBoneMask;
    const BonePlace* const place = GetBonePlace(bone);
    if (mFacts.mIsPlayer || bone < HumanRagdollModifier::kStomach || !place) {
        return;
    }
    const BFQuaternion back = mHuman.GetOrientation().Conjugate();
    const BFVector3 arm = back.Rotate(push.mPoint - mHuman.GetPosition()) - place->translation;
    const BFVector3 axis = arm.Cross(back.Rotate(push.mDirection));
    if (axis.LengthSquared() > 0) {
        const bool isWalking =
            IsControllerActive(HumanMotionSlot::kWalk) || IsControllerActive(HumanMotionSlot::kStrafe);
        mJerk = {bone, axis.GetNormalized(), std::min(kStrength * push.mForce, kMost), 0,
                 isWalking ? kWhileWalking : kStanding};
    }
}

void HumanMotionControlMixer::AddJerk(float seconds)
{
    constexpr float kScale = 6.75f; // so that the curve reaches 1
    if (mJerk.time >= mJerk.length) {
        return;
    }
    mJerk.time = std::min(mJerk.time + seconds, mJerk.length);
    const float part = mJerk.time / mJerk.length, rest = 1 - part;
    mManager.SetBoneOverride(
        mJerk.bone, BFQuaternion().SetFromAxisAngle(mJerk.axis, mJerk.angle * kScale * part * rest * rest));
}

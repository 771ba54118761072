// Turns people's bodies towards what they look at.
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/MotionStateHandler.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace {

constexpr auto kTurnSlot = std::size_t(HumanMotionSlot::kTurn);

} // namespace

// The body faces the direction of walking at once, even out of a turn. The legs follow within a few frames.
void HumanMotionControlMixer::TurnLegs(float seconds)
{
    constexpr float kRate = 8, kMost = std::numbers::pi_v<float> / 2; // radians per second; radians
    const float heading = mHuman.mState.mControls.mBodyYaw;
    const float turn = GetTurn(std::exchange(mHeading, heading), heading);
    const bool walks = mFacts.IsMoving() && !Blocks(MotionStateHandler::kStopsTurning);
    const float legs = mLegsYaw - (walks ? turn : 0); // when standing, the whole body turns
    mLegsYaw = std::copysign(std::clamp(std::abs(legs) - kRate * seconds, 0.0f, kMost), legs);
}

// Changes of stance and alertness use the same slot, but let people turn.
bool HumanMotionControlMixer::IsTurningRound() const
{
    const MotionStateHandler* const handler = IsControllerActive(kTurnSlot) ? GetHandler(kTurnSlot) : nullptr;
    return handler && (handler->more.blocks & MotionStateHandler::kStopsTurning) != 0;
}

void HumanMotionControlMixer::AdjustFacing(float angle)
{
    const float heading = mHuman.mState.mControls.mBodyYaw;
    const BFVector3 facing = DirectionFromAngles(WrapAngle(heading + angle));
    mHuman.SendOrientation(facing);
    mHuman.SendViewRestore(facing);
    mHuman.KeepReplicaTurned(heading);
    mHeldItem.EndMove(); // the weapon's last place is relative to the old heading
}

// Otherwise, people hit during a quick turn would leap back to where it began.
void HumanMotionControlMixer::BreakOffTurn()
{
    const BonePlace* const hips = GetBonePlace(std::size_t(HumanBone::Pelvis));
    if (hips && IsTurningRound()) {
        StopMotion(kTurnSlot, false, true);
        SetControllerActive(kTurnSlot, false);
        AdjustFacing(YawOf(hips->rotation.Rotate(OzeGameConstants::kForward)));
    }
}

// A quick turn ends with the view straight ahead, so the chest turns back there on the way.
float HumanMotionControlMixer::GetChestYaw()
{
    const HumanControls& controls = mHuman.mState.mControls;
    const float yaw = GetTurn(controls.mBodyYaw, controls.mAimYaw);
    const MotionState* const turn = IsTurningRound() ? GetPlayingState(kTurnSlot) : nullptr;
    return turn ? yaw * (1 - turn->frame / mManager.GetMotionLastFrame(GetMotionId(kTurnSlot))) : yaw;
}

void HumanMotionControlMixer::TurnToView(float seconds)
{
    constexpr float kMostPitch = 40 * std::numbers::pi_v<float> / 180; // how far the chest bends
    constexpr float kStanceTime = 0.4f;                                // to crouch or stand up
    const HumanControls& controls = mHuman.mState.mControls;
    const float yaw = GetChestYaw();
    const float pitch = controls.mAimPitch; // positive: down
    const float step = seconds / kStanceTime;
    mStoop = std::clamp(mStoop + (controls.mStance == kCrouched ? -step : step), 0.0f, 1.0f);
    const float bend = std::clamp(pitch, -kMostPitch, mStoop * kMostPitch);
    const BFVector3 side = {-std::sin(yaw), std::cos(yaw), 0};
    const auto about = [](const BFVector3& axis, float angle) {
        return BFQuaternion().SetFromAxisAngle(axis, angle);
    };
    const auto turn = [this](HumanBone bone, const BFQuaternion& by) {
        if (const auto number = std::size_t(bone); number < mManager.GetSkeleton()->GetBones().size()) {
            mManager.SetBoneOverride(number, by);
        }
    };
    if (controls.IsClimbing()) { // the hands hold on
        turn(HumanBone::Head, about(side, std::clamp(pitch, -kMostPitch, kMostPitch)));
        return;
    }
    const BFQuaternion half = about(side, bend / 2) * about({0, 0, 1}, (yaw - mLegsYaw) / 2);
    turn(HumanBone::Pelvis, about({0, 0, 1}, mLegsYaw));
    turn(HumanBone::Stomach, half);
    turn(HumanBone::Chest, half);
    for (const HumanBone bone : {HumanBone::Head, HumanBone::LeftUpperarm, HumanBone::RightUpperarm}) {
        turn(bone, about(side, pitch - bend));
    }
}

// The body gives way at the wound, the other arm flies up, and both come back. Players are exempt, so that
// hits don't disturb their aim.
void HumanMotionControlMixer::PushLiving(const ImpulseInfo& push)
{
    constexpr float kStrength = 40, kOfArms = 0.275f;
    constexpr float kWhileWalking = 0.2f, kStanding = 0.6f; // seconds
    const std::uint32_t bone = push.mPart & kBoneMask;
    if (mFacts.mIsPlayer || bone < HumanRagdollModifier::kStomach) {
        return;
    }
    const bool isWalking =
        IsControllerActive(HumanMotionSlot::kWalk) || IsControllerActive(HumanMotionSlot::kStrafe);
    const float seconds = isWalking ? kWhileWalking : kStanding, strength = kStrength * push.mForce;
    const auto throwBack = [&](std::uint32_t limb, const BFVector3& point, float size) {
        mRagdoll.ThrowBack(*mManager.GetSkeleton(), limb, point, size * push.mDirection, seconds);
    };
    throwBack(bone, push.mPoint, strength);

    const BFVector3 offset = push.mPoint - mHuman.GetPosition();
    const BFVector3 level = BFVector3(offset.x, offset.y, 0).GetNormalized();
    const BFVector3 way = BFVector3(push.mDirection.x, push.mDirection.y, 0).GetNormalized();
    const BFVector3 left = mHuman.GetBonePoint(HumanBone::LeftUpperarm),
                    right = mHuman.GetBonePoint(HumanBone::RightUpperarm);
    const bool isLeftHit =
        BFVector3::DistanceSquared(push.mPoint, left) < BFVector3::DistanceSquared(push.mPoint, right);
    throwBack(std::uint32_t(isLeftHit ? HumanBone::RightUpperarm : HumanBone::LeftUpperarm),
              isLeftHit ? right : left, strength * kOfArms * (1 - way.Dot(level)));
}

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
    const float yaw = std::remainder(controls.mAimYaw - controls.mBodyYaw, 2 * std::numbers::pi_v<float>);
    const float pitch = -controls.mAimPitch; // down
    const float bend = std::clamp(pitch, controls.mStance == kCrouched ? 0 : -kMostPitch, kMostPitch);
    const BFVector3 side = {-std::sin(yaw), std::cos(yaw), 0};
    const auto about = [](const BFVector3& axis, float angle) {
        return BFQuaternion().SetFromAxisAngle(axis, angle);
    };
    const auto turn = [this](const char* bone, const BFQuaternion& by) {
        const SkeletonInstance& skeleton = *mManager.GetSkeleton();
        if (const BoneTreeNode* const node = skeleton.FindBone(bone)) {
            mManager.SetBoneOverride(std::size_t(node - skeleton.GetBones().data()), by);
        }
    };
    const BFQuaternion half = about(side, bend / 2) * about({0, 0, 1}, yaw / 2);
    turn("stomach", half);
    turn("chest", half);
    for (const char* const bone : {"head", "l_upperarm", "r_upperarm"}) {
        turn(bone, about(side, pitch - bend));
    }
}

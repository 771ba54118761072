#include "code/simulation/motion/HandEffectors.h"

#include "common/code/animation/Skeleton.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kNear = 0.001f;

// The angle between the first two sides of a triangle.
float GetCorner(float first, float second, float opposite)
{
    const float cosine = (first * first + second * second - opposite * opposite) / (2 * first * second);
    return std::acos(std::clamp(cosine, -1.0f, 1.0f));
}

BFQuaternion TurnAbout(const BFVector3& axis, float angle)
{
    return axis.IsZero() ? BFQuaternion() : BFQuaternion().SetFromAxisAngle(axis.GetNormalized(), angle);
}

void TurnBone(SkeletonInstance& skeleton, std::size_t number, const BFQuaternion& turn)
{
    BoneTreeNode& bone = skeleton.GetBones()[number];
    const BFQuaternion parent =
        bone.parent == BoneTreeNode::kNone ? BFQuaternion() : skeleton.GetBones()[bone.parent].world.rotation;
    bone.local.rotation = parent.Conjugate() * turn * bone.world.rotation;
    skeleton.UpdateWorldTree(number);
}

} // namespace

void ReachWithLimb(SkeletonInstance& skeleton, std::size_t joint, const BFVector3& end,
                   const BFVector3& target, float weight)
{
    const BFVector3 root = skeleton.GetBones()[joint].world.translation;
    const BFVector3 middle = skeleton.GetBones()[joint + 1].world.translation;
    const float upper = BFVector3::Distance(root, middle), lower = BFVector3::Distance(middle, end);
    if (weight <= 0 || BFVector3::Distance(end, target) < kNear || upper < kNear || lower < kNear) {
        return;
    }
    const float bend = GetCorner(upper, lower, BFVector3::Distance(root, target)) -
                       GetCorner(upper, lower, BFVector3::Distance(root, end));
    const BFQuaternion bending = TurnAbout((root - middle).Cross(end - middle), weight * bend);
    const BFVector3 bent = middle + bending.Rotate(end - middle);
    const BFVector3 from = (bent - root).GetNormalized(), to = (target - root).GetNormalized();
    const float angle = std::acos(std::clamp(from.Dot(to), -1.0f, 1.0f));
    TurnBone(skeleton, joint + 1, bending);
    TurnBone(skeleton, joint, TurnAbout(from.Cross(to), weight * angle));
}

void HandEffectors::Advance(float seconds)
{
    constexpr float kTime = 0.2f;
    for (std::size_t hand = 0; hand < mWeights.size(); ++hand) {
        const float step = seconds / kTime;
        mWeights[hand] = std::clamp(mWeights[hand] + (mAreOn[hand] ? step : -step), 0.0f, 1.0f);
    }
}

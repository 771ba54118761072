/*
 * Turns bone places relative to their parents into world places and skinning matrices. Parents
 * must stand before their children in the list, so that one forward pass is enough, and a subtree
 * is the run from its bone up to `end`. Whoever changes local places through GetBones must call an
 * update afterwards, which also marks the matrices stale.
 */
#include "common/code/animation/Skeleton.h"

#include <algorithm>

void Skeleton::SetupBindPose(float scale)
{
    inverseBind.clear();
    for (BoneTreeNode& bone : bones) {
        // Starts from `bind`, which stays unscaled, so calling this again with another scale
        // doesn't accumulate.
        bone.local = {scale * bone.bind.translation, bone.bind.rotation};
        bone.world =
            bone.parent == BoneTreeNode::kNone ? bone.local : bones[bone.parent].world.Then(bone.local);
        // Not a complete inverse place: the translation is still unrotated, and GetSkinMatrix
        // rotates it.
        inverseBind.push_back({-bone.world.translation, bone.world.rotation.Conjugate()});
    }
}

SkeletonInstance::SkeletonInstance(std::shared_ptr<const Skeleton> skeleton)
    : mSkeleton(std::move(skeleton)), mBones(mSkeleton->bones), mSkinMatrices(mBones.size())
{
}

const BoneTreeNode* SkeletonInstance::FindBone(std::string_view bone) const
{
    const auto found = std::ranges::find_if(mBones, [bone](const auto& one) { return one.name == bone; });
    return found == mBones.end() ? nullptr : &*found;
}

void SkeletonInstance::UpdateWorld(std::size_t number)
{
    BoneTreeNode& bone = mBones[number];
    bone.world = bone.parent == BoneTreeNode::kNone ? bone.local : mBones[bone.parent].world.Then(bone.local);
    mAreMatricesStale = true;
}

void SkeletonInstance::UpdateWorldTree(std::size_t first)
{
    for (std::size_t i = first; i < mBones[first].end; ++i) {
        UpdateWorld(i);
    }
}

void SkeletonInstance::TurnBones(std::span<const std::optional<BFQuaternion>> turns)
{
    for (std::size_t i = 0; i < mBones.size(); ++i) {
        // Comes first so that the bone follows turns its parent got earlier in this pass, even if
        // it has none itself.
        UpdateWorld(i);
        BoneTreeNode& bone = mBones[i];
        if (!turns[i] || bone.isPosePending) {
            continue;
        }
        bone.world.rotation = *turns[i] * bone.world.rotation;
        // Solved from the parent's rotation, so that a later UpdateWorld arrives at the same world
        // rotation.
        bone.local.rotation = bone.parent == BoneTreeNode::kNone
                                  ? bone.world.rotation
                                  : mBones[bone.parent].world.rotation.Conjugate() * bone.world.rotation;
    }
}

BFMatrix43 SkeletonInstance::GetSkinMatrix(std::size_t bone) const
{
    const BonePlace &world = mBones[bone].world, &inverse = mSkeleton->inverseBind[bone];
    const BFQuaternion rotation = world.rotation * inverse.rotation;
    // Maps p to rotation * (p - bind position) + current position. A bone that moved from (1, 0,
    // 0) to (1, 2, 0) without turning shifts its points by (0, 2, 0).
    return {rotation.ToMatrix3(), world.translation + rotation.Rotate(inverse.translation)};
}

std::span<const BFMatrix43> SkeletonInstance::GetSkinMatrices()
{
    if (mAreMatricesStale) {
        for (std::size_t i = 0; i < mBones.size(); ++i) {
            mSkinMatrices[i] = GetSkinMatrix(i);
        }
        mAreMatricesStale = false;
    }
    return mSkinMatrices;
}

BFSphere SkeletonInstance::GetBounds() const
{
    // Centred on the first bone, so there must be at least one.
    BFSphere sphere = {mBones.front().world.translation, 0};
    for (const BoneTreeNode& bone : mBones) {
        sphere.radius = std::max(sphere.radius, BFVector3::Distance(sphere.center, bone.world.translation));
    }
    sphere.radius += kRim;
    return sphere;
}

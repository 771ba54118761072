#pragma once

#include "common/code/animation/BoneTreeNode.h"
#include "common/code/core/BFMatrix43.h"
#include "common/code/core/BFSphere.h"

#include <memory>
#include <optional>
#include <span>
#include <vector>

// The bones of a kind of person, as loaded from a file.
struct Skeleton {
    static constexpr std::size_t kMostBones = 64;

    // Computes the bind pose, enlarged by the scale. Until then only BoneTreeNode::bind is valid.
    void SetupBindPose(float scale);

    BFString name; // the path of its file
    std::vector<BoneTreeNode> bones;
    std::vector<BonePlace> inverseBind; // conjugate rotations, negated translations
};

// The bones of one person, which their models follow.
class SkeletonInstance {
public:
    explicit SkeletonInstance(std::shared_ptr<const Skeleton> skeleton);

    std::span<BoneTreeNode> GetBones() { return mBones; }
    std::span<const BoneTreeNode> GetBones() const { return mBones; }
    const BoneTreeNode* FindBone(std::string_view bone) const; // null when there is none

    void UpdateWorld(std::size_t bone);          // this bone alone; its parent must be up to date
    void UpdateWorldTree(std::size_t first = 0); // this bone and all below it
    // Updates all bones and turns some of them further, together with all bones below. Turns are in model
    // space and are kept in the local rotations.
    void TurnBones(std::span<const std::optional<BFQuaternion>> turns);

    // Takes a point from the bind pose to the bone's current pose.
    BFMatrix43 GetSkinMatrix(std::size_t bone) const;
    std::span<const BFMatrix43> GetSkinMatrices(); // computed once per pose
    BFSphere GetBounds() const;                    // encloses the bones, with a margin of kRim
    static constexpr float kRim = 0.3f;            // margin for flesh, helmets and gun barrels

private:
    std::shared_ptr<const Skeleton> mSkeleton;
    std::vector<BoneTreeNode> mBones;
    std::vector<BFMatrix43> mSkinMatrices;
    bool mAreMatricesStale = true;
};

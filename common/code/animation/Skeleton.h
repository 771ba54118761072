#pragma once

#include "common/code/animation/BoneTreeNode.h"
#include "common/code/core/BFMatrix43.h"
#include "common/code/core/BFSphere.h"

#include <memory>
#include <optional>
#include <span>
#include <vector>

// The bones of a kind of people, as a file holds them.
struct Skeleton {
    static constexpr std::size_t kMostBones = 64;

    // Lays the bones out at rest, enlarged by so much. Before that only their places against their parents
    // count.
    void SetupBindPose(float scale);

    BFString name; // the path of its file
    std::vector<BoneTreeNode> bones;
    std::vector<BonePlace> inverseBind; // turned back; of the places only the sign changes
};

// The bones of one person. His models follow them.
class SkeletonInstance {
public:
    explicit SkeletonInstance(std::shared_ptr<const Skeleton> skeleton);

    std::span<BoneTreeNode> GetBones() { return mBones; }
    std::span<const BoneTreeNode> GetBones() const { return mBones; }
    const BoneTreeNode* FindBone(std::string_view bone) const; // null when there is none

    void UpdateWorld(std::size_t bone);          // of this one alone, after its parent's
    void UpdateWorldTree(std::size_t first = 0); // and of what hangs on it
    // The same for all bones, some of which turn further, with all that hangs on them. Such a turn is one of
    // the whole person, and stays.
    void TurnBones(std::span<const std::optional<BFQuaternion>> turns);

    // What takes a point of a model at rest to where its bone is now.
    BFMatrix43 GetSkinMatrix(std::size_t bone) const;
    std::span<const BFMatrix43> GetSkinMatrices(); // made once a pose
    BFSphere GetBounds() const;                    // of the bones, with the rim
    static constexpr float kRim = 0.3f;            // round them: flesh, helmets and barrels

private:
    std::shared_ptr<const Skeleton> mSkeleton;
    std::vector<BoneTreeNode> mBones;
    std::vector<BFMatrix43> mSkinMatrices;
    bool mAreMatricesStale = true;
};

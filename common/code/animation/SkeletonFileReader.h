#pragma once

#include "common/code/animation/Skeleton.h"

#include <iosfwd>

// Reads .skl files: the bones of a skeleton, each with its children behind it.
class SkeletonFileReader {
public:
    explicit SkeletonFileReader(Skeleton& skeleton) : mSkeleton(skeleton) {}

    bool ReadFile(const BFString& path); // false when it can't be a skeleton
    bool ReadBone(std::istream& in, std::uint8_t parent = BoneTreeNode::kNone);

private:
    Skeleton& mSkeleton;
};

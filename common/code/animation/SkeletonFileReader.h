#pragma once

#include "common/code/animation/Skeleton.h"

#include <iosfwd>

// Reads .skl files: the bones of a skeleton, each followed by its children.
class SkeletonFileReader {
public:
    explicit SkeletonFileReader(Skeleton& skeleton) : mSkeleton(skeleton) {}

    bool ReadFile(const BFString& path); // false if the file is invalid
    bool ReadBone(std::istream& in, std::uint8_t parent = BoneTreeNode::kNone);

private:
    Skeleton& mSkeleton;
};

#pragma once

#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFString.h"

struct BonePlace {
    BFVector3 translation;
    BFQuaternion rotation;

    BonePlace Then(const BonePlace& child) const // child is relative to this place
    {
        return {translation + rotation.Rotate(child.translation), rotation * child.rotation};
    }
};

// One bone of a skeleton. Parents are listed before their children, so a bone and its descendants form a
// range of the list.
struct BoneTreeNode {
    static constexpr std::uint8_t kNone = 0xFF;

    BFString name;
    std::uint8_t parent = kNone;
    std::uint8_t end = 0;      // one past the index of its last descendant
    BonePlace bind;            // relative to the parent, in the bind pose
    BonePlace local;           // relative to the parent, in the current pose
    BonePlace world;           // in model space
    bool isPosePending = true; // no motion has posed the bone yet in this frame
};

#pragma once

#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFString.h"

struct BonePlace {
    BFVector3 translation;
    BFQuaternion rotation;

    BonePlace Then(const BonePlace& child) const // which stands against this place
    {
        return {translation + rotation.Rotate(child.translation), rotation * child.rotation};
    }
};

// One bone of somebody. All bones of a skeleton stand in one list in the order of their numbers, parents
// before their children, so what hangs on a bone is a range of that list.
struct BoneTreeNode {
    static constexpr std::uint8_t kNone = 0xFF;

    BFString name;
    std::uint8_t parent = kNone;
    std::uint8_t end = 0;      // the number behind the last bone that hangs on it
    BonePlace bind;            // against the parent, at rest
    BonePlace local;           // the same now
    BonePlace world;           // against the one whose bone it is
    bool isPosePending = true; // nothing has moved it in this frame
};

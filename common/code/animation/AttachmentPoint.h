#pragma once

#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFString.h"

#include <array>

// A point on a character to which equipment is attached. It follows up to three bones.
struct AttachmentPoint {
    BFString name;
    BFVector3 offset; // in the bind pose
    BFQuaternion rotation;
    std::uint8_t boneCount = 0;
    std::array<std::uint8_t, 3> bones{};
    std::array<float, 3> weights{};
};

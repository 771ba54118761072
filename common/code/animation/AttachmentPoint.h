#pragma once

#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFString.h"

#include <array>

// A place on somebody where things hang. Up to three bones carry it.
struct AttachmentPoint {
    BFString name;
    BFVector3 offset; // at rest
    BFQuaternion rotation;
    std::uint8_t boneCount = 0;
    std::array<std::uint8_t, 3> bones{};
    std::array<float, 3> weights{};
};

#pragma once

#include "common/code/core/BFVector3.h"

#include <array>

// What skin, hair and all that is worn on heads have in common. Places are against the bone of the head.

float GetGrain(const BFVector3& at); // hills of noise, from about -1 to 1
// How far out a point lies in a ball with these half axes: 0 in its middle, 1 on its surface.
float GetReach(const BFVector3& fromMiddle, const BFVector3& size);
// How high a line round the head is, which these say of forehead, temples, ears and neck.
float GetBorder(const std::array<float, 4>& heights, float x, float y);

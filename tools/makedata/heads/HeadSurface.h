#pragma once

#include "common/code/core/BFVector3.h"

#include <array>

// Shared by skin, hair and headgear. Places are relative to the head bone.

float GetGrain(const BFVector3& at); // noise from about -1 to 1
// How far out a point lies in an ellipsoid with these half axes: 0 at its centre, 1 on its surface.
float GetReach(const BFVector3& fromMiddle, const BFVector3& size);
// Height of a line round the head, given its heights at forehead, temples, ears and neck.
float GetBorder(const std::array<float, 4>& heights, float x, float y);

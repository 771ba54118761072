#pragma once

#include "common/code/core/BFVector3.h"

#include <array>

class BFSimRoom;

// Where the players of this machine listen. Both positions are the same without a split screen.
std::array<BFVector3, 2> GetListeners();

// Whether a point is on the border of the room, as in a window. Both sides hear such sounds directly.
bool IsOnBorder(const BFSimRoom& room, const BFVector3& listener, const BFVector3& point);

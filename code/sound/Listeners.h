#pragma once

#include "common/code/core/BFVector3.h"

#include <array>

class BFSimRoom;

// Where the players of this machine listen. Who plays alone counts twice.
std::array<BFVector3, 2> GetListeners();

// Whether it sounds on the border of his room, as in a wall or a window: both sides hear that at once.
bool IsOnBorder(const BFSimRoom& room, const BFVector3& listener, const BFVector3& point);

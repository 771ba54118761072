#pragma once

#include "common/code/core/BFVector3.h"

#include <array>

// Where the players of this machine listen. Who plays alone counts twice.
std::array<BFVector3, 2> GetListeners();

#pragma once

#include "common/code/core/BFVector3.h"

class SimHuman;
struct BFSimLadder;

BFVector3 GetLadderCentre(const BFSimLadder& ladder);
// Where people get on or off: in front of the foot, or behind the top.
BFVector3 GetLadderEnd(const BFSimLadder& ladder, bool isUpper);

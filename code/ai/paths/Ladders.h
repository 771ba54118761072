#pragma once

#include "common/code/core/BFVector3.h"

class SimHuman;
struct BFSimLadder;

BFVector3 GetLadderCentre(const BFSimLadder& ladder);
// Where one steps onto it or off it: before its foot, or beyond its head.
BFVector3 GetLadderEnd(const BFSimLadder& ladder, bool isUpper);

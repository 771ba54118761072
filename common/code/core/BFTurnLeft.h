#pragma once

#include "common/code/core/BFVector3.h"

inline BFVector3 TurnLeft(const BFVector3& v, float angle) // about the up axis
{
    const BFSinCos turn = SinCos(angle);
    return {v.x * turn.cos - v.y * turn.sin, v.x * turn.sin + v.y * turn.cos, v.z};
}

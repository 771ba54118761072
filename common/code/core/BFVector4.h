/*
 * Holds four floats that can be added, scaled and printed.
 */
#pragma once

#include "common/code/core/BFVector3.h"

struct BFVector4 {
    float x = 0, y = 0, z = 0, w = 0;

    friend BFVector4 operator+(const BFVector4& a, const BFVector4& b)
    {
        return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w};
    }
    friend BFVector4 operator*(float s, const BFVector4& v) { return {s * v.x, s * v.y, s * v.z, s * v.w}; }

    /* Drops w without dividing by it. */
    BFVector3 XYZ() const { return {x, y, z}; }
};

std::ostream& operator<<(std::ostream& out, const BFVector4& v);

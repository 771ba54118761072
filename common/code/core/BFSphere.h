#pragma once

#include "common/code/core/BFVector3.h"

#include <cstddef>

struct BFSphere {
    BFVector3 center;
    float radius = 0;

    // A sphere around all points, up to a fifth larger than the smallest possible one; zero without points.
    // The stride is the distance between points in bytes, as in a vertex buffer.
    void SetFromPoints(const BFVector3* points, std::size_t count, std::size_t stride = sizeof(BFVector3));

    static BFSphere Merge(const BFSphere& a, const BFSphere& b); // the smallest sphere around both

    bool Intersects(const BFSphere& other) const { return Contains(other.center, other.radius); }
    bool Contains(const BFVector3& p, float margin = 0) const
    {
        return (radius + margin) * (radius + margin) >= BFVector3::DistanceSquared(center, p);
    }
};

#pragma once

#include "platform/physics/PhysMesh.h"

// Triangles of rooms and things, without those that have no area.
class BFMeshShape : public PhysMesh {
protected:
    bool KeepTriangle(const std::array<BFVector3, 3>& corners) const override
    {
        constexpr float kTolerance = 1e-7f;
        return (corners[1] - corners[0]).Cross(corners[2] - corners[0]).LengthSquared() >= kTolerance;
    }
};

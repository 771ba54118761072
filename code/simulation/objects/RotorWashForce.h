#pragma once

#include "code/simulation/objects/ForceSource.h"

// The downwash of a helicopter: blows outwards in gusts, and weakens with depth and distance.
class RotorWashForce : public ForceSource {
public:
    bool GetForce(const BFVector3& point, Force& force) const override;

    BFVector3 mPosition;
};

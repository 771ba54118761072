#pragma once

#include "code/simulation/objects/ForceSource.h"

// The wind below a helicopter: away from its middle, in gusts, weaker farther down and out.
class RotorWashForce : public ForceSource {
public:
    bool GetForce(const BFVector3& point, Force& force) const override;

    BFVector3 mPosition;
};

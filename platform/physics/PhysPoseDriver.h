#pragma once

#include "platform/physics/PhysBody.h"

// Pulls bodies towards a pose, for example the limbs of a ragdoll that still tries to stand.
class PhysPoseDriver {
public:
    struct Drive {
        BFRef<PhysBody> body;
        float positionWeight = 1, rotationWeight = 1; // share of the gap closed per step
        float linearGain = 1, angularGain = 10;       // damping per second, scaled by 1 - positionWeight
    };

    void Apply(std::span<const PhysTransform> pose, float strength); // strength: 1 / time step

    std::vector<Drive> mDrives;
};

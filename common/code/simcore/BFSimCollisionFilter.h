#pragma once

#include "platform/physics/PhysWorld.h"

// Which layers collide in the simulated world.
class BFSimCollisionFilter : public PhysGroupFilter {
public:
    BFSimCollisionFilter();
    bool CanCollide(std::uint32_t a, std::uint32_t b) const override;
};

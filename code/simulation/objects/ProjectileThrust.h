#pragma once

#include "platform/physics/PhysWorld.h"

// Carries the round of a launcher, so that it flies straight on.
class ProjectileThrust : public PhysAction {
public:
    explicit ProjectileThrust(PhysBody& body) : mBody(&body) {}
    void Apply(PhysWorld& world, float dt) override;

private:
    BFRef<PhysBody> mBody;
};

#pragma once

#include "platform/physics/PhysWorld.h"

// Cancels gravity for a launcher's round, so that it flies straight.
class ProjectileThrust : public PhysAction {
public:
    explicit ProjectileThrust(PhysBody& body) : mBody(&body) {}
    void Apply(PhysWorld& world, float dt) override;

private:
    BFRef<PhysBody> mBody;
};

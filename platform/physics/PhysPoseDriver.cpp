/*
 * Steers bodies towards a pose by setting their velocities, not their places, so the solver can
 * still stop them at obstacles. Each drive is paired with the pose entry at the same index, and
 * surplus entries on either side are left alone.
 */
#include "platform/physics/PhysPoseDriver.h"

#include "platform/physics/PhysImpl.h"

#include <algorithm>

void PhysPoseDriver::Apply(std::span<const PhysTransform> pose, float strength)
{
    const float dt = 1 / strength;
    for (std::size_t i = 0; i < std::min(mDrives.size(), pose.size()); ++i) {
        const Drive& drive = mDrives[i];
        const PhysBodyImpl& impl = BodyImpl(*drive.body);
        btRigidBody& body = *impl.body;
        btVector3 linear, angular; // velocities that reach the pose in the next step
        btTransformUtil::calculateVelocity(body.getWorldTransform(), ToBt(pose[i]) * impl.centre, dt, linear,
                                           angular);
        if (const PhysWorld* const world = drive.body->GetWorld()) {
            // The step adds gravity to the velocity again, so its share is taken off first.
            linear -= ToBt(world->GetInfo().gravity) * dt;
        }
        // At positionWeight 1 nothing is damped. At 0.5, with gain 10 and strength 60, the blended
        // velocity is scaled by 1 - 0.5 * 10 / 60, about 0.92.
        const float rest = 1 - drive.positionWeight;
        const auto approach = [&](const btVector3& now, const btVector3& wanted, float weight, float gain) {
            return now.lerp(wanted, weight) * (1 - rest * std::min(1.0f, gain * dt));
        };
        body.setLinearVelocity(
            approach(body.getLinearVelocity(), linear, drive.positionWeight, drive.linearGain));
        body.setAngularVelocity(
            approach(body.getAngularVelocity(), angular, drive.rotationWeight, drive.angularGain));
        drive.body->Activate();
    }
}

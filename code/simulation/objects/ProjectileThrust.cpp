#include "code/simulation/objects/ProjectileThrust.h"

void ProjectileThrust::Apply(PhysWorld& world, float)
{
    const float inverseMass = mBody->GetInverseMass();
    if (mBody->GetMotion() == PhysMotion::Keyframed || inverseMass <= 0) {
        return;
    }
    mBody->Activate();
    mBody->AddForce(-world.GetInfo().gravity / inverseMass);
}

#include "code/simulation/objects/ImpactListener.h"

#include "common/code/simcore/BFFilterWord.h"

void ImpactListener::Attach(PhysBody* body)
{
    if (mBody) {
        mBody->RemoveListener(this);
    }
    mBody = body;
    if (body) {
        body->AddListener(this);
    }
    mHasImpact = mIsTouched = false;
}

void ImpactListener::OnContactAdded(PhysContact& contact)
{
    const PhysBody& other = *contact.body[contact.body[0] == mBody.Get() ? 1 : 0];
    const std::uint32_t layer = GetLayer(other.GetFilterWord());
    mHasImpact = true;
    mIsTouched |=
        layer == kDeadLayer || (layer == kLooseLayer && other.GetMotion() == PhysMotion::BoxInertia);
}

#include "common/code/effects/BaseEffect.h"

void BaseEffect::Follow(BFXformObject* node)
{
    if (mNode) {
        mNode->RemoveAccumulatedObject(*this);
    }
    mNode = node;
    if (mNode) {
        mNode->AddAccumulatedObject(*this);
    }
}

void BaseEffect::DetachFromNode(BFXformObject& node)
{
    mPosition = node.GetWorld().TransformPoint(mPosition);
    mDirection = node.GetWorld().TransformVector(mDirection);
    Follow(nullptr);
}

BFTransform BaseEffect::GetPlace() const
{
    constexpr float kUpright = 0.99998f;
    const BFVector3 up = {0, 0, 1};
    const BFVector3 z = mDirection.IsZero() ? up : mDirection.GetNormalized();
    const BFVector3 x = (std::abs(z.z) < kUpright ? up : BFVector3{0, -1, 0}).Cross(z).GetNormalized();
    const BFTransform place = {mPosition, {x, z.Cross(x), z}};
    return mNode ? BFTransform{mNode->GetWorld().TransformPoint(mPosition),
                               place.rotation * mNode->GetWorld().rotation}
                 : place;
}

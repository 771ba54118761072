#include "code/simulation/objects/FlyingLeaf.h"

#include "common/code/simcore/BFFilterWord.h"

#include <algorithm>

FlyingLeaf::FlyingLeaf(PhysBody& leaf, const BFVector3& direction, float speed)
    : mLeaf(&leaf), mDirection(direction), mStart(leaf.GetCentreOfMass()), mPush(speed)
{
    leaf.SetDeactivator(1, {});
    leaf.AddListener(static_cast<PhysContactListener*>(this));
}

FlyingLeaf::~FlyingLeaf()
{
    LeaveFrame();
}

void FlyingLeaf::LeaveFrame()
{
    if (std::exchange(mIsInFrame, false)) {
        mLeaf->RemoveListener(static_cast<PhysContactListener*>(this));
    }
}

void FlyingLeaf::OnContactAdded(PhysContact& contact)
{
    contact.rejected = std::ranges::none_of(
        contact.body, [](const PhysBody* body) { return body->GetFilterWord() & kWalkableFloor; });
}

void FlyingLeaf::Apply(PhysWorld& world, float dt)
{
    constexpr float kFrame = 0.2f, kFall = 0.2f;
    if (!mLeaf->GetWorld()) { // the leaf has been removed
        world.Remove(this);
        return;
    }
    const BFVector3 place = mLeaf->GetCentreOfMass();
    if (BFVector3::Distance(place, mStart) >= kFrame) {
        LeaveFrame();
    }
    mPush += dt;
    if (place.z > mStart.z - kFall) {
        mLeaf->Activate();
        mLeaf->AddForce(mPush * mDirection);
        return;
    }
    const BFBox box = mLeaf->GetShape()->GetBox({}, 0);
    mLeaf->SetDeactivator(2, {(box.max - box.min).LengthSquared() / 4, 0.01f, 0.00125f, 0.1f, 0.05f});
    LeaveFrame();
    world.Remove(this);
}

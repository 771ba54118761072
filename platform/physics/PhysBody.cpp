#include "platform/physics/PhysImpl.h"

#include <algorithm>

namespace {

// Bullet only stores principal moments of inertia, so its body is aligned with their axes.
void SetMassFrame(PhysBodyImpl& impl, const PhysBodyInfo& info)
{
    btMatrix3x3 axes = btMatrix3x3::getIdentity();
    if (info.inertia.r0.x > 0) {
        btMatrix3x3 inertia = ToBt(info.inertia);
        if (std::abs(inertia[0][1]) + std::abs(inertia[0][2]) + std::abs(inertia[1][2]) > 1e-6f) {
            inertia.diagonalize(axes, 1e-6f, 20);
        }
        impl.inertia = {inertia[0][0], inertia[1][1], inertia[2][2]};
    }
    impl.centre = btTransform(axes, ToBt(info.centreOfMass));
}

// The shape for Bullet's body: a single leaf if it needs no offset, else a compound of all leaves.
btCollisionShape* MakeRoot(PhysBodyImpl& impl)
{
    const btTransform inverse = impl.centre.inverse();
    if (impl.leaves.size() == 1) {
        const btTransform at = inverse * impl.leaves[0].at;
        if (at.getOrigin().length2() < 1e-10f && std::abs(at.getRotation().w()) > 0.9999995f) {
            return impl.leaves[0].GetBullet();
        }
    }
    constexpr std::size_t kTreePays = 8;
    impl.compound =
        std::make_unique<btCompoundShape>(impl.leaves.size() > kTreePays, int(impl.leaves.size()));
    for (const PhysLeaf& leaf : impl.leaves) {
        impl.compound->addChildShape(inverse * leaf.at, leaf.GetBullet());
    }
    return impl.compound.get();
}

} // namespace

PhysBounds PhysBodyImpl::GetBounds() const
{
    PhysBounds bounds;
    body->getAabb(bounds.least, bounds.most);
    return bounds;
}

PhysBody::PhysBody(const PhysBodyInfo& info) : PhysCollidable(info.shape, info.filterWord, false)
{
    auto owned = std::make_unique<PhysBodyImpl>();
    PhysBodyImpl& impl = *owned;
    mImpl = std::move(owned);
    impl.leaves = PhysGetLeaves(info.shape);
    impl.mass = info.mass;
    impl.linearDamping = info.linearDamping;
    impl.angularDamping = info.angularDamping;
    impl.processDelay = info.contactProcessDelay;
    impl.deactivator = info.deactivator;
    const bool moves = info.motion != PhysMotion::Fixed;
    if (moves) {
        SetMassFrame(impl, info);
    }
    btCollisionShape* const root = MakeRoot(impl);
    if (moves) {
        if (impl.mass <= 0) {
            impl.mass = 1;
        }
        if (impl.inertia.fuzzyZero()) {
            root->calculateLocalInertia(impl.mass, impl.inertia);
        }
        btVector3 low, high;
        root->getAabb(btTransform::getIdentity(), low, high);
        const btVector3 half = (high - low) * 0.5f;
        impl.sweepRadius = impl.innerRadius = 0.4f * half[half.minAxis()];
    }

    btRigidBody::btRigidBodyConstructionInfo start(0, nullptr, root);
    start.m_friction = info.friction;
    start.m_restitution = info.restitution;
    start.m_startWorldTransform = ToBt(PhysTransform{info.position, info.rotation}) * impl.centre;
    impl.body = std::make_unique<btRigidBody>(start);
    impl.body->setUserPointer(this);
    impl.body->setSleepingThresholds(0, 0); // see PhysBulletWorld::updateActivationState
    impl.body->setContactProcessingThreshold(BT_LARGE_FLOAT);
    const auto isRound = [](const PhysLeaf& leaf) {
        return leaf.shape->GetKind() == PhysShapeKind::Sphere ||
               leaf.shape->GetKind() == PhysShapeKind::Capsule;
    };
    if (moves && std::ranges::any_of(impl.leaves, isRound)) { // else it rolls for ever
        impl.body->setRollingFriction(0.01f);
        impl.body->setSpinningFriction(0.01f);
    }
    SetMotion(info.motion == PhysMotion::Unset ? PhysMotion::BoxInertia : info.motion);
    if (moves) {
        SetLinearVelocity(info.linearVelocity);
        SetAngularVelocity(info.angularVelocity);
    }
    impl.fastRest.place = impl.slowRest.place = impl.body->getWorldTransform();
}

PhysBody::~PhysBody()
{
    TellRemoved(); // a body that was never in a world may have listeners, too
}

void PhysBody::TellRemoved()
{
    const auto listeners = BodyImpl(*this).listeners; // copied, as they may remove themselves
    for (PhysBodyListener* const listener : listeners) {
        listener->OnBodyRemoved(*this);
    }
}

PhysMotion PhysBody::GetMotion() const
{
    return BodyImpl(*this).motion;
}

void PhysBody::SetMotion(PhysMotion motion)
{
    PhysBodyImpl& impl = BodyImpl(*this);
    btRigidBody& body = *impl.body;
    if (motion == impl.motion) {
        return;
    }
    // Bullet's world lists fixed bodies separately.
    const bool changesList = mWorld && (impl.motion == PhysMotion::Fixed) != (motion == PhysMotion::Fixed);
    if (changesList) {
        mWorld->GetImpl().world.removeRigidBody(&body);
    }
    impl.motion = motion;
    constexpr int kHeld = btCollisionObject::CF_KINEMATIC_OBJECT | btCollisionObject::CF_STATIC_OBJECT;
    const int flags = body.getCollisionFlags() & ~kHeld;
    if (impl.IsMoving()) {
        btVector3 inertia = impl.inertia;
        if (motion == PhysMotion::SphereInertia) {
            const float mean = (inertia.x() + inertia.y() + inertia.z()) / 3;
            inertia.setValue(mean, mean, mean);
        }
        body.setCollisionFlags(flags);
        body.setMassProps(impl.mass, inertia);
        body.updateInertiaTensor();
        if (mWorld) {
            body.setGravity(ToBt(mWorld->GetInfo().gravity)); // stored as a force, which depends on the mass
        }
    } else { // without mass, else the solver moves it
        body.setMassProps(0, btVector3(0, 0, 0));
        body.setCollisionFlags(flags |
                               (motion == PhysMotion::Fixed ? btCollisionObject::CF_STATIC_OBJECT
                                                            : btCollisionObject::CF_KINEMATIC_OBJECT));
        body.setLinearVelocity({0, 0, 0});
        body.setAngularVelocity({0, 0, 0});
    }
    body.setInterpolationWorldTransform(body.getWorldTransform());
    if (changesList) {
        mWorld->GetImpl().world.addRigidBody(&body, 1, -1);
    } else {
        PhysRefreshPairs(*this);
    }
    if (motion != PhysMotion::Fixed) {
        body.forceActivationState(ACTIVE_TAG);
    }
}

void PhysBody::SetTransform(const PhysTransform& at)
{
    constexpr float kJump = 0.5f; // a longer move gives no velocity
    PhysBodyImpl& impl = BodyImpl(*this);
    const btTransform place = ToBt(at) * impl.centre;
    if (impl.motion == PhysMotion::Fixed) { // it has no velocity, and Bullet keeps it asleep
        if (!(place == impl.body->getWorldTransform())) {
            PhysWakeNeighbours(*this);
            impl.body->setWorldTransform(place);
            PhysRefreshPairs(*this);
        }
        return;
    }
    const btVector3 before = impl.body->getInterpolationWorldTransform().getOrigin();
    impl.body->setWorldTransform(place);
    if (impl.motion != PhysMotion::Keyframed || place.getOrigin().distance2(before) > kJump * kJump) {
        impl.body->setInterpolationWorldTransform(place);
    }
    if (mWorld) {
        impl.body->activate(true);
        mWorld->GetImpl().world.updateSingleAabb(impl.body.get());
    }
}

BFVector3 PhysBody::GetLinearVelocity() const
{
    return FromBt(BodyImpl(*this).body->getLinearVelocity());
}

BFVector3 PhysBody::GetAngularVelocity() const
{
    return FromBt(BodyImpl(*this).body->getAngularVelocity());
}

BFVector3 PhysBody::GetPointVelocity(const BFVector3& point) const
{
    const btRigidBody& body = *BodyImpl(*this).body;
    return FromBt(body.getVelocityInLocalPoint(ToBt(point) - body.getCenterOfMassPosition()));
}

void PhysBody::SetLinearVelocity(const BFVector3& velocity)
{
    BodyImpl(*this).body->setLinearVelocity(ToBt(velocity));
}

void PhysBody::SetAngularVelocity(const BFVector3& velocity)
{
    BodyImpl(*this).body->setAngularVelocity(ToBt(velocity));
}

void PhysBody::SetMaxAngularSpeed(float speed)
{
    BodyImpl(*this).maxAngularSpeed = speed;
}

void PhysBody::ApplyImpulse(const BFVector3& impulse)
{
    Activate();
    BodyImpl(*this).body->applyCentralImpulse(ToBt(impulse));
}

void PhysBody::ApplyPointImpulse(const BFVector3& impulse, const BFVector3& point)
{
    Activate();
    btRigidBody& body = *BodyImpl(*this).body;
    body.applyImpulse(ToBt(impulse), ToBt(point) - body.getCenterOfMassPosition());
}

void PhysBody::AddForce(const BFVector3& force)
{
    BodyImpl(*this).body->applyCentralForce(ToBt(force));
}

float PhysBody::GetInverseMass() const
{
    return BodyImpl(*this).body->getInvMass();
}

BFVector3 PhysBody::GetCentreOfMass() const
{
    return FromBt(BodyImpl(*this).body->getCenterOfMassPosition());
}

void PhysBody::SetContactProcessDelay(std::uint16_t steps)
{
    BodyImpl(*this).processDelay = steps;
}

void PhysBody::Activate()
{
    PhysBodyImpl& impl = BodyImpl(*this);
    if (impl.motion != PhysMotion::Fixed) {
        impl.fastRest = impl.slowRest = {impl.body->getWorldTransform()};
        impl.body->forceActivationState(ACTIVE_TAG);
    }
}

void PhysBody::Deactivate()
{
    btRigidBody& body = *BodyImpl(*this).body;
    body.setLinearVelocity({0, 0, 0});
    body.setAngularVelocity({0, 0, 0});
    body.forceActivationState(ISLAND_SLEEPING);
}

bool PhysBody::IsActive() const
{
    return GetMotion() != PhysMotion::Fixed && BodyImpl(*this).body->isActive();
}

void PhysBody::SetDeactivator(int kind, const PhysDeactivator& values)
{
    BodyImpl(*this).deactivator = kind;
    BodyImpl(*this).limits = values;
}

void PhysBody::SetFastMotion(float maxSpeed, float sweepRadius)
{
    BodyImpl(*this).fastSpeed = maxSpeed;
    BodyImpl(*this).sweepRadius = sweepRadius;
}

void PhysBody::AddListener(PhysContactListener* listener)
{
    BodyImpl(*this).contactListeners.push_back(listener);
}

void PhysBody::RemoveListener(PhysContactListener* listener)
{
    std::erase(BodyImpl(*this).contactListeners, listener);
}

void PhysBody::AddListener(PhysBodyListener* listener)
{
    BodyImpl(*this).listeners.push_back(listener);
}

void PhysBody::RemoveListener(PhysBodyListener* listener)
{
    std::erase(BodyImpl(*this).listeners, listener);
}

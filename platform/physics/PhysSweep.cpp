// Prevents tunnelling: bodies that have moved far or penetrated deeply are swept again after each step.
#include "platform/physics/PhysImpl.h"

#include <algorithm>

namespace {

// Collects the nearest obstacle for one body. SweepBody must set body, way and meetsMoving before
// the first cast, as AcceptObject reads them.
struct SweepHit : PhysClosestHit {
    bool AcceptObject(const PhysCollidable& object) override
    {
        // Phantoms are ruled out before the cast to PhysBody, which would be wrong for them. The
        // same check lets later code treat the hit object as a body.
        return &object != body && !object.IsPhantom() && std::ranges::count(ignored, &object) == 0 &&
               (meetsMoving || static_cast<const PhysBody&>(object).GetMotion() == PhysMotion::Fixed) &&
               CanCollide(*body->GetWorld(), body->GetFilterWord(), object.GetFilterWord());
    }
    void AddHit(const PhysHit& hit) override
    {
        // Surfaces the body is moving away from, or along, must not hold it back.
        if (hit.normal.Dot(way) < 0) {
            PhysClosestHit::AddHit(hit);
        }
    }

    const PhysBody* body = nullptr;
    BFVector3 way;
    bool meetsMoving = false;
    std::vector<const PhysCollidable*> ignored;
};

// Listeners can let the body through, for example when glass breaks.
bool IsRejected(PhysBody& body, const SweepHit& sweep, const btVector3& place)
{
    auto& other = *static_cast<PhysBody*>(sweep.mHit.object);
    PhysContact contact = {};
    contact.body = {&body, &other};
    // The sweep uses a sphere or a ray instead of the body's real shape, so the first leaf is
    // named as its side.
    contact.side[0] = BodyImpl(body).leaves[0].MakeHit(body, BodyImpl(body).GetFrame());
    contact.side[1] = sweep.mHit;
    contact.point = FromBt(place);
    contact.normal = sweep.mHit.normal;
    // The normal points from the obstacle to the body: a velocity of -5 along it gives a closing
    // speed of 5.
    contact.closingSpeed = -body.GetLinearVelocity().Dot(sweep.mHit.normal);
    for (PhysBody* const side : contact.body) {
        const auto listeners = BodyImpl(*side).contactListeners; // copied, as they may remove themselves
        for (PhysContactListener* const listener : listeners) {
            listener->OnContactAdded(contact);
        }
    }
    return contact.rejected;
}

} // namespace

void PhysWorld::CastSphere(const BFVector3& from, const BFVector3& to, float radius, PhysHitCollector& out)
{
    PhysSphere shape(radius);
    PhysPhantom probe(&shape, 0, {from, {}});
    // The probe never enters the lists or the tree; it only borrows the world for the cast and
    // gives it back before it is destroyed.
    probe.mWorld = this;
    probe.CastLinear(to, out);
    probe.mWorld = nullptr;
}

void PhysWorld::GetClosestPoints(const BFSphere& sphere, PhysHitCollector& out, PhysCollidable* only)
{
    PhysSphere shape(sphere.radius);
    PhysPhantom probe(&shape, 0, {sphere.center, {}});
    probe.mWorld = this;
    probe.GetClosestPoints(out, only);
    probe.mWorld = nullptr;
}

void PhysWorld::SweepBody(PhysBody& body, float dt)
{
    constexpr float kGap = 0.005f; // a sweep that starts in contact may miss
    PhysBodyImpl& impl = BodyImpl(body);
    const btVector3 to = impl.body->getWorldTransform().getOrigin(), way = to - impl.before;
    // The deep mark is cleared even if the method returns early below, so each mark counts for one
    // step.
    const bool hasMovedFar = way.length() >= impl.sweepRadius, wasDeep = std::exchange(impl.isDeep, false);
    // With innerRadius 0.1 and sweepRadius 0.3, a move of 0.05 is ignored unless the body was
    // deep, one of 0.2 gets a ray and one of 0.4 a sphere.
    const bool mayCross = wasDeep || way.length() >= impl.innerRadius;
    if (!impl.IsMoving() || !impl.body->isActive() || (!hasMovedFar && !mayCross)) {
        return;
    }
    SweepHit sweep;
    sweep.body = &body;
    sweep.way = FromBt(way);
    // Other moving bodies matter only at high speed: with fastSpeed 30 and a step of 0.02, after a
    // move of more than 0.6.
    sweep.meetsMoving = way.length() > impl.fastSpeed * dt;
    while (true) {
        // Each round starts afresh, or the rejected hit would still limit the cast. The loop ends
        // because every rejected object is ignored from then on.
        sweep.mHit = {};
        sweep.mLimit = 1;
        if (hasMovedFar) {
            CastSphere(FromBt(impl.before), FromBt(to), impl.sweepRadius, sweep);
        } else { // the body's centre must not cross a face
            CastRay(FromBt(impl.before), FromBt(to + way * 0.01f), 0, sweep);
        }
        if (!sweep.mHit.object) {
            return;
        }
        if (!IsRejected(body, sweep, impl.before + way * sweep.mHit.fraction)) {
            break;
        }
        sweep.ignored.push_back(sweep.mHit.object);
    }

    const btVector3 normal = ToBt(sweep.mHit.normal);
    btTransform place = impl.body->getWorldTransform();
    // Only the position goes back; the rotation reached in the step is kept.
    place.setOrigin(impl.before + way * sweep.mHit.fraction + normal * kGap);
    impl.body->setWorldTransform(place);
    // Bullet keeps this second transform for interpolation, and it would otherwise still show the
    // place past the surface.
    impl.body->setInterpolationWorldTransform(place);
    // The broadphase box still fits the old place, and queries would look there.
    mImpl->world.updateSingleAabb(impl.body.get());
    const btVector3 velocity = impl.body->getLinearVelocity();
    // With velocity (3, -4, 0), normal (0, 1, 0), bounce 0.5 and friction 0.25, closing is -4 and
    // lost is 0.25 * 4 * 1.5 / 3 = 0.5. The body leaves at (1.5, 2, 0). One that already moves
    // away keeps its velocity.
    if (const float closing = velocity.dot(normal); closing < 0) {
        const btRigidBody& other = *BodyImpl(*static_cast<PhysBody*>(sweep.mHit.object)).body;
        const float bounce = gCalculateCombinedRestitutionCallback(impl.body.get(), &other);
        const float friction = gCalculateCombinedFrictionCallback(impl.body.get(), &other);
        const btVector3 along = velocity - normal * closing;
        // Friction must be applied here: the body is held off the surface, so Bullet finds no contact.
        const float lost = friction * -closing * (1 + bounce) / std::max(along.length(), 1e-6f);
        impl.body->setLinearVelocity(along * std::max(0.0f, 1 - lost) - normal * closing * bounce);
    }
}

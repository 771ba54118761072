// Handles contacts between collision detection and the solver, and puts bodies to sleep.
#include "platform/physics/PhysImpl.h"

#include <algorithm>

namespace {

// A contact on an edge that isn't a ridge gets the normal of the face, because bodies would trip over edges
// inside flat floors. All values are in the mesh's frame. Empty when the contact needs no correction.
std::optional<btVector3> GetFaceNormal(const PhysMesh& mesh, int triangle, const btVector3& point,
                                       const btVector3& away)
{
    constexpr float kNearEdge = 0.01f, kRidge = -0.05f;
    std::array<btVector3, 3> corners;
    std::ranges::transform(mesh.GetTriangle(triangle), corners.begin(),
                           [](const BFVector3& v) { return ToBt(v); });
    btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]).normalized();
    if (normal.dot(away) < 0) {
        normal = -normal; // must point towards the touching body
    }
    if (normal.dot(away) > 0.99999f) {
        return std::nullopt;
    }
    for (std::size_t i = 0; i < 3; ++i) {
        const btVector3 edge = corners[(i + 1) % 3] - corners[i];
        btVector3 inwards = normal.cross(edge);
        if (inwards.dot(corners[(i + 2) % 3] - corners[i]) < 0) {
            inwards = -inwards;
        }
        if (inwards.dot(point - corners[i]) > kNearEdge * inwards.length()) {
            continue;
        }
        const std::optional<BFVector3> beyond = mesh.GetCornerBeyond(triangle, int(i));
        if (!beyond) {
            return std::nullopt;
        }
        const btVector3 along = edge.normalized(), offset = ToBt(*beyond) - corners[i];
        const float distance = (offset - along * along.dot(offset)).length();
        if (distance > 1e-6f && normal.dot(offset) / distance < kRidge) {
            return std::nullopt;
        }
    }
    return normal;
}

struct ManifoldSide {
    PhysBody& body;
    bool isSecond;

    const PhysMesh* GetMesh() const
    {
        const auto& leaves = BodyImpl(body).leaves;
        return leaves.size() == 1 ? leaves[0].GetMesh() : nullptr;
    }
    PhysHit MakeHit(const btManifoldPoint& point) const
    {
        const int part = isSecond ? point.m_partId1 : point.m_partId0;
        const int index = isSecond ? point.m_index1 : point.m_index0;
        const auto& leaves = BodyImpl(body).leaves;
        const bool isChild = part < 0 && index >= 0 && std::size_t(index) < leaves.size();
        const PhysLeaf& leaf = leaves[isChild ? std::size_t(index) : 0];
        return leaf.MakeHit(body, BodyImpl(body).GetFrame(), part >= 0 ? index : -1);
    }
    void SmoothEdge(btManifoldPoint& point) const
    {
        const PhysMesh* const mesh = GetMesh();
        if (!mesh || (isSecond ? point.m_partId1 : point.m_partId0) != 0) {
            return;
        }
        const btTransform& frame = BodyImpl(body).body->getWorldTransform();
        const btVector3 place = isSecond ? point.m_positionWorldOnB : point.m_positionWorldOnA;
        const btVector3 away = isSecond ? point.m_normalWorldOnB : -point.m_normalWorldOnB;
        const std::optional<btVector3> normal =
            GetFaceNormal(*mesh, isSecond ? point.m_index1 : point.m_index0, frame.invXform(place),
                          frame.getBasis().transpose() * away);
        if (normal) {
            const btVector3 inWorld = frame.getBasis() * *normal;
            point.m_normalWorldOnB = isSecond ? inWorld : -inWorld;
            point.m_distance1 =
                (point.m_positionWorldOnA - point.m_positionWorldOnB).dot(point.m_normalWorldOnB);
        }
    }
};

bool IsDue(const PhysBody& body, unsigned step) // true if this step reports processed events
{
    const unsigned delay = BodyImpl(body).processDelay;
    return delay != 0xFFFF && step % (delay + 1) == 0;
}

// True when a listener rejects the contact.
bool Report(const ManifoldSide& a, const ManifoldSide& b, btManifoldPoint& point,
            std::span<const BFVector3> allPoints, unsigned step)
{
    const auto &first = BodyImpl(a.body).contactListeners, &second = BodyImpl(b.body).contactListeners;
    const bool isNew = !point.m_userPersistentData;
    if ((first.empty() && second.empty()) || (!isNew && !IsDue(a.body, step) && !IsDue(b.body, step))) {
        return false;
    }
    PhysContact contact;
    contact.body = {&a.body, &b.body};
    contact.side = {a.MakeHit(point), b.MakeHit(point)};
    contact.point = FromBt(point.m_positionWorldOnB);
    contact.normal = FromBt(point.m_normalWorldOnB);
    contact.distance = point.m_distance1;
    const BFVector3 velocity = a.body.GetPointVelocity(FromBt(point.m_positionWorldOnA)) -
                               b.body.GetPointVelocity(FromBt(point.m_positionWorldOnB));
    contact.closingSpeed = -velocity.Dot(contact.normal);
    contact.pairPoints = allPoints;
    contact.rejected = false;
    std::vector<PhysContactListener*> listeners = first; // copied, as they may remove themselves
    listeners.insert(listeners.end(), second.begin(), second.end());
    for (PhysContactListener* const listener : listeners) {
        isNew ? listener->OnContactAdded(contact) : listener->OnContactProcessed(contact);
    }
    return contact.rejected;
}

// True within limits of distance and angle; the angle is measured at the body's radius.
bool IsStill(const btTransform& before, const btTransform& now, float radiusSquared, float move, float turn)
{
    const float angle = before.getRotation().angleShortestPath(now.getRotation());
    return now.getOrigin().distance2(before.getOrigin()) <= move * move &&
           angle * angle * std::max(radiusSquared, 0.0f) <= turn * turn;
}

} // namespace

void PhysBulletWorld::performDiscreteCollisionDetection()
{
    btDiscreteDynamicsWorld::performDiscreteCollisionDetection();
    const unsigned step = mOwner.GetImpl().stepCount;
    for (int i = 0; i < m_dispatcher1->getNumManifolds(); ++i) {
        btPersistentManifold& manifold = *m_dispatcher1->getManifoldByIndexInternal(i);
        const ManifoldSide first{GetBody(manifold.getBody0()), false},
            second{GetBody(manifold.getBody1()), true};
        std::array<BFVector3, MANIFOLD_CACHE_SIZE> places;
        const int count = manifold.getNumContacts();
        for (int k = 0; k < count; ++k) {
            places[std::size_t(k)] = FromBt(manifold.getContactPoint(k).getPositionWorldOnB());
        }
        for (int k = count - 1; k >= 0; --k) {
            btManifoldPoint& point = manifold.getContactPoint(k);
            for (const ManifoldSide& side : {first, second}) {
                PhysBodyImpl& impl = BodyImpl(side.body);
                impl.isDeep |= point.m_distance1 < -0.5f * impl.innerRadius;
                side.SmoothEdge(point); // every step, because collision detection resets the normals
            }
            if (Report(first, second, point, {places.data(), std::size_t(count)}, step)) {
                point.m_userPersistentData = nullptr;
                manifold.removeContactPoint(k);
            } else {
                point.m_userPersistentData = this; // marks it as reported
            }
        }
    }
}

// Goes by position, not by speed, so that a trembling ragdoll falls asleep.
void PhysBulletWorld::updateActivationState(btScalar dt)
{
    constexpr float kFastRest = 0.3f, kSlowRest = 1.5f;
    for (int i = 0; i < m_nonStaticRigidBodies.size(); ++i) {
        btRigidBody& body = *m_nonStaticRigidBodies[i];
        PhysBodyImpl& impl = BodyImpl(GetBody(&body));
        const btTransform& place = body.getWorldTransform();
        if (const float speed = body.getAngularVelocity().length();
            impl.maxAngularSpeed > 0 && speed > impl.maxAngularSpeed) {
            body.setAngularVelocity(body.getAngularVelocity() * (impl.maxAngularSpeed / speed));
        }
        if (body.isKinematicObject()) { // asleep unless it was moved, else its neighbours never rest
            const bool moves = !(impl.fastRest.place == place); // Bullet's velocities are noisy
            impl.fastRest = {place};
            if (!moves) {
                body.setLinearVelocity({0, 0, 0});
                body.setAngularVelocity({0, 0, 0});
            }
            body.forceActivationState(moves ? ACTIVE_TAG : ISLAND_SLEEPING);
        } else if (body.getActivationState() == ISLAND_SLEEPING) {
            impl.fastRest = impl.slowRest = {place};
            body.setLinearVelocity({0, 0, 0});
            body.setAngularVelocity({0, 0, 0});
        } else if (impl.deactivator == 1) {
            body.forceActivationState(ACTIVE_TAG);
        } else {
            const PhysDeactivator& limits = impl.limits;
            const auto update = [&](PhysBodyImpl::Rest& rest, float move, float turn) {
                if (IsStill(rest.place, place, limits.radiusSquared, move, turn)) {
                    rest.time += dt;
                } else {
                    rest = {place};
                }
            };
            update(impl.fastRest, limits.fastMove, limits.fastTurn);
            update(impl.slowRest, limits.slowMove, limits.slowTurn);
            const bool rests = impl.fastRest.time > kFastRest || impl.slowRest.time > kSlowRest;
            body.forceActivationState(rests ? WANTS_DEACTIVATION : ACTIVE_TAG);
        }
    }
}

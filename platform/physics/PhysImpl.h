#pragma once

#include "platform/physics/PhysMesh.h"
#include "platform/physics/PhysWorld.h"

#include <BulletCollision/BroadphaseCollision/btDbvt.h>
#include <btBulletDynamicsCommon.h>

#include <functional>
#include <optional>

// The private parts of the Phys classes. Only this header and the sources that include it use Bullet.

inline btVector3 ToBt(const BFVector3& v)
{
    return {v.x, v.y, v.z};
}
inline btMatrix3x3 ToBt(const BFMatrix3& m)
{
    return {m.r0.x, m.r0.y, m.r0.z, m.r1.x, m.r1.y, m.r1.z, m.r2.x, m.r2.y, m.r2.z};
}
inline BFVector3 FromBt(const btVector3& v)
{
    return {v.x(), v.y(), v.z()};
}
inline btTransform ToBt(const PhysTransform& t)
{
    const BFQuaternion& q = t.rotation;
    return btTransform(btQuaternion(q.x, q.y, q.z, q.w), ToBt(t.position));
}
inline PhysTransform FromBt(const btTransform& t)
{
    const btQuaternion q = t.getRotation();
    return {FromBt(t.getOrigin()), {q.x(), q.y(), q.z(), q.w()}};
}

struct PhysShape::Impl {
    std::unique_ptr<btTriangleIndexVertexArray> triangles; // meshes only
    std::unique_ptr<btCollisionShape> shape;               // null for lists and placed shapes
    btTransform local = btTransform::getIdentity();        // capsules only, as Bullet's lie along z
};

// A simple shape in an object's tree of shapes.
struct PhysLeaf {
    PhysShape* shape;
    btTransform at;                    // in the object's frame
    int child = -1;                    // index in a list
    std::optional<std::uint32_t> word; // the child's filter word; empty: the object's own applies

    btCollisionShape* GetBullet() const { return shape->GetImpl().shape.get(); }
    btConvexShape* GetConvex() const { return static_cast<btConvexShape*>(GetBullet()); }
    const PhysMesh* GetMesh() const
    {
        return shape->GetKind() == PhysShapeKind::Mesh ? static_cast<const PhysMesh*>(shape) : nullptr;
    }
    PhysHit MakeHit(PhysCollidable& object, const btTransform& frame, int triangle = -1) const;
};
std::vector<PhysLeaf> PhysGetLeaves(PhysShape* shape); // empty for null

struct PhysBounds {
    btVector3 least{BT_LARGE_FLOAT, BT_LARGE_FLOAT, BT_LARGE_FLOAT};
    btVector3 most{-BT_LARGE_FLOAT, -BT_LARGE_FLOAT, -BT_LARGE_FLOAT};

    void Add(const PhysLeaf& leaf, const btTransform& frame);
    BFBox ToBox(float margin = 0) const;
};

struct PhysCollidable::Impl {
    virtual ~Impl() = default;
    virtual btTransform GetFrame() const = 0;
    virtual PhysBounds GetBounds() const = 0;

    std::vector<PhysLeaf> leaves;
};
// Bullet keeps pairs from step to step: call this after changing a filter word or a motion.
void PhysRefreshPairs(PhysCollidable& object);
void PhysWakeNeighbours(const PhysBody& body); // call before removing the body, or what rests on it floats

struct PhysBodyImpl : PhysCollidable::Impl {
    btTransform GetFrame() const override { return body->getWorldTransform() * centre.inverse(); }
    PhysBounds GetBounds() const override;
    bool IsMoving() const { return motion != PhysMotion::Fixed && motion != PhysMotion::Keyframed; }

    std::unique_ptr<btCompoundShape> compound; // null if a single shape without an offset is enough
    std::unique_ptr<btRigidBody> body;
    btTransform centre = btTransform::getIdentity(); // centre of mass, along the principal axes
    PhysMotion motion = PhysMotion::Fixed;
    float mass = 0; // Bullet's own is 0 while the body is fixed or keyframed
    btVector3 inertia{0, 0, 0};
    float linearDamping = 0, angularDamping = 0, maxAngularSpeed = 0;

    // Against tunnelling through thin walls: see PhysWorld::SweepBody.
    float sweepRadius = 0;
    float innerRadius = 0;            // well within the body's thinnest part
    float fastSpeed = BT_LARGE_FLOAT; // above this speed, also swept against moving bodies
    bool isDeep = false;              // has penetrated another body
    btVector3 before{0, 0, 0};        // position before the step

    struct Rest { // how long the body has stayed near a place
        btTransform place = btTransform::getIdentity();
        float time = 0;
    };
    int deactivator = 2;
    PhysDeactivator limits;
    Rest fastRest, slowRest;

    std::vector<PhysContactListener*> contactListeners;
    std::vector<PhysBodyListener*> listeners;
    std::uint16_t processDelay = 0xFFFF;
};

struct PhysPhantomImpl : PhysCollidable::Impl {
    btTransform GetFrame() const override { return frame; }
    PhysBounds GetBounds() const override { return bounds; }

    btTransform frame = btTransform::getIdentity();
    PhysBounds bounds;
    btDbvtNode* node = nullptr;                // leaf in the world's bounding volume tree
    std::vector<PhysPhantom*> inside, holders; // kept overlaps; phantoms that keep this one in "inside"
};

inline PhysBodyImpl& BodyImpl(const PhysBody& body)
{
    return static_cast<PhysBodyImpl&>(body.GetImpl());
}
inline PhysPhantomImpl& PhantomImpl(const PhysPhantom& phantom)
{
    return static_cast<PhysPhantomImpl&>(phantom.GetImpl());
}
inline PhysBody& GetBody(const btCollisionObject* object)
{
    return *static_cast<PhysBody*>(object->getUserPointer());
}
inline PhysBody& GetBody(const btBroadphaseProxy* proxy)
{
    return GetBody(static_cast<const btCollisionObject*>(proxy->m_clientObject));
}

struct PhysConstraint::Impl {
    enum Kind { kBall, kHinge, kRagdoll } kind = kBall;
    std::unique_ptr<btTypedConstraint> constraint;
    float frictionTorque = 0;
};

// Hooks into Bullet: inspects contacts before they are solved, and decides which bodies sleep.
class PhysBulletWorld : public btDiscreteDynamicsWorld {
public:
    PhysBulletWorld(btDispatcher* dispatcher, btBroadphaseInterface* broadphase, btConstraintSolver* solver,
                    btCollisionConfiguration* configuration, PhysWorld& owner)
        : btDiscreteDynamicsWorld(dispatcher, broadphase, solver, configuration), mOwner(owner)
    {
    }
    void performDiscreteCollisionDetection() override;
    void updateActivationState(btScalar dt) override;

private:
    PhysWorld& mOwner;
};

struct PhysWorld::Impl {
    struct Filter : btOverlapFilterCallback {
        bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override;
        const PhysWorld* world = nullptr;
    };

    explicit Impl(PhysWorld& owner);
    template <class T> bool Postpone(T* object, PhysWorld& world); // postpones a removal during a step

    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    PhysBulletWorld world;
    Filter filter;
    btDbvt phantoms; // a separate tree, because they never form pairs

    std::vector<BFRef<PhysBody>> bodies;
    std::vector<BFRef<PhysPhantom>> phantomList;
    std::vector<BFRef<PhysConstraint>> constraints;
    std::vector<BFRef<PhysAction>> actions;
    BFRef<PhysBody> fixedBody;
    bool isStepping = false;
    unsigned stepCount = 0;
    std::vector<std::function<void()>> postponed;
};

inline bool CanCollide(const PhysWorld& world, std::uint32_t a, std::uint32_t b)
{
    return !world.GetFilter() || world.GetFilter()->CanCollide(a, b);
}

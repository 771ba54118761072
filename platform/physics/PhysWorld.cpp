/*
 * Keeps a world's bodies, phantoms, constraints and actions in step with Bullet's world and moves
 * them on. Add and Remove update three things together: our list, which holds a reference, the
 * object's mWorld and Bullet's own record; actions have only the list. Step runs the actions,
 * damps the bodies, lets Bullet solve, and then sweeps the bodies that may have gone through
 * something. Removals asked for meanwhile wait in a queue until the step is over, so that nothing
 * vanishes under a running loop. Which bodies may meet is settled by the filter when a pair forms,
 * and TestPair then saves work on the pairs that remain.
 */
#include "platform/physics/PhysImpl.h"

#include <algorithm>

namespace {

btScalar CombineFriction(const btCollisionObject* a, const btCollisionObject* b)
{
    // The geometric mean: 0.4 and 0.9 give 0.6, and a zero on either side gives zero. The lower
    // bound keeps a negative product out of the root.
    return std::sqrt(std::max(a->getFriction() * b->getFriction(), 0.0f));
}

btScalar CombineRestitution(const btCollisionObject* a, const btCollisionObject* b)
{
    return std::sqrt(std::max(a->getRestitution() * b->getRestitution(), 0.0f));
}

btCollisionObject* GetMeshOf(const btBroadphasePair& pair)
{
    for (const btBroadphaseProxy* const proxy : {pair.m_pProxy0, pair.m_pProxy1}) {
        auto* const object = static_cast<btCollisionObject*>(proxy->m_clientObject);
        if (object->getCollisionShape()->getShapeType() == TRIANGLE_MESH_SHAPE_PROXYTYPE) {
            return object;
        }
    }
    return nullptr;
}

// A mesh is as large as the map and pairs with everything, so pairs without a triangle nearby are skipped.
void TestPair(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info)
{
    constexpr float kNear = 0.05f;
    struct Any : btNodeOverlapCallback {
        void processNode(int, int) override { isFound = true; }
        bool isFound = false;
    } near;

    auto* const first = static_cast<btCollisionObject*>(pair.m_pProxy0->m_clientObject);
    auto* const second = static_cast<btCollisionObject*>(pair.m_pProxy1->m_clientObject);
    // Two sleeping bodies keep their pair and its contacts untouched until one wakes.
    if (!first->isActive() && !second->isActive()) {
        return;
    }
    if (btCollisionObject* const mesh = GetMeshOf(pair)) {
        const btCollisionObject& thing = mesh == first ? *second : *first;
        btVector3 low, high;
        // The mesh's tree is stored in its own frame, so the other object's box is worked out
        // there.
        thing.getCollisionShape()->getAabb(mesh->getWorldTransform().inverse() * thing.getWorldTransform(),
                                           low, high);
        const btVector3 room(kNear, kNear, kNear);
        static_cast<btBvhTriangleMeshShape*>(mesh->getCollisionShape())
            ->getOptimizedBvh()
            ->reportAabbOverlappingNodex(&near, low - room, high + room);
        if (!near.isFound) {
            // The algorithm owns the contacts found earlier, which the solver would go on using.
            // Its memory belongs to the dispatcher, hence the separate destructor call, and with
            // the pointer cleared a new one is made when a triangle comes near again.
            if (pair.m_algorithm) {
                pair.m_algorithm->~btCollisionAlgorithm();
                dispatcher.freeCollisionAlgorithm(std::exchange(pair.m_algorithm, nullptr));
            }
            return;
        }
    }
    btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
}

template <class T> bool Take(std::vector<BFRef<T>>& list, T* object) // false when it isn't in the list
{
    const auto found = std::ranges::find(list, object, &BFRef<T>::Get);
    if (found == list.end()) {
        return false;
    }
    // This can drop the last reference, so callers that still need the object hold one of their
    // own.
    list.erase(found);
    return true;
}

} // namespace

PhysGroupFilter::PhysGroupFilter()
{
    // At first each layer collides with all others and with itself.
    mLayerMasks.fill(0xFFFFFFFF);
}

void PhysGroupFilter::DisablePair(int layerA, int layerB)
{
    // CanCollide reads only the row of its first layer, so both rows must change to give the same
    // answer in either order. For layers 1 and 3, row 1 loses bit 3 and row 3 loses bit 1. Layers
    // must be from 0 to 31.
    mLayerMasks[std::size_t(layerA)] &= ~(1u << layerB);
    mLayerMasks[std::size_t(layerB)] &= ~(1u << layerA);
}

std::uint32_t PhysGroupFilter::NextGroup()
{
    constexpr std::uint32_t kMostGroups = 2047;
    // Runs from 1 to 2047 and then starts again at 1: 2047 % 2047 + 1. Zero is left out, as it
    // stands for no group, and 2047 is the most that fits into the 11 bits CanCollide reads.
    return mLastGroup = mLastGroup % kMostGroups + 1;
}

bool PhysGroupFilter::CanCollide(std::uint32_t a, std::uint32_t b) const
{
    // The group is in the top 11 bits and the layer in the 5 below. The word 0x00610000 is group
    // 3, layer 1, and 0x00620000 is group 3, layer 2; they share a group and so never collide,
    // whatever the layers say.
    const std::uint32_t group = a >> 21;
    const std::size_t layerA = a >> 16 & 31, layerB = b >> 16 & 31;
    return (group == 0 || group != b >> 21) && (mLayerMasks[layerA] >> layerB & 1) != 0;
}

bool PhysWorld::Impl::Filter::needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const
{
    const PhysBody &first = GetBody(a), &second = GetBody(b);
    // Pairs in which nothing moves are never formed. Bullet asks when two boxes begin to overlap,
    // not in each step, so a changed filter word doesn't by itself end a pair.
    return (BodyImpl(first).IsMoving() || BodyImpl(second).IsMoving()) &&
           CanCollide(*world, first.GetFilterWord(), second.GetFilterWord());
}

PhysWorld::Impl::Impl(PhysWorld& owner) : world(&dispatcher, &broadphase, &solver, &configuration, owner)
{
    // The filter reads this pointer for each new pair, so it must be set before the first body is
    // added.
    filter.world = &owner;
    dispatcher.setNearCallback(TestPair);
    broadphase.getOverlappingPairCache()->setOverlapFilterCallback(&filter);
    world.setGravity(ToBt(owner.GetInfo().gravity));
    // Bullet then refreshes only the boxes of active bodies, and code that moves a body by hand
    // must update its box, as SweepBody does.
    world.setForceUpdateAllAabbs(false);
    world.getSolverInfo().m_numIterations = 10;
    // Pushes overlapping bodies apart without adding that push to their velocity.
    world.getSolverInfo().m_splitImpulse = true;
    world.getDispatchInfo().m_allowedCcdPenetration = 0;
    // These callbacks are global in Bullet and so apply to all worlds of the program.
    gCalculateCombinedFrictionCallback = CombineFriction;
    gCalculateCombinedRestitutionCallback = CombineRestitution;
    btSetCustomEnterProfileZoneFunc([](const char*) {}); // profiling costs more than it is worth
    btSetCustomLeaveProfileZoneFunc([] {});
}

template <class T> bool PhysWorld::Impl::Postpone(T* object, PhysWorld& owner)
{
    if (isStepping) {
        // The held reference keeps the object alive until the queue runs. Remove is then called
        // again in full, so a second request for an object that is already gone does nothing.
        postponed.emplace_back([&owner, held = BFRef<T>(object)] { owner.Remove(held.Get()); });
    }
    return isStepping;
}

// Impl reads the gravity from mInfo while it is built, so mInfo must stay declared ahead of mImpl.
PhysWorld::PhysWorld(const PhysWorldInfo& info) : mInfo(info), mImpl(std::make_unique<Impl>(*this)) {}

PhysWorld::~PhysWorld()
{
    const auto removeAll = [this](auto& list) {
        // Each Remove shortens the list. During a step it would only be queued and this loop would
        // not end, so a world must not be destroyed while stepping.
        while (!list.empty()) {
            Remove(list.back().Get());
        }
    };
    removeAll(mImpl->actions);
    removeAll(mImpl->constraints);
    removeAll(mImpl->bodies);
    removeAll(mImpl->phantomList);
}

void PhysWorld::SetFilter(PhysGroupFilter* filter)
{
    mFilter = filter;
}

// Made on first use and never added to the world, so it has no mWorld. Constraints can still be
// tied to it, because Add accepts fixed bodies from outside.
PhysBody* PhysWorld::GetFixedBody()
{
    if (!mImpl->fixedBody) {
        const auto shape = BFRef<PhysSphere>::Take(new PhysSphere(0.01f));
        PhysBodyInfo info;
        info.shape = shape.Get();
        info.motion = PhysMotion::Fixed;
        mImpl->fixedBody = BFRef<PhysBody>::Take(new PhysBody(info));
    }
    return mImpl->fixedBody.Get();
}

void PhysWorld::Add(PhysBody* body)
{
    if (!body->mWorld) {
        body->mWorld = this;
        mImpl->bodies.emplace_back(body);
        // The group and mask set no limits of their own, as Impl::Filter decides instead.
        mImpl->world.addRigidBody(BodyImpl(*body).body.get(), 1, -1);
    }
}

void PhysWorld::Remove(PhysBody* body)
{
    if (body->mWorld != this || mImpl->Postpone(body, *this)) {
        return;
    }
    // Our list may own the last reference, and the body is still needed for TellRemoved.
    const BFRef<PhysBody> held = body;
    const auto constraints = mImpl->constraints; // copied, because those of this body are removed, too
    // Constraints must go first, as Bullet's hold references to the body.
    for (const BFRef<PhysConstraint>& constraint : constraints) {
        if (constraint->mBodyA == body || constraint->mBodyB == body) {
            Remove(constraint.Get());
        }
    }
    // Has to come before removeRigidBody, which clears the body's pairs.
    PhysWakeNeighbours(*body);
    mImpl->world.removeRigidBody(BodyImpl(*body).body.get());
    body->mWorld = nullptr;
    Take(mImpl->bodies, body);
    body->TellRemoved();
}

void PhysWorld::Add(PhysPhantom* phantom)
{
    if (!phantom->mWorld) {
        phantom->mWorld = this;
        mImpl->phantomList.emplace_back(phantom);
        const PhysBounds& bounds = PhantomImpl(*phantom).bounds;
        PhantomImpl(*phantom).node =
            mImpl->phantoms.insert(btDbvtVolume::FromMM(bounds.least, bounds.most), phantom);
        phantom->UpdateOverlaps();
    }
}

void PhysWorld::Remove(PhysPhantom* phantom)
{
    if (phantom->mWorld != this || mImpl->Postpone(phantom, *this)) {
        return;
    }
    const BFRef<PhysPhantom> held = phantom;
    phantom->LeaveOverlaps([](PhysPhantom*) { return true; });
    // The node is gone after this, so the phantom must not keep its pointer.
    mImpl->phantoms.remove(std::exchange(PhantomImpl(*phantom).node, nullptr));
    phantom->mWorld = nullptr;
    Take(mImpl->phantomList, phantom);
}

void PhysWorld::Add(PhysConstraint* constraint)
{
    const auto isThere = [this](const PhysBody& body) {
        return body.mWorld == this || body.GetMotion() == PhysMotion::Fixed;
    };
    // A constraint whose bodies aren't ready is left out without notice. Its mWorld then stays
    // null, which tells the caller.
    if (!constraint->mWorld && isThere(*constraint->mBodyA) && isThere(*constraint->mBodyB)) {
        constraint->mWorld = this;
        mImpl->constraints.emplace_back(constraint);
        // False lets the two linked bodies go on colliding with each other.
        mImpl->world.addConstraint(constraint->GetImpl().constraint.get(), false);
    }
}

void PhysWorld::Remove(PhysConstraint* constraint)
{
    if (constraint->mWorld == this && !mImpl->Postpone(constraint, *this)) {
        mImpl->world.removeConstraint(constraint->GetImpl().constraint.get());
        constraint->mWorld = nullptr;
        Take(mImpl->constraints, constraint);
    }
}

void PhysWorld::Add(PhysAction* action)
{
    // Nothing checks for duplicates: an action added twice is applied twice per step, and Remove
    // takes out one entry.
    mImpl->actions.emplace_back(action);
}

void PhysWorld::Remove(PhysAction* action)
{
    if (!mImpl->Postpone(action, *this)) {
        Take(mImpl->actions, action);
    }
}

void PhysWorld::Step(float dt)
{
    Impl& impl = *mImpl;
    impl.isStepping = true;
    ++impl.stepCount;
    for (std::size_t i = 0; i < impl.actions.size(); ++i) { // before the solver, which clears their forces
        // An action may add others and so move the list's memory, hence the index and the
        // reference held during the call.
        BFRef(impl.actions[i])->Apply(*this, dt);
    }
    for (const BFRef<PhysBody>& body : impl.bodies) {
        PhysBodyImpl& state = BodyImpl(*body);
        // SweepBody later measures the move of this step from here.
        state.before = state.body->getWorldTransform().getOrigin();
        if (state.IsMoving() && state.body->isActive()) {
            btRigidBody& bullet = *state.body;
            // Damping 2 with a step of 0.02 keeps 0.96 of the velocity. The lower bound stops
            // strong damping from turning the body round.
            bullet.setLinearVelocity(bullet.getLinearVelocity() *
                                     std::max(0.0f, 1 - state.linearDamping * dt));
            bullet.setAngularVelocity(bullet.getAngularVelocity() *
                                      std::max(0.0f, 1 - state.angularDamping * dt));
        }
    }
    // With 0 substeps Bullet takes exactly one step of length dt instead of cutting time into
    // fixed pieces.
    impl.world.stepSimulation(dt, 0);
    for (std::size_t i = 0; i < impl.bodies.size(); ++i) { // listeners may add more
        SweepBody(*BFRef(impl.bodies[i]), dt);
    }
    // Must come before the queue runs, or each removal would be postponed again.
    impl.isStepping = false;
    for (const auto& removal : std::exchange(impl.postponed, {})) {
        removal();
    }
}

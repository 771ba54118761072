/*
 * Moves phantoms, keeps track of which of them overlap, and answers overlap, distance and sweep
 * queries for them. Each change of place or shape recomputes the world bounds and ends in
 * UpdateOverlaps, which updates the tree and tells both phantoms of a pair about overlaps that
 * begin or end. The queries first ask the world for objects near a box, then go through pairs of
 * leaves, one from the phantom and one from the object, and pass hits to a collector whose limit
 * may shrink as they arrive. Tracked overlaps go by boxes alone; only the queries look at the
 * shapes.
 */
#include "platform/physics/PhysImpl.h"

#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btPointCollector.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>

#include <algorithm>

namespace {

void Enter(PhysPhantom& holder, PhysPhantom& other, bool isKept)
{
    // Both lists change together, here and in Forget: whatever is in one phantom's "inside" has
    // that phantom among its "holders".
    if (isKept) {
        PhantomImpl(holder).inside.push_back(&other);
        PhantomImpl(other).holders.push_back(&holder);
    }
}

void Forget(PhysPhantom& holder, PhysPhantom& other)
{
    std::erase(PhantomImpl(holder).inside, &other);
    std::erase(PhantomImpl(other).holders, &holder);
}

struct PairResult {
    float distance;
    btVector3 normal, point; // both on the second shape
};

std::optional<PairResult> FindClosest(const btConvexShape& a, const btTransform& atA, const btConvexShape& b,
                                      const btTransform& atB, float limit)
{
    btVoronoiSimplexSolver simplex;
    btGjkEpaPenetrationDepthSolver depth;
    btGjkPairDetector detector(&a, &b, &simplex, &depth);
    btGjkPairDetector::ClosestPointInput input;
    input.m_transformA = atA;
    input.m_transformB = atB;
    // Bullet searches between the shapes without their margins, so the margins are added to the
    // reach. With a limit of 0.1 and margins of 0.04 each, the cores may be 0.18 apart.
    const float reach = limit + a.getMargin() + b.getMargin();
    input.m_maximumDistanceSquared = reach * reach;
    btPointCollector result;
    detector.getClosestPoints(input, result, nullptr);
    // The reach is wider than the limit, so the distance with margins is checked again. It is
    // negative for shapes that penetrate, and a limit of 0 therefore keeps only those that touch
    // or overlap.
    if (!result.m_hasResult || result.m_distance > limit) {
        return std::nullopt;
    }
    return PairResult{result.m_distance, result.m_normalOnBInWorld, result.m_pointInWorld};
}

// One leaf of a phantom against one of another object.
struct LeafPair {
    // These are references, so a LeafPair must not outlive the leaves and frames it is made from.
    // The phantom's own leaf has to be convex, as GetConvex casts without checking.
    const PhysLeaf& mine;
    const btTransform& myFrame;
    PhysCollidable& object;
    const PhysLeaf& other;
    const btTransform& frame;

    void AddClosest(PhysHitCollector& out) const
    {
        const btTransform atMine = myFrame * mine.at, atOther = frame * other.at;
        const btConvexShape& shape = *mine.GetConvex();
        const auto test = [&](const btConvexShape& against, int triangle) {
            // Reads the limit anew for each test, so a collector that lowers it after a hit also
            // narrows the search among the remaining triangles.
            const auto found = FindClosest(shape, atMine, against, atOther, out.mLimit);
            if (found) {
                PhysHit hit = other.MakeHit(object, frame, triangle);
                hit.fraction = found->distance;
                hit.normal = FromBt(found->normal);
                hit.point = FromBt(found->point);
                out.AddHit(hit);
            }
        };
        if (!other.GetMesh()) {
            test(*other.GetConvex(), -1);
            return;
        }
        struct Triangles : btTriangleCallback {
            explicit Triangles(decltype(test)& call) : mTest(call) {}
            void processTriangle(btVector3* corners, int, int triangle) override
            {
                btTriangleShape face(corners[0], corners[1], corners[2]);
                // Without this, the default margin of a Bullet shape would thicken the triangle
                // and make distances too small.
                face.setMargin(0);
                mTest(face, triangle);
            }
            decltype(test)& mTest;
        } triangles(test);
        // After a penetrating hit the limit may be negative. It must not shrink the box then, or
        // triangles that are penetrated more deeply could be missed.
        const float reach = std::max(out.mLimit, 0.0f);
        const btVector3 room(reach, reach, reach);
        btVector3 low, high;
        // The tree is searched in the mesh's own space, so the box is that of the phantom's leaf
        // as seen from the mesh.
        shape.getAabb(atOther.inverse() * atMine, low, high);
        static_cast<btBvhTriangleMeshShape*>(other.GetBullet())
            ->processAllTriangles(&triangles, low - room, high + room);
    }

    bool Touches() const
    {
        struct Any : PhysHitCollector {
            void AddHit(const PhysHit&) override { mIsHit = true; }
            bool mIsHit = false;
        } any;
        // The default limit of 1 would also count shapes that are merely near.
        any.mLimit = 0;
        AddClosest(any);
        return any.mIsHit;
    }
};

} // namespace

PhysPhantom::PhysPhantom(PhysShape* shape, std::uint32_t filterWord, const PhysTransform& at)
    : PhysCollidable(shape, filterWord, true)
{
    // The setters work on mImpl, so it has to exist first. The node is still null, so
    // UpdateOverlaps returns early and calls no virtual method during construction.
    mImpl = std::make_unique<PhysPhantomImpl>();
    SetTransform(at);
}

PhysPhantom::PhysPhantom(const BFBox& box, std::uint32_t filterWord)
    : PhysCollidable(nullptr, filterWord, true)
{
    // A phantom made from a box has no leaves: it has overlaps, but distance and sweep queries
    // find nothing for it.
    mImpl = std::make_unique<PhysPhantomImpl>();
    SetBox(box);
}

PhysPhantom::~PhysPhantom() = default;

void PhysPhantom::SetShape(PhysShape* shape)
{
    mShape = shape;
    // Rebuilds the leaves and bounds from the new shape, and updates the overlaps if the phantom
    // is in a world.
    SetTransform(GetTransform());
}

void PhysPhantom::SetTransform(const PhysTransform& at)
{
    PhysPhantomImpl& impl = PhantomImpl(*this);
    impl.frame = ToBt(at);
    impl.leaves = PhysGetLeaves(GetShape()); // the shape may have been resized
    // Back to the inverted, empty bounds, so that the first leaf sets them and nothing of the old
    // place remains.
    impl.bounds = {};
    for (const PhysLeaf& leaf : impl.leaves) {
        impl.bounds.Add(leaf, impl.frame);
    }
    UpdateOverlaps();
}

void PhysPhantom::SetBox(const BFBox& box)
{
    PhysPhantomImpl& impl = PhantomImpl(*this);
    impl.frame.setIdentity();
    impl.frame.setOrigin(ToBt(box.GetCenter()));
    impl.bounds = {ToBt(box.min), ToBt(box.max)};
    UpdateOverlaps();
}

void PhysPhantom::UpdateOverlaps()
{
    PhysPhantomImpl& impl = PhantomImpl(*this);
    // Without a node the phantom isn't in the world's tree, and mWorld may not be used.
    if (!impl.node) {
        return;
    }
    btDbvtVolume volume = btDbvtVolume::FromMM(impl.bounds.least, impl.bounds.most);
    mWorld->GetImpl().phantoms.update(impl.node, volume);

    const std::vector<PhysCollidable*> near = mWorld->QueryBox(GetBox());
    const auto isFar = [&near](PhysPhantom* other) { return std::ranges::count(near, other) == 0; };
    // Ended overlaps are reported before new ones. Only distance counts here: a changed filter
    // word doesn't end an overlap that is kept.
    LeaveOverlaps(isFar);
    for (PhysCollidable* const object : near) {
        if (object == this || !object->IsPhantom() ||
            !CanCollide(*mWorld, GetFilterWord(), object->GetFilterWord())) {
            continue;
        }
        auto& other = static_cast<PhysPhantom&>(*object);
        // The two directions are independent. If this phantom keeps the other but not the reverse,
        // the next move calls only the other's OnOverlapAdded again. The callback runs before the
        // pair is entered in the lists.
        if (std::ranges::count(impl.inside, &other) == 0) {
            Enter(*this, other, OnOverlapAdded(other));
        }
        if (std::ranges::count(impl.holders, &other) == 0) {
            Enter(other, *this, other.OnOverlapAdded(*this));
        }
    }
}

void PhysPhantom::LeaveOverlaps(const std::function<bool(PhysPhantom*)>& hasLeft)
{
    const auto inside = PhantomImpl(*this).inside, holders = PhantomImpl(*this).holders; // both may change
    for (PhysPhantom* const other : inside) {
        if (hasLeft(other)) {
            // Forgotten before the callback, which thus finds the lists already without the pair.
            Forget(*this, *other);
            OnOverlapRemoved(*other);
        }
    }
    for (PhysPhantom* const other : holders) {
        if (hasLeft(other)) {
            Forget(*other, *this);
            other->OnOverlapRemoved(*this);
        }
    }
}

void PhysPhantom::GetClosestPoints(PhysHitCollector& out, PhysCollidable* only)
{
    const PhysPhantomImpl& impl = PhantomImpl(*this);
    const auto test = [&](PhysCollidable& object) {
        const btTransform frame = object.GetImpl().GetFrame();
        for (const PhysLeaf& other : object.GetImpl().leaves) {
            // The collector alone chooses here; the world's filter isn't asked. A child's own
            // filter word takes precedence over the object's.
            if (out.AcceptLeaf(object, other.child, other.word.value_or(object.GetFilterWord()))) {
                for (const PhysLeaf& mine : impl.leaves) {
                    LeafPair{mine, impl.frame, object, other, frame}.AddClosest(out);
                }
            }
        }
    };
    // A given object is tested however far away it is, without AcceptObject and without using the
    // world.
    if (only) {
        test(*only);
        return;
    }
    // The box is widened by the limit, as objects outside the bounds can still be close enough.
    // One query is enough, since a limit that falls later only needs fewer objects.
    for (PhysCollidable* const object : mWorld->QueryBox(impl.bounds.ToBox(std::max(out.mLimit, 0.0f)))) {
        if (object != this && out.AcceptObject(*object)) {
            test(*object);
        }
    }
}

void PhysPhantom::GetOverlaps(PhysHitCollector& out, bool exact)
{
    const PhysPhantomImpl& impl = PhantomImpl(*this);
    for (PhysCollidable* const object : mWorld->QueryBox(GetBox())) {
        if (object == this || !out.AcceptObject(*object)) {
            continue;
        }
        const btTransform frame = object->GetImpl().GetFrame();
        for (const PhysLeaf& other : object->GetImpl().leaves) {
            // Unlike the other two queries, this one asks the world's filter about each leaf and
            // not the collector's AcceptLeaf.
            if (!CanCollide(*mWorld, GetFilterWord(), other.word.value_or(object->GetFilterWord()))) {
                continue;
            }
            const auto touches = [&](const PhysLeaf& mine) {
                return LeafPair{mine, impl.frame, *object, other, frame}.Touches();
            };
            // Without "exact", or for a phantom without leaves, an object near the box reports all
            // leaves that the filter allows, even those that lie outside it.
            if (!exact || impl.leaves.empty() || std::ranges::any_of(impl.leaves, touches)) {
                PhysHit hit = other.MakeHit(*object, frame);
                // No contact is computed, so the leaf's own position serves as the point.
                hit.point = hit.leafAt.position;
                out.AddHit(hit);
            }
        }
    }
}

void PhysPhantom::CastLinear(const BFVector3& to, PhysHitCollector& out)
{
    struct Result : btCollisionWorld::ConvexResultCallback {
        Result(PhysCollidable& owner, const PhysLeaf& hitLeaf, const btTransform& at,
               PhysHitCollector& collector)
            : object(owner), leaf(hitLeaf), frame(at), hits(collector)
        {
            // Fractions run from 0 at the start to 1 at the end of the sweep, so a larger limit is
            // cut to 1. Each pair of leaves starts from the collector's current limit, which
            // carries a closer hit over to the next pair.
            m_closestHitFraction = std::min(1.0f, hits.mLimit);
        }
        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isNormalInWorld) override
        {
            const bool hasTriangle = leaf.GetMesh() && result.m_localShapeInfo;
            PhysHit hit =
                leaf.MakeHit(object, frame, hasTriangle ? result.m_localShapeInfo->m_triangleIndex : -1);
            hit.fraction = result.m_hitFraction;
            hit.normal = FromBt(isNormalInWorld ? result.m_hitNormalLocal
                                                : frame.getBasis() * result.m_hitNormalLocal);
            // Bullet gives this point in world space, in spite of the field's name.
            hit.point = FromBt(result.m_hitPointLocal);
            hits.AddHit(hit);
            // Bullet goes on with the returned fraction: a closest-hit collector cuts the sweep
            // short, while one that leaves its limit alone gets further hits.
            return m_closestHitFraction = std::min(1.0f, hits.mLimit);
        }
        PhysCollidable& object;
        const PhysLeaf& leaf;
        const btTransform& frame;
        PhysHitCollector& hits;
    };

    const PhysPhantomImpl& impl = PhantomImpl(*this);
    // The target is a position for the phantom's origin, not an offset. From x = 1 to x = 4 the
    // move is 3, and bounds from 0 to 2 grow to 0 to 5.
    const btVector3 move = ToBt(to) - impl.frame.getOrigin();
    PhysBounds swept = impl.bounds;
    swept.least.setMin(impl.bounds.least + move);
    swept.most.setMax(impl.bounds.most + move);
    // Bullet wants a collision object to name in its results, but Result reports its own object,
    // so an empty one will do.
    btCollisionObject probe;
    for (PhysCollidable* const object : mWorld->QueryBox(swept.ToBox())) {
        if (object == this || !out.AcceptObject(*object)) {
            continue;
        }
        const btTransform frame = object->GetImpl().GetFrame();
        for (const PhysLeaf& other : object->GetImpl().leaves) {
            if (!out.AcceptLeaf(*object, other.child, other.word.value_or(object->GetFilterWord()))) {
                continue;
            }
            for (const PhysLeaf& mine : impl.leaves) {
                const btTransform start = impl.frame * mine.at;
                btTransform end = start;
                // Only the origin moves, so the leaf keeps its rotation throughout the sweep.
                end.setOrigin(start.getOrigin() + move);
                Result result(*object, other, frame, out);
                btCollisionWorld::objectQuerySingle(mine.GetConvex(), start, end, &probe, other.GetBullet(),
                                                    frame * other.at, result, 0);
            }
        }
    }
}

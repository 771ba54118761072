/*
 * Casts rays at one object or at the whole world, and lists the objects whose bounds meet a box.
 * For a world ray, Bullet's broadphase yields the bodies and a separate tree the phantoms; the
 * collector may refuse each of them before its leaves are tested. Each leaf gets the ray clipped
 * to its surroundings and moved into its own frame, where an exact formula, Bullet's convex test
 * or the mesh's triangle search finds the hit. Fractions are then mapped back to the whole ray.
 * The collector's mLimit is shared by all these tests: it bounds how far along the ray a hit still
 * counts.
 */
#include "platform/physics/PhysImpl.h"

#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <algorithm>

namespace {

struct RayPart { // fractions of the ray
    float start = 0, end = 1;

    // Clips the ray to a box: testing only the part near an object keeps long rays precise.
    bool Clip(const btVector3& from, const btVector3& way, const btVector3& low, const btVector3& high)
    {
        for (int i = 0; i < 3; ++i) {
            // A ray parallel to this pair of faces can't be divided by its way; it either lies
            // between them or misses the box.
            if (std::abs(way[i]) < 1e-12f) {
                if (from[i] < low[i] || from[i] > high[i]) {
                    return false;
                }
                continue;
            }
            const float a = (low[i] - from[i]) / way[i], b = (high[i] - from[i]) / way[i];
            // The way can be negative, so a and b come in either order. With from 0, way 10 and a
            // box from 2 to 4, the part shrinks to 0.2 to 0.4.
            start = std::max(start, std::min(a, b));
            end = std::min(end, std::max(a, b));
        }
        // An empty part counts as a miss, which also spares the callers a ray of no length.
        return start < end;
    }
};

struct SimpleHit {
    float fraction;
    btVector3 normal;
};
using OptionalHit = std::optional<SimpleHit>;

// Exact ray tests for simple shapes, in their own frame: Bullet's miss when a ray starts close to the shape.
// A ray that starts inside hits nothing.
OptionalHit HitSphere(const btVector3& centre, float radius, const btVector3& from, const btVector3& way)
{
    const btVector3 offset = from - centre;
    // These solve a * t * t + 2 * b * t + c = 0 for the fraction t at which the ray is one radius
    // from the centre. With radius 1, from -3 and way 4 along x, a is 16, b is -12 and c is 8, so
    // root is 16 and the fraction (12 - 4) / 16 = 0.5, at x = -1.
    const float a = way.length2(), b = offset.dot(way), c = offset.length2() - radius * radius;
    const float root = b * b - a * c;
    // In turn: the start is inside, the ray leads away from the centre, or its line misses. A way
    // of zero gives b = 0 and ends here, too, before the division by a.
    if (c <= 0 || b >= 0 || root < 0) {
        return std::nullopt;
    }
    const float fraction = (-b - std::sqrt(root)) / a;
    return fraction <= 1 ? OptionalHit({fraction, (offset + way * fraction) / radius}) : std::nullopt;
}

OptionalHit HitBox(const btVector3& half, const btVector3& from, const btVector3& way)
{
    // Start begins far below zero so that a ray from inside the box ends with a negative start and
    // is refused. End begins at 1, which refuses a box beyond the ray's end.
    float start = -BT_LARGE_FLOAT, end = 1;
    int axis = -1;
    for (int i = 0; i < 3; ++i) {
        if (std::abs(way[i]) < 1e-12f) {
            if (std::abs(from[i]) > half[i]) {
                return std::nullopt;
            }
            continue;
        }
        const float a = (-half[i] - from[i]) / way[i], b = (half[i] - from[i]) / way[i];
        if (std::min(a, b) > start) {
            // The face entered last is where the ray gets into the box, so its axis gives the
            // normal. With half 1, from -3 and way 4 along x, start is 0.5 and the normal points
            // to -x.
            start = std::min(a, b);
            axis = i;
        }
        end = std::min(end, std::max(a, b));
    }
    if (axis < 0 || start < 0 || start > end) {
        return std::nullopt;
    }
    btVector3 normal(0, 0, 0);
    normal[axis] = way[axis] > 0 ? -1.0f : 1.0f;
    return SimpleHit{start, normal};
}

OptionalHit HitCapsule(float radius, float half, const btVector3& from, const btVector3& way) // along z
{
    // The point of the capsule's middle line nearest to the start. Testing the sphere around it
    // refuses starts anywhere inside, which the parts below can't do alone: a ray from the middle
    // of the cylinder would hit an end sphere.
    const btVector3 core(0, 0, std::clamp(from.z(), -half, half));
    if (from.distance2(core) <= radius * radius) {
        return std::nullopt;
    }
    OptionalHit best;
    const auto keep = [&best](const OptionalHit& hit) {
        if (hit && (!best || hit->fraction < best->fraction)) {
            best = hit;
        }
    };
    // The same equation as in HitSphere, but only in x and y, for an endless cylinder around z.
    const float a = way.x() * way.x() + way.y() * way.y(), b = from.x() * way.x() + from.y() * way.y(),
                c = from.x() * from.x() + from.y() * from.y() - radius * radius, root = b * b - a * c;
    // A ray along z has no such crossing and can only meet the ends.
    if (a > 1e-12f && root >= 0) {
        const float fraction = (-b - std::sqrt(root)) / a;
        const btVector3 point = from + way * fraction;
        // The endless cylinder can be crossed behind the start or past the ends, so both the
        // fraction and z are checked here.
        if (fraction >= 0 && fraction <= 1 && std::abs(point.z()) <= half) {
            keep(SimpleHit{fraction, btVector3(point.x(), point.y(), 0) / radius});
        }
    }
    // Whole spheres serve as the ends. Their inner halves do no harm, as a ray from outside meets
    // the capsule's surface before them and the nearest hit is kept.
    keep(HitSphere({0, 0, -half}, radius, from, way));
    keep(HitSphere({0, 0, half}, radius, from, way));
    return best;
}

OptionalHit HitHull(btCollisionShape& shape, const btVector3& from, const btVector3& way)
{
    btTransform start = btTransform::getIdentity(), end = start;
    start.setOrigin(from);
    end.setOrigin(from + way);
    // Bullet records this object with a hit, and hasHit checks that record, so an object must be
    // passed although only the shape matters. Its transform is the identity, which leaves the
    // normal in the shape's frame.
    btCollisionObject probe;
    btCollisionWorld::ClosestRayResultCallback result(start.getOrigin(), end.getOrigin());
    btCollisionWorld::rayTestSingle(start, end, &probe, &shape, btTransform::getIdentity(), result);
    return result.hasHit() ? OptionalHit({result.m_closestHitFraction, result.m_hitNormalWorld})
                           : std::nullopt;
}

OptionalHit HitSimple(const PhysLeaf& leaf, const btVector3& from, const btVector3& way)
{
    switch (leaf.shape->GetKind()) {
    case PhysShapeKind::Sphere:
        return HitSphere({0, 0, 0}, static_cast<PhysSphere*>(leaf.shape)->GetRadius(), from, way);
    case PhysShapeKind::Box:
        return HitBox(ToBt(static_cast<PhysBox*>(leaf.shape)->GetHalf()), from, way);
    case PhysShapeKind::Capsule:
        return HitCapsule(static_cast<PhysCapsule*>(leaf.shape)->GetRadius(),
                          static_cast<btCapsuleShape*>(leaf.GetBullet())->getHalfHeight(), from, way);
    default:
        return HitHull(*leaf.GetBullet(), from, way);
    }
}

// The way keeps its full length, so from + way * fraction is a point of the ray for fractions from
// 0 to 1.
struct Ray {
    btVector3 from, way;
    std::uint32_t word;
    PhysHitCollector& out;

    void TestLeaf(PhysCollidable& object, const PhysLeaf& leaf, const btTransform& frame) const;
    void TestObject(PhysCollidable& object) const;
};

void Ray::TestLeaf(PhysCollidable& object, const PhysLeaf& leaf, const btTransform& frame) const
{
    // A wall between two rooms has a face for each in the same place. A ray hits the one that faces it, even
    // if that lies slightly behind the back of the other.
    constexpr float kSamePlace = 0.001f;
    const btTransform at = frame * leaf.at;
    // Hulls go through Bullet's own test, so the ray gets more room to start away from them,
    // unless it begins nearer itself.
    const float space = leaf.shape->GetKind() == PhysShapeKind::Hull ? 1.0f : 0.01f;
    const btVector3 room(space, space, space);
    btVector3 low, high;
    leaf.GetBullet()->getAabb(at, low, high);
    RayPart part{0, std::min(1.0f, out.mLimit)};
    if (!part.Clip(from, way, low - room, high + room)) {
        return;
    }
    const btTransform inverse = at.inverse();
    const btVector3 start = inverse * (from + way * part.start), end = inverse * (from + way * part.end);
    const auto add = [&](float fraction, const btVector3& normal, int triangle) {
        const bool isBack = normal.dot(end - start) > 0;
        PhysHit hit = leaf.MakeHit(object, frame, triangle);
        // Turns a fraction of the clipped part into one of the whole ray: halfway through a part
        // from 0.4 to 0.6 is 0.5.
        hit.fraction = part.start + fraction * (part.end - part.start);
        hit.normal = FromBt(at.getBasis() * (isBack ? -normal : normal));
        hit.point = FromBt(from + way * hit.fraction);
        // A hit on a back counts as slightly farther away. On a ray of length 10, one at 0.5 is
        // treated as 0.5001, so a front at 0.50005 is still within the limit.
        const float least = isBack ? std::min(hit.fraction + kSamePlace / way.length(), 1.0f) : hit.fraction;
        if (least <= out.mLimit) {
            out.AddHit(hit);
            // Raises the limit again if the collector has cut it to the hit itself, to leave that
            // front its chance.
            out.mLimit = std::max(out.mLimit, least);
        }
    };
    if (!leaf.GetMesh()) {
        if (const OptionalHit hit = HitSimple(leaf, start, end - start)) {
            add(hit->fraction, hit->normal, -1);
        }
        return;
    }
    struct Triangles : btTriangleRaycastCallback {
        // Without this flag Bullet turns the normal towards the ray, and add could no longer tell
        // a back from a front.
        Triangles(const btVector3& a, const btVector3& b, decltype(add)& call)
            : btTriangleRaycastCallback(a, b, kF_KeepUnflippedNormal), mAdd(call)
        {
        }
        btScalar reportHit(const btVector3& normal, btScalar fraction, int, int triangle) override
        {
            mAdd(fraction, normal, triangle);
            // Bullet skips triangles beyond the returned fraction, so it gets the same slack, here
            // as a share of the clipped ray.
            return std::min(fraction + kSamePlace / m_from.distance(m_to), 1.0f);
        }
        decltype(add)& mAdd;
    } triangles(start, end, add);
    static_cast<btBvhTriangleMeshShape*>(leaf.GetBullet())->performRaycast(&triangles, start, end);
}

void Ray::TestObject(PhysCollidable& object) const
{
    const btTransform frame = object.GetImpl().GetFrame();
    if (const PhysShape* const shape = object.GetShape(); shape && !shape->GetRayChildren().empty()) {
        btTransform offset = frame;
        // The offset is given in the object's frame and so turns with it.
        offset.setOrigin(frame * ToBt(shape->GetRayOffset()));
        int index = 0;
        for (const PhysShape::RayChild& child : shape->GetRayChildren()) {
            if (!(child.mask & word)) {
                for (PhysLeaf& leaf : PhysGetLeaves(child.shape.Get())) {
                    // Hits then name the ray child, not a place in some list below it.
                    leaf.child = index;
                    TestLeaf(object, leaf, offset);
                }
            }
            // Skipped children are counted as well, so the index fits GetRayChildren.
            ++index;
        }
        return;
    }
    for (const PhysLeaf& leaf : object.GetImpl().leaves) {
        // A leaf without a word of its own is judged by the word of its object.
        if (out.AcceptLeaf(object, leaf.child, leaf.word.value_or(object.GetFilterWord()))) {
            TestLeaf(object, leaf, frame);
        }
    }
}

// Calls the visitor for each body or phantom that Bullet finds.
template <class Visitor> struct EachBody : btBroadphaseRayCallback {
    explicit EachBody(const Visitor& call) : mVisit(call) {}
    bool process(const btBroadphaseProxy* proxy) override
    {
        mVisit(GetBody(proxy));
        return true;
    }
    const Visitor& mVisit;
};

template <class Visitor> struct EachPhantom : btDbvt::ICollide {
    explicit EachPhantom(const Visitor& call) : mVisit(call) {}
    // The data is the pointer that PhysWorld::Add gave to the tree, so it must be cast back to
    // that same type.
    void Process(const btDbvtNode* node) override { mVisit(*static_cast<PhysPhantom*>(node->data)); }
    const Visitor& mVisit;
};

} // namespace

// Goes straight to the object's leaves: neither the trees nor AcceptObject are asked.
void PhysWorld::CastRay(PhysCollidable& only, const BFVector3& from, const BFVector3& to, std::uint32_t word,
                        PhysHitCollector& out)
{
    Ray{ToBt(from), ToBt(to - from), word, out}.TestObject(only);
}

void PhysWorld::CastRay(const BFVector3& from, const BFVector3& to, std::uint32_t word, PhysHitCollector& out)
{
    const Ray ray{ToBt(from), ToBt(to - from), word, out};
    const auto visit = [&ray](PhysCollidable& object) {
        if (ray.out.AcceptObject(object)) {
            ray.TestObject(object);
        }
    };
    EachBody bodies(visit);
    for (int i = 0; i < 3; ++i) {
        // Bullet's tree walk expects these values ready in the callback. A way of (2, 0, -4) gives
        // 0.5, a huge number and -0.25, with only the last sign set.
        bodies.m_rayDirectionInverse[i] = ray.way[i] == 0 ? BT_LARGE_FLOAT : 1 / ray.way[i];
        bodies.m_signs[i] = bodies.m_rayDirectionInverse[i] < 0;
    }
    bodies.m_lambda_max = 1; // the direction has the ray's length
    mImpl->broadphase.rayTest(ray.from, ToBt(to), bodies);
    EachPhantom phantoms(visit);
    btDbvt::rayTest(mImpl->phantoms.m_root, ray.from, ToBt(to), phantoms);
}

// Bodies come first, then phantoms. Boxes that merely touch count, and no filter is applied.
std::vector<PhysCollidable*> PhysWorld::QueryBox(const BFBox& box) const
{
    std::vector<PhysCollidable*> found;
    const btVector3 low = ToBt(box.min), high = ToBt(box.max);
    const auto add = [&](PhysCollidable& object) {
        const PhysBounds bounds = object.GetImpl().GetBounds(); // the trees store larger ones
        if (TestAabbAgainstAabb2(low, high, bounds.least, bounds.most)) {
            found.push_back(&object);
        }
    };
    EachBody bodies(add);
    mImpl->broadphase.aabbTest(low, high, bodies);
    EachPhantom phantoms(add);
    mImpl->phantoms.collideTV(mImpl->phantoms.m_root, btDbvtVolume::FromMM(low, high), phantoms);
    return found;
}

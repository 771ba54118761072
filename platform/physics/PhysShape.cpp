/*
 * Builds Bullet's shapes and flattens trees of shapes into leaves. Simple shapes keep a Bullet
 * shape and its local placement in their Impl, while lists and placed shapes only refer to others.
 * PhysGetLeaves walks such a tree and multiplies the transforms on the way down, so each leaf
 * holds its full placement in the object's frame. Bounds and hits are then worked out from the
 * leaves, given the object's own frame.
 */
#include "platform/physics/PhysImpl.h"

namespace {

// The outermost list decides the child index, and lists inside it pass it on: a list of A and a
// list of B and C gives A 0 and both others 1. Filter words go the other way, as the innermost one
// that isn't 0 wins.
void AddLeaves(PhysShape* shape, const btTransform& at, int child, std::optional<std::uint32_t> word,
               std::vector<PhysLeaf>& out)
{
    if (shape->GetKind() == PhysShapeKind::List) {
        int index = 0;
        for (const PhysList::Child& item : static_cast<PhysList*>(shape)->GetChildren()) {
            const auto childWord = item.filterWord != 0 ? std::optional(item.filterWord) : word;
            AddLeaves(item.shape.Get(), at, child < 0 ? index++ : child, childWord, out);
        }
    } else if (shape->GetKind() == PhysShapeKind::Placed) {
        const auto& placed = *static_cast<PhysPlaced*>(shape);
        AddLeaves(placed.GetChild(), at * ToBt(placed.GetTransform()), child, word, out);
    } else {
        // The local transform comes last, as it takes Bullet's shape into the frame of ours, for
        // example a capsule along z to its two points.
        out.push_back({shape, at * shape->GetImpl().local, child, word});
    }
}

// Replaces one of Bullet's shapes in place: it can't be changed, and its users keep the address.
template <class Shape, class... Args> void Remake(std::unique_ptr<btCollisionShape>& shape, Args... args)
{
    // The shape held must be exactly a Shape, since its memory is used again. Settings made after
    // construction, such as a margin, are lost.
    auto* const old = static_cast<Shape*>(shape.get());
    old->~Shape();
    new (old) Shape(args...);
}

} // namespace

// Gives no leaves for null. The leaves hold plain pointers and copied placements, so the shape
// must outlive them, and later changes to a placement need a new call.
std::vector<PhysLeaf> PhysGetLeaves(PhysShape* shape)
{
    std::vector<PhysLeaf> leaves;
    if (shape) {
        AddLeaves(shape, btTransform::getIdentity(), -1, std::nullopt, leaves);
    }
    return leaves;
}

PhysHit PhysLeaf::MakeHit(PhysCollidable& object, const btTransform& frame, int triangle) const
{
    PhysHit hit;
    hit.object = &object;
    hit.leaf = shape;
    hit.leafAt = FromBt(frame * at);
    hit.child = child;
    // Simple shapes pass triangle -1, which leaves the triangle and subpart at their defaults.
    if (const PhysMesh* const mesh = GetMesh(); mesh && triangle >= 0) {
        hit.triangle = triangle;
        hit.subpart = mesh->GetSubpart(triangle);
    }
    return hit;
}

void PhysBounds::Add(const PhysLeaf& leaf, const btTransform& frame)
{
    btVector3 low, high;
    // The box encloses the turned shape along the axes of the outer frame, so it grows and shrinks
    // as the object rotates.
    leaf.GetBullet()->getAabb(frame * leaf.at, low, high);
    least.setMin(low);
    most.setMax(high);
}

BFBox PhysBounds::ToBox(float margin) const
{
    const btVector3 room(margin, margin, margin);
    return {FromBt(least - room), FromBt(most + room)};
}

PhysShape::PhysShape(PhysShapeKind kind) : mImpl(std::make_unique<Impl>()), mKind(kind) {}

PhysShape::~PhysShape() = default;

void PhysShape::SetRayChildren(const BFVector3& offset, std::vector<RayChild> children)
{
    mRayOffset = offset;
    mRayChildren = std::move(children);
}

BFBox PhysShape::GetBox(const PhysTransform& at, float tolerance) const
{
    PhysBounds bounds;
    for (const PhysLeaf& leaf : PhysGetLeaves(const_cast<PhysShape*>(this))) {
        bounds.Add(leaf, ToBt(at));
    }
    return bounds.ToBox(tolerance);
}

PhysSphere::PhysSphere(float radius) : PhysShape(PhysShapeKind::Sphere), mRadius(radius)
{
    mImpl->shape = std::make_unique<btSphereShape>(radius);
}

PhysBox::PhysBox(const BFVector3& half) : PhysShape(PhysShapeKind::Box), mHalf(half)
{
    mImpl->shape = std::make_unique<btBoxShape>(ToBt(half));
}

PhysCapsule::PhysCapsule(const BFVector3& a, const BFVector3& b, float radius)
    : PhysShape(PhysShapeKind::Capsule), mRadius(radius)
{
    // The length doesn't matter, as SetPoints puts the real one in at once; it only needs a shape
    // to replace.
    mImpl->shape = std::make_unique<btCapsuleShapeZ>(radius, 1.0f);
    SetPoints(a, b);
}

void PhysCapsule::SetPoints(const BFVector3& a, const BFVector3& b)
{
    mPointA = a;
    mPointB = b;
    const btVector3 along = ToBt(b - a);
    const float length = along.length();
    // Bullet's length leaves out the round ends. Points (0, 0, 0) and (2, 0, 0) give length 2,
    // origin (1, 0, 0) and a turn from z to x.
    Remake<btCapsuleShapeZ>(mImpl->shape, mRadius, length);
    mImpl->local.setOrigin(ToBt((a + b) * 0.5f));
    // Points that coincide have no direction to divide out, and the capsule is then a sphere.
    mImpl->local.setRotation(length > 1e-6f ? shortestArcQuat(btVector3(0, 0, 1), along / length)
                                            : btQuaternion::getIdentity());
}

PhysHull::PhysHull(std::span<const BFVector4> points) : PhysShape(PhysShapeKind::Hull)
{
    auto hull = std::make_unique<btConvexHullShape>();
    for (const BFVector4& point : points) {
        // False puts off the bounds until all points are in, so recalcLocalAabb must follow.
        hull->addPoint(ToBt(point.XYZ()), false);
    }
    hull->recalcLocalAabb();
    hull->setMargin(0.005f);
    mImpl->shape = std::move(hull);
}

PhysPlaced::PhysPlaced(PhysShape* child, const PhysTransform& at)
    : PhysShape(PhysShapeKind::Placed), mChild(child), mAt(at)
{
}

PhysList::PhysList() : PhysShape(PhysShapeKind::List) {}

void PhysList::Add(PhysShape* child, std::uint32_t filterWord)
{
    mChildren.push_back({child, filterWord});
}

PhysShape* PhysList::GetChild(int index) const
{
    // The -1 of a leaf outside any list is answered with null, like an index past the end.
    const bool isKnown = index >= 0 && std::size_t(index) < mChildren.size();
    return isKnown ? mChildren[std::size_t(index)].shape.Get() : nullptr;
}

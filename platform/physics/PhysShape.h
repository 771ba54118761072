/*
 * Describes the shapes that bodies and phantoms are made of. Simple ones own one Bullet shape,
 * whereas lists and placed shapes hold counted references to others and so form a tree. Users look
 * at the kind and cast to the matching class. Rays can be given a separate set of shapes, which
 * leaves the collision shape as it is.
 */
#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/core/BFCounted.h"
#include "common/code/core/BFQuaternion.h"
#include "common/code/core/BFRef.h"
#include "common/code/core/BFVector4.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

struct PhysTransform {
    BFVector3 position;
    BFQuaternion rotation;
};

// Casts rely on the kind without a further check, so each class must pass its own to the
// constructor.
enum class PhysShapeKind : std::uint8_t { Sphere, Box, Capsule, Hull, Mesh, List, Placed };

// The shape of a body or phantom. Several objects can share one.
class PhysShape : public BFCounted {
public:
    struct RayChild {
        BFRef<PhysShape> shape;
        std::uint32_t mask;
    };
    struct Impl;

    // Defined where Impl is complete, as the unique_ptr needs that to delete it.
    ~PhysShape() override;
    PhysShapeKind GetKind() const { return mKind; }
    std::uint16_t GetUserValue() const { return mUserValue; } // surface material of a simple shape
    void SetUserValue(std::uint16_t value) { mUserValue = value; }
    // Rays test these meshes instead of the shape, except those whose mask shares a bit with the ray's word.
    void SetRayChildren(const BFVector3& offset, std::vector<RayChild> children);
    const std::vector<RayChild>& GetRayChildren() const { return mRayChildren; }
    const BFVector3& GetRayOffset() const { return mRayOffset; }
    BFBox GetBox(const PhysTransform& at, float tolerance) const;
    // Even a const shape hands out a changeable Impl, so constness doesn't protect Bullet's shape.
    Impl& GetImpl() const { return *mImpl; }

protected:
    explicit PhysShape(PhysShapeKind kind);

    std::unique_ptr<Impl> mImpl;

private:
    PhysShapeKind mKind;
    std::uint16_t mUserValue = 0;
    std::vector<RayChild> mRayChildren;
    // In the frame of the object, and applied to all ray children alike.
    BFVector3 mRayOffset;
};

class PhysSphere : public PhysShape {
public:
    explicit PhysSphere(float radius);
    float GetRadius() const { return mRadius; }

private:
    float mRadius;
};

class PhysBox : public PhysShape {
public:
    explicit PhysBox(const BFVector3& half);
    const BFVector3& GetHalf() const { return mHalf; }

private:
    // Measured from the centre: (1, 2, 3) is a box of 2 by 4 by 6.
    BFVector3 mHalf;
};

class PhysCapsule : public PhysShape {
public:
    PhysCapsule(const BFVector3& a, const BFVector3& b, float radius);
    const BFVector3& GetPointA() const { return mPointA; }
    const BFVector3& GetPointB() const { return mPointB; }
    float GetRadius() const { return mRadius; }
    // Changes the capsule for all objects that share it. The radius stays, and so does the address
    // of Bullet's shape.
    void SetPoints(const BFVector3& a, const BFVector3& b);

private:
    BFVector3 mPointA, mPointB;
    float mRadius;
};

class PhysHull : public PhysShape {
public:
    // Only x, y and z of the points are used.
    explicit PhysHull(std::span<const BFVector4> points);
};

// Another shape, moved and rotated.
class PhysPlaced : public PhysShape {
public:
    PhysPlaced(PhysShape* child, const PhysTransform& at);
    PhysShape* GetChild() const { return mChild.Get(); }
    const PhysTransform& GetTransform() const { return mAt; }
    void SetTransform(const PhysTransform& at) { mAt = at; } // applies when its phantom is next moved

private:
    BFRef<PhysShape> mChild;
    PhysTransform mAt;
};

// Children are only ever appended, so an index once handed out stays valid.
class PhysList : public PhysShape {
public:
    struct Child {
        BFRef<PhysShape> shape;
        std::uint32_t filterWord;
    };

    PhysList();
    void Add(PhysShape* child, std::uint32_t filterWord); // filter word 0: the object's own
    PhysShape* GetChild(int index) const;
    const std::vector<Child>& GetChildren() const { return mChildren; }

private:
    std::vector<Child> mChildren;
};

#pragma once

#include "common/code/core/BFMatrix.h"
#include "common/code/core/BFMatrix3.h"
#include "common/code/core/BFSphere.h"

#include <iosfwd>

// A transform between two spaces: uniform scale, then rotation, then translation.
struct BFTransform {
    BFVector3 position;
    BFMatrix3 rotation; // without scale
    float scale = 1;

    BFVector3 TransformVector(const BFVector3& v) const { return rotation.TransformVector(v); } // rotates v
    BFVector3 TransformPoint(const BFVector3& p) const { return scale * TransformVector(p) + position; }
    BFSphere TransformSphere(const BFSphere& s) const { return {TransformPoint(s.center), scale * s.radius}; }

    // Inverse transforms.
    BFVector3 ToLocalVector(const BFVector3& v) const
    {
        return {v.Dot(rotation.r0), v.Dot(rotation.r1), v.Dot(rotation.r2)};
    }
    BFVector3 ToLocalPoint(const BFVector3& p) const { return ToLocalVector(p - position) / scale; }

    friend BFTransform operator*(const BFTransform& local, const BFTransform& parent)
    {
        return {parent.TransformPoint(local.position), local.rotation * parent.rotation,
                local.scale * parent.scale};
    }

    BFMatrix ToMatrix() const
    {
        const BFMatrix3 m = rotation * scale;
        return {{m.r0.x, m.r0.y, m.r0.z, 0},
                {m.r1.x, m.r1.y, m.r1.z, 0},
                {m.r2.x, m.r2.y, m.r2.z, 0},
                {position.x, position.y, position.z, 1}};
    }
};

// Files store rotations for column vectors, so they are transposed.
BFMatrix3 ReadRotation(std::istream& in);
void WriteRotation(std::ostream& out, const BFMatrix3& rotation);

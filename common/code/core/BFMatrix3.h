#pragma once

#include "common/code/core/BFVector3.h"

struct BFMatrix;

// A rotation, or any linear map. As in all our matrices, points are row vectors on the left: v * M, and A * B
// applies A first. Row i is the image of axis i.
struct BFMatrix3 {
    BFVector3 r0{1, 0, 0}, r1{0, 1, 0}, r2{0, 0, 1};

    static BFMatrix3 FromMatrix4(const BFMatrix& m); // the upper left part
    static BFMatrix3 FromScale(const BFVector3& s) { return {{s.x, 0, 0}, {0, s.y, 0}, {0, 0, s.z}}; }

    BFMatrix3& operator*=(const BFMatrix3& m)
    {
        return *this = {m.TransformVector(r0), m.TransformVector(r1), m.TransformVector(r2)};
    }
    BFMatrix3& operator*=(float s)
    {
        r0 *= s, r1 *= s, r2 *= s;
        return *this;
    }
    BFMatrix3& operator/=(float s) { return *this *= 1 / s; }
    friend BFMatrix3 operator*(BFMatrix3 a, const BFMatrix3& b) { return a *= b; }
    friend BFMatrix3 operator*(BFMatrix3 m, float s) { return m *= s; }
    friend BFMatrix3 operator/(BFMatrix3 m, float s) { return m /= s; }

    BFVector3 TransformVector(const BFVector3& v) const { return v.x * r0 + v.y * r1 + v.z * r2; }
    float GetDeterminant() const { return r0.Dot(r1.Cross(r2)); }
    BFMatrix3 GetAdjugate() const;
    [[nodiscard]] BFMatrix3 Invert() const; // all zero for a singular matrix
};

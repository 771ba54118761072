#pragma once

#include "common/code/core/BFVector4.h"

// A general 4 by 4 transform, for projections. The last row holds the translation.
struct BFMatrix {
    BFVector4 r0{1, 0, 0, 0}, r1{0, 1, 0, 0}, r2{0, 0, 1, 0}, r3{0, 0, 0, 1};

    static BFMatrix FromTranslation(const BFVector3& v) { return {.r3 = {v.x, v.y, v.z, 1}}; }
    static BFMatrix Multiply(const BFMatrix& a, const BFMatrix& b) // applies a first
    {
        return {b.Transform(a.r0), b.Transform(a.r1), b.Transform(a.r2), b.Transform(a.r3)};
    }
    friend BFMatrix operator*(const BFMatrix& a, const BFMatrix& b) { return Multiply(a, b); }
    friend BFMatrix operator/(const BFMatrix& m, float s)
    {
        return {1 / s * m.r0, 1 / s * m.r1, 1 / s * m.r2, 1 / s * m.r3};
    }

    BFVector4 Transform(const BFVector4& v) const { return v.x * r0 + v.y * r1 + v.z * r2 + v.w * r3; }
    BFVector3 TransformPoint(const BFVector3& p) const { return Transform({p.x, p.y, p.z, 1}).XYZ(); }
    BFVector3 TransformVector(const BFVector3& v) const { return Transform({v.x, v.y, v.z, 0}).XYZ(); }

    float GetDeterminant() const;
    BFMatrix GetAdjugate() const;
    [[nodiscard]] BFMatrix Invert() const; // all zero for a singular matrix
    [[nodiscard]] BFMatrix Transpose() const;
};

#pragma once

#include "common/code/core/BFQuaternion.h"

// An affine transform: p * rotation + translation. BFMatrix43{q.ToMatrix3(), position} places an object.
struct BFMatrix43 {
    BFMatrix3 rotation{}; // may include a scale
    BFVector3 translation{};

    BFMatrix43& operator+=(const BFMatrix43& m); // element by element, for weighted sums
    BFMatrix43& operator*=(const BFMatrix43& m)
    {
        return *this = {rotation * m.rotation, m.TransformPoint(translation)};
    }
    BFMatrix43& operator*=(const BFMatrix3& m)
    {
        return *this = {rotation * m, m.TransformVector(translation)};
    }
    BFMatrix43& operator*=(float s) // all elements
    {
        rotation *= s, translation *= s;
        return *this;
    }
    BFMatrix43& operator/=(float s) { return *this *= 1 / s; }
    friend BFMatrix43 operator*(BFMatrix43 a, const BFMatrix43& b) { return a *= b; }
    friend BFMatrix43 operator*(BFMatrix43 m, float s) { return m *= s; }
    friend BFMatrix43 operator/(BFMatrix43 m, float s) { return m /= s; }

    BFVector3 TransformPoint(const BFVector3& p) const { return rotation.TransformVector(p) + translation; }

    // Applied after the existing transform, so these move the translation too.
    void Rotate(const BFQuaternion& q) { *this *= q.ToMatrix3(); }
    void Scale(const BFVector3& s) { *this *= BFMatrix3::FromScale(s); }
    void RemoveScale();

    BFVector3 GetScale() const; // the lengths of the columns
    BFMatrix43 GetAdjugate() const;
    [[nodiscard]] BFMatrix43 Invert() const; // all zero for a singular matrix
};

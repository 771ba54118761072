#pragma once

#include "common/code/core/BFMatrix3.h"

// A rotation. Unlike a matrix product, a * b applies b first: a child's rotation is the right factor.
struct BFQuaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static BFQuaternion FromMatrix(const BFMatrix3& rotation);
    BFQuaternion& SetFromAxisAngle(const BFVector3& axis, float angle); // identity for a zero axis
    // The shortest turn from one unit vector to another.
    BFQuaternion& SetFromTwoVectors(const BFVector3& from, const BFVector3& to);

    static BFQuaternion Multiply(const BFQuaternion& a, const BFQuaternion& b);
    friend BFQuaternion operator*(const BFQuaternion& a, const BFQuaternion& b) { return Multiply(a, b); }
    BFQuaternion& operator*=(const BFQuaternion& q) { return *this = Multiply(*this, q); }

    float Dot(const BFQuaternion& q) const { return x * q.x + y * q.y + z * q.z + w * q.w; }
    void Normalize();
    BFQuaternion Conjugate() const { return {-x, -y, -z, w}; } // the inverse of a unit quaternion
    BFVector3 Rotate(const BFVector3& v) const;                // needs a unit quaternion
    BFMatrix3 ToMatrix3() const;                               // accepts any length but zero
    BFVector3 ToEulerAngles() const;                           // x holds the turn about the up axis

    static float AngleBetween(const BFQuaternion& a, const BFQuaternion& b);
    // Both take the shorter way round. Slerp adjusts t so that the angular speed stays nearly constant.
    static BFQuaternion NormalizedLerp(const BFQuaternion& a, const BFQuaternion& b, float t);
    static BFQuaternion Slerp(const BFQuaternion& a, const BFQuaternion& b, float t);
};

std::ostream& operator<<(std::ostream& out, const BFQuaternion& q);

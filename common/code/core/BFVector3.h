#pragma once

#include "common/code/core/BFVector2.h"

#include <iosfwd>
#include <utility>

// In the world, x and y lie on the floor and z points up. For a sound listener: right, up, forward.
struct BFVector3 {
    float x = 0, y = 0, z = 0;

    BFVector3& operator+=(const BFVector3& v)
    {
        x += v.x, y += v.y, z += v.z;
        return *this;
    }
    BFVector3& operator-=(const BFVector3& v)
    {
        x -= v.x, y -= v.y, z -= v.z;
        return *this;
    }
    BFVector3& operator*=(float s)
    {
        x *= s, y *= s, z *= s;
        return *this;
    }
    BFVector3& operator/=(float s) { return *this *= 1 / s; }

    friend BFVector3 operator+(BFVector3 a, const BFVector3& b) { return a += b; }
    friend BFVector3 operator-(BFVector3 a, const BFVector3& b) { return a -= b; }
    friend BFVector3 operator-(const BFVector3& v) { return {-v.x, -v.y, -v.z}; }
    friend BFVector3 operator*(BFVector3 v, float s) { return v *= s; }
    friend BFVector3 operator*(float s, BFVector3 v) { return v *= s; }
    friend BFVector3 operator/(BFVector3 v, float s) { return v /= s; }
    friend bool operator==(const BFVector3& a, const BFVector3& b) { return (a - b).IsZero(); } // approximate

    float Dot(const BFVector3& v) const { return x * v.x + y * v.y + z * v.z; }
    BFVector3 Cross(const BFVector3& v) const
    {
        return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
    }
    float LengthSquared() const { return Dot(*this); }
    float Length() const { return FastSqrt(LengthSquared()); }
    bool IsZero() const { return IsNearlyZero(x) && IsNearlyZero(y) && IsNearlyZero(z); }
    void Normalize() { *this *= FastInvSqrt(LengthSquared()); } // a zero vector stays zero
    BFVector3 GetNormalized() const { return *this * FastInvSqrt(LengthSquared()); }
    BFVector2 XY() const { return {x, y}; }

    static float Distance(const BFVector3& a, const BFVector3& b) { return (a - b).Length(); }
    static float DistanceSquared(const BFVector3& a, const BFVector3& b) { return (a - b).LengthSquared(); }
};

std::ostream& operator<<(std::ostream& out, const BFVector3& v);

float AngleBetween(const BFVector3& a, const BFVector3& b); // for unit vectors
float AngleBetweenDirections(const BFVector3& a, const BFVector3& b);
// Yaw turns from x towards y; a positive pitch looks down.
BFVector3 DirectionFromAngles(float yaw, float pitch = 0);
float YawOf(const BFVector3& direction);   // in [0, 2 pi)
float PitchOf(const BFVector3& direction); // for a unit vector
// Two directions perpendicular to v.
std::pair<BFVector3, BFVector3> BasisFromVector(const BFVector3& v);

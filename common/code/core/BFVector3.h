#pragma once

#include <iosfwd>

// Right, up, forward for a listener; x, y on the floor and z up in the world.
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
    friend bool operator==(const BFVector3&, const BFVector3&) = default;

    float Dot(const BFVector3& v) const { return x * v.x + y * v.y + z * v.z; }
    BFVector3 Cross(const BFVector3& v) const
    {
        return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
    }
    float LengthSquared() const { return Dot(*this); }
    float Length() const;
    bool IsZero() const; // within the tolerance of 1e-6
    void Normalize();    // not for a zero vector
    BFVector3 GetNormalized() const;

    static float Distance(const BFVector3& a, const BFVector3& b);
    static float DistanceSquared(const BFVector3& a, const BFVector3& b) { return (a - b).LengthSquared(); }
};

std::ostream& operator<<(std::ostream& out, const BFVector3& v);

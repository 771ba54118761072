#pragma once

#include "common/code/core/BFMath.h"

#include <iosfwd>

// A position or a direction on the floor, or on the screen.
struct BFVector2 {
    float x = 0, y = 0;

    BFVector2& operator+=(const BFVector2& v)
    {
        x += v.x, y += v.y;
        return *this;
    }
    BFVector2& operator-=(const BFVector2& v)
    {
        x -= v.x, y -= v.y;
        return *this;
    }
    BFVector2& operator*=(float s)
    {
        x *= s, y *= s;
        return *this;
    }

    friend BFVector2 operator+(BFVector2 a, const BFVector2& b) { return a += b; }
    friend BFVector2 operator-(BFVector2 a, const BFVector2& b) { return a -= b; }
    friend BFVector2 operator*(BFVector2 v, float s) { return v *= s; }
    friend BFVector2 operator*(float s, BFVector2 v) { return v *= s; }
    friend bool operator==(const BFVector2& a, const BFVector2& b) // within the tolerance
    {
        return IsNearlyZero(a.x - b.x) && IsNearlyZero(a.y - b.y);
    }

    float Dot(const BFVector2& v) const { return x * v.x + y * v.y; }
    float Cross(const BFVector2& v) const { return x * v.y - y * v.x; } // positive if v points to the left
    float LengthSquared() const { return Dot(*this); }
};

std::ostream& operator<<(std::ostream& out, const BFVector2& v);

float AngleBetween2D(const BFVector2& a, const BFVector2& b); // for unit vectors
int SideOf2D(const BFVector2& direction, const BFVector2& v); // 1 left, -1 right, 0 along the direction
// The angle from facing to the direction of the point, as seen from the position; positive to the left.
float RelativeHeading2D(const BFVector2& position, float facing, const BFVector2& point);

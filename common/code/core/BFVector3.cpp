/*
 * Prints space vectors and converts between directions, angles and perpendicular axes.
 */
#include "common/code/core/BFVector3.h"

#include <ostream>

std::ostream& operator<<(std::ostream& out, const BFVector3& v)
{
    return out << '<' << v.x << ", " << v.y << ", " << v.z << '>';
}

float AngleBetween(const BFVector3& a, const BFVector3& b)
{
    return SafeAcos(a.Dot(b));
}

float AngleBetweenDirections(const BFVector3& a, const BFVector3& b)
{
    return AngleBetween(a.GetNormalized(), b.GetNormalized());
}

BFVector3 DirectionFromAngles(float yaw, float pitch)
{
    const float level = std::cos(pitch);
    return {level * std::cos(yaw), level * std::sin(yaw), -std::sin(pitch)};
}

float YawOf(const BFVector3& direction)
{
    return WrapAngle(std::atan2(direction.y, direction.x));
}

float PitchOf(const BFVector3& direction)
{
    // Rounding can push z just past 1, where asin would return NaN.
    return -std::asin(std::clamp(direction.z, -1.0f, 1.0f));
}

std::pair<BFVector3, BFVector3> BasisFromVector(const BFVector3& v)
{
    const float x = std::abs(v.x);
    // Putting the largest component into side keeps it from vanishing: (1, 0, 0) gives (0, 1, 0),
    // where the other form would give zero.
    const bool alongX = x >= std::abs(v.y) && x >= std::abs(v.z);
    BFVector3 side = alongX ? BFVector3{-v.y, v.x, 0} : BFVector3{0, v.z, -v.y};
    if (side.LengthSquared() > kBFTolerance) {
        side.Normalize();
    }
    // The second direction has the length of v, so it is a unit vector only if v is.
    return {side, v.Cross(side)};
}

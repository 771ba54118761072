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

std::pair<BFVector3, BFVector3> BasisFromVector(const BFVector3& v)
{
    const float x = std::abs(v.x);
    const bool alongX = x >= std::abs(v.y) && x >= std::abs(v.z);
    BFVector3 side = alongX ? BFVector3{-v.y, v.x, 0} : BFVector3{0, v.z, -v.y};
    if (side.LengthSquared() > kBFTolerance) {
        side.Normalize();
    }
    return {side, v.Cross(side)};
}

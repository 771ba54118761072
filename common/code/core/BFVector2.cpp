/*
 * Prints plane vectors and measures angles and sides between them.
 */
#include "common/code/core/BFVector2.h"

#include <ostream>

std::ostream& operator<<(std::ostream& out, const BFVector2& v)
{
    return out << '<' << v.x << ", " << v.y << '>';
}

float AngleBetween2D(const BFVector2& a, const BFVector2& b)
{
    return SafeAcos(a.Dot(b));
}

int SideOf2D(const BFVector2& direction, const BFVector2& v)
{
    const float side = direction.Cross(v);
    return side > 0 ? 1 : side < 0 ? -1 : 0;
}

float RelativeHeading2D(const BFVector2& position, float facing, const BFVector2& point)
{
    const float dx = point.x - position.x;
    // Negated here, and the result is negated back at the end. From (1, 1) facing 0 to (1, 3), dy
    // is -2, atan2 gives -pi/2 and the result is pi/2.
    const float dy = position.y - point.y;
    const float sin = std::sin(-facing);
    const float cos = std::cos(-facing);
    return -std::atan2(dy * cos - dx * sin, dy * sin + dx * cos);
}

/*
 * Prints the four components in angle brackets, separated by commas.
 */
#include "common/code/core/BFVector4.h"

#include <ostream>

std::ostream& operator<<(std::ostream& out, const BFVector4& v)
{
    return out << '<' << v.x << ", " << v.y << ", " << v.z << ", " << v.w << '>';
}

#include "common/code/scene/nodes/BFTransform.h"

#include "common/code/core/BFBinaryStream.h"

namespace {

BFMatrix3 Transpose(const BFMatrix3& m)
{
    return {{m.r0.x, m.r1.x, m.r2.x}, {m.r0.y, m.r1.y, m.r2.y}, {m.r0.z, m.r1.z, m.r2.z}};
}

} // namespace

BFMatrix3 ReadRotation(std::istream& in)
{
    return Transpose(ReadBytes<BFMatrix3>(in));
}

void WriteRotation(std::ostream& out, const BFMatrix3& rotation)
{
    WriteBytes(out, Transpose(rotation));
}

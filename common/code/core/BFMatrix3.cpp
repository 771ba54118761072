#include "common/code/core/BFMatrix3.h"

#include "common/code/core/BFMatrix.h"

BFMatrix3 BFMatrix3::FromMatrix4(const BFMatrix& m)
{
    return {m.r0.XYZ(), m.r1.XYZ(), m.r2.XYZ()};
}

BFMatrix3 BFMatrix3::GetAdjugate() const
{
    const BFVector3 c0 = r1.Cross(r2); // columns of the result
    const BFVector3 c1 = r2.Cross(r0);
    const BFVector3 c2 = r0.Cross(r1);
    return {{c0.x, c1.x, c2.x}, {c0.y, c1.y, c2.y}, {c0.z, c1.z, c2.z}};
}

BFMatrix3 BFMatrix3::Invert() const
{
    const float determinant = GetDeterminant();
    return IsNearlyZero(determinant) ? BFMatrix3{{}, {}, {}} : GetAdjugate() / determinant;
}

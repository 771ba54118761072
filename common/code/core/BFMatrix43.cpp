#include "common/code/core/BFMatrix43.h"

BFMatrix43& BFMatrix43::operator+=(const BFMatrix43& m)
{
    rotation.r0 += m.rotation.r0;
    rotation.r1 += m.rotation.r1;
    rotation.r2 += m.rotation.r2;
    translation += m.translation;
    return *this;
}

BFVector3 BFMatrix43::GetScale() const
{
    const auto& [r0, r1, r2] = rotation;
    return {BFVector3{r0.x, r1.x, r2.x}.Length(), BFVector3{r0.y, r1.y, r2.y}.Length(),
            BFVector3{r0.z, r1.z, r2.z}.Length()};
}

void BFMatrix43::RemoveScale()
{
    const auto invert = [](float scale) { return scale > 0 ? 1 / scale : 0; }; // a flat axis stays flat
    const BFVector3 scale = GetScale();
    Scale({invert(scale.x), invert(scale.y), invert(scale.z)});
}

BFMatrix43 BFMatrix43::GetAdjugate() const
{
    const BFMatrix3 adjugate = rotation.GetAdjugate();
    return {adjugate, -adjugate.TransformVector(translation)};
}

BFMatrix43 BFMatrix43::Invert() const
{
    const float determinant = rotation.GetDeterminant();
    return IsNearlyZero(determinant) ? BFMatrix43{{{}, {}, {}}, {}} : GetAdjugate() / determinant;
}

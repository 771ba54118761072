/*
 * Computes the determinant and inverse of a 4 by 4 matrix from the 2 by 2 minors of its upper and
 * lower pairs of rows. Invert divides the adjugate by the determinant unless that is nearly zero.
 */
#include "common/code/core/BFMatrix.h"

namespace {

// The 2 by 2 minors of two rows, named after their columns.
struct Minors {
    Minors(const BFVector4& a, const BFVector4& b)
        : xy(a.x * b.y - a.y * b.x), xz(a.x * b.z - a.z * b.x), xw(a.x * b.w - a.w * b.x),
          yz(a.y * b.z - a.z * b.y), yw(a.y * b.w - a.w * b.y), zw(a.z * b.w - a.w * b.z)
    {
    }
    float xy, xz, xw, yz, yw, zw;
};

} // namespace

float BFMatrix::GetDeterminant() const
{
    const Minors a(r0, r1);
    const Minors b(r2, r3);
    // Each minor of the upper rows is multiplied by the lower one of the two other columns, with
    // the sign of that column order. A diagonal of 2, 3, 4, 5 leaves only xy * zw = 6 * 20 = 120.
    return a.xy * b.zw - a.xz * b.yw + a.xw * b.yz + a.yz * b.xw - a.yw * b.xz + a.zw * b.xy;
}

BFMatrix BFMatrix::GetAdjugate() const
{
    const Minors a(r0, r1);
    const Minors b(r2, r3);
    // These are the cofactors, already transposed: the upper rows take the minors of the lower
    // ones and the reverse. For the diagonal 2, 3, 4, 5 the first element is 3 * 20 = 60, and 60 /
    // 120 is the inverse of 2.
    return {{r1.y * b.zw - r1.z * b.yw + r1.w * b.yz, -r0.y * b.zw + r0.z * b.yw - r0.w * b.yz,
             r3.y * a.zw - r3.z * a.yw + r3.w * a.yz, -r2.y * a.zw + r2.z * a.yw - r2.w * a.yz},
            {-r1.x * b.zw + r1.z * b.xw - r1.w * b.xz, r0.x * b.zw - r0.z * b.xw + r0.w * b.xz,
             -r3.x * a.zw + r3.z * a.xw - r3.w * a.xz, r2.x * a.zw - r2.z * a.xw + r2.w * a.xz},
            {r1.x * b.yw - r1.y * b.xw + r1.w * b.xy, -r0.x * b.yw + r0.y * b.xw - r0.w * b.xy,
             r3.x * a.yw - r3.y * a.xw + r3.w * a.xy, -r2.x * a.yw + r2.y * a.xw - r2.w * a.xy},
            {-r1.x * b.yz + r1.y * b.xz - r1.z * b.xy, r0.x * b.yz - r0.y * b.xz + r0.z * b.xy,
             -r3.x * a.yz + r3.y * a.xz - r3.z * a.xy, r2.x * a.yz - r2.y * a.xz + r2.z * a.xy}};
}

BFMatrix BFMatrix::Invert() const
{
    const float determinant = GetDeterminant();
    // The tolerance is absolute, so small scales count as singular, too: scaling x, y and z by
    // 0.005 gives a determinant of 1.25e-7.
    return IsNearlyZero(determinant) ? BFMatrix{{}, {}, {}, {}} : GetAdjugate() / determinant;
}

BFMatrix BFMatrix::Transpose() const
{
    return {{r0.x, r1.x, r2.x, r3.x},
            {r0.y, r1.y, r2.y, r3.y},
            {r0.z, r1.z, r2.z, r3.z},
            {r0.w, r1.w, r2.w, r3.w}};
}

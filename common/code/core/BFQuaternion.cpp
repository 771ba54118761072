/*
 * Converts rotations between quaternions, matrices, axis-angle pairs and Euler angles, and blends
 * them. FromMatrix undoes ToMatrix3, whose rows are the rotated x, y and z axes, so the signs in
 * the two must change together. ToEulerAngles reads its angles from that matrix too. Slerp only
 * reshapes t and leaves the blending to NormalizedLerp. Angles are in radians.
 */
#include "common/code/core/BFQuaternion.h"

#include <ostream>

BFQuaternion BFQuaternion::FromMatrix(const BFMatrix3& rotation)
{
    const auto& [r0, r1, r2] = rotation;
    const float trace = r0.x + r1.y + r2.z;
    // For a unit quaternion the trace is 4 * w * w - 1, so s is twice the size of w and above 1
    // here. r1.z - r2.y is 4 * w * x, which f reduces to x.
    if (trace > 0) {
        const float s = FastSqrt(trace + 1);
        const float f = 0.5f / s;
        return {(r1.z - r2.y) * f, (r2.x - r0.z) * f, (r0.y - r1.x) * f, 0.5f * s};
    }
    // Start from the largest component, or a half turn would divide by zero.
    const float m[3][3] = {{r0.x, r0.y, r0.z}, {r1.x, r1.y, r1.z}, {r2.x, r2.y, r2.z}};
    int i = m[0][0] < m[1][1] ? 1 : 0;
    i = m[i][i] < m[2][2] ? 2 : i;
    const int j = (i + 1) % 3;
    const int k = (j + 1) % 3;
    // Twice the size of component i. Half a turn about x has the diagonal 1, -1, -1: i is 0, s is
    // 2 and the result is {1, 0, 0, 0}.
    const float s = FastSqrt(m[i][i] - (m[k][k] + m[j][j]) + 1);
    const float f = 0.5f / s;
    float q[3];
    q[i] = 0.5f * s;
    q[j] = (m[i][j] + m[j][i]) * f;
    q[k] = (m[i][k] + m[k][i]) * f;
    return {q[0], q[1], q[2], (m[j][k] - m[k][j]) * f};
}

BFQuaternion& BFQuaternion::SetFromAxisAngle(const BFVector3& axis, float angle)
{
    const float length = axis.Length();
    if (length <= kBFTolerance) {
        return *this = {};
    }
    const BFVector3 v = axis * (std::sin(angle / 2) / length);
    return *this = {v.x, v.y, v.z, std::cos(angle / 2)};
}

BFQuaternion& BFQuaternion::SetFromTwoVectors(const BFVector3& from, const BFVector3& to)
{
    // This turns twice as far; adding the identity halves the angle.
    const BFVector3 v = from.Cross(to);
    *this = {v.x, v.y, v.z, from.Dot(to)};
    Normalize();
    // Halves the angle only at unit length. From x to y, {0, 0, 1, 0} becomes {0, 0, 1, 1}: a
    // quarter turn about z once normalized.
    w += 1;
    if (w <= kBFTolerance) { // opposite vectors: half a turn about any axis perpendicular to them
        *this = from.x * from.x < from.z * from.z ? BFQuaternion{0, from.z, -from.y, 0}
                                                  : BFQuaternion{from.y, -from.x, 0, 0};
    }
    Normalize();
    return *this;
}

BFQuaternion BFQuaternion::Multiply(const BFQuaternion& a, const BFQuaternion& b)
{
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

void BFQuaternion::Normalize()
{
    const float s = FastInvSqrt(Dot(*this));
    x *= s, y *= s, z *= s, w *= s;
}

BFVector3 BFQuaternion::Rotate(const BFVector3& v) const
{
    const BFVector3 q = {x, y, z};
    return (2 * w * w - 1) * v + 2 * q.Dot(v) * q + 2 * w * q.Cross(v);
}

BFMatrix3 BFQuaternion::ToMatrix3() const
{
    const float s = 2 / Dot(*this);
    return {{1 - s * (y * y + z * z), s * (x * y + w * z), s * (x * z - w * y)},
            {s * (x * y - w * z), 1 - s * (x * x + z * z), s * (y * z + w * x)},
            {s * (x * z + w * y), s * (y * z - w * x), 1 - s * (x * x + y * y)}};
}

BFVector3 BFQuaternion::ToEulerAngles() const
{
    const auto [r0, r1, r2] = ToMatrix3();
    const float c = FastSqrt(1 - r0.z * r0.z);
    const float tilt = std::atan2(-r0.z, c);
    if (IsNearlyZero(c)) { // gimbal lock: the other two angles turn about the same axis
        return {0, tilt, std::atan2(-r2.y, r1.y)};
    }
    return {std::atan2(r0.y, r0.x), tilt, std::atan2(r1.z, r2.z)};
}

float BFQuaternion::AngleBetween(const BFQuaternion& a, const BFQuaternion& b)
{
    // The angle between two quaternions is half that of the turn between the rotations: a quarter
    // turn gives pi / 4. The absolute value makes q and -q count as equal.
    const float c = std::abs(a.Dot(b));
    return c < 1 - kBFTolerance ? SafeAcos(c) : 0;
}

BFQuaternion BFQuaternion::NormalizedLerp(const BFQuaternion& a, const BFQuaternion& b, float t)
{
    const float s = a.Dot(b) < 0 ? t - 1 : 1 - t; // b and -b are the same rotation
    BFQuaternion result = {s * a.x + t * b.x, s * a.y + t * b.y, s * a.z + t * b.z, s * a.w + t * b.w};
    result.Normalize();
    return result;
}

BFQuaternion BFQuaternion::Slerp(const BFQuaternion& a, const BFQuaternion& b, float t)
{
    const float bend = 1 - 0.7878088f * a.Dot(b);
    const float k = 0.5069269f * bend * bend;
    // The cubic leaves t unchanged at 0, 0.5 and 1 and shifts the values between: 0.25 becomes
    // 0.25 + 3 * k / 32.
    return NormalizedLerp(a, b, t * (t * (t * 2 * k - 3 * k) + 1 + k));
}

std::ostream& operator<<(std::ostream& out, const BFQuaternion& q)
{
    return out << '<' << q.x << ", " << q.y << ", " << q.z << ", " << q.w << '>';
}

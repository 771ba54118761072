/*
 * Bounces particles off a plane, a moving sphere or whatever a supplied ray test finds. Each Apply
 * tests a movement of the particle; on contact it rewrites position and velocity in place and
 * returns true, otherwise both stay as they were. The plane and world colliders mirror the
 * velocity about the surface normal and then scale it by the restitution.
 */
#include "common/code/scene/particles/ParticleColliders.h"

#include "common/code/core/BFIntersect.h"
#include "common/code/core/BFRandom.h"

namespace {

constexpr float kClearance = 0.01f; // height above the surface after a bounce

// The normal must have length 1. A velocity of (3, 0, -4) against the normal (0, 0, 1) has a dot
// product of -4 and becomes (3, 0, 4).
BFVector3 Mirror(const BFVector3& velocity, const BFVector3& normal)
{
    return velocity - 2 * velocity.Dot(normal) * normal;
}

} // namespace

bool ParticlePlaneColliderForce::Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity,
                                       float&, float)
{
    const BFRay way = {from, position - from};
    const std::optional<float> hit = RayPlaneIntersect(way, mPlane);
    // The hit is a fraction of the way: a fall from height 1 to -1 gives 0.5, while a value
    // outside 0 to 1 lies behind the start or beyond the end.
    if (!hit || *hit < 0 || *hit > 1) {
        return false;
    }
    position = way.origin + *hit * way.direction + kClearance * mPlane.normal;
    velocity = mRestitution * Mirror(velocity, mPlane.normal);
    return true;
}

bool ParticleSphereColliderForce::Apply(const BFVector3&, BFVector3& position, BFVector3& velocity,
                                        float& step, float)
{
    const BFVector3 way = step * velocity - mStep;
    const float length = way.Length();
    if (length < 0.001f) {
        return false;
    }
    const BFVector3 toCentre = mCentre - position;
    const float approach = way.Dot(toCentre.GetNormalized());
    const float squared = approach * approach + mSquaredRadius - toCentre.LengthSquared();
    if (approach < 0 || squared < 0) {
        return false; // moves away from the sphere, or past it
    }
    const float depth = FastSqrt(squared);
    step -= depth / length * step;
    position += (approach - depth) * way;
    const BFVector3 normal = (position - mCentre).GetNormalized();
    position += depth * normal;
    velocity = 2 * velocity.Length() * mRestitution * normal;
    return true;
}

bool ParticleColliderForce::Apply(const BFVector3& from, BFVector3& position, BFVector3& velocity, float&,
                                  float)
{
    const std::optional<Hit> hit = sIsEnabled || !mIsOptional ? TestRay(from, position) : std::nullopt;
    if (!hit) {
        return false;
    }
    mContactNormal = hit->normal;
    position = hit->point + kClearance * hit->normal;
    velocity = mRestitution * Mirror(velocity, hit->normal);
    if (mScatter != 0) {
        BFRandom& random = BFRandom::GetShared();
        const float reach = random.GetFloat() * mScatter;
        const auto [sin, cos] = SinCos(random.GetFloat() * 2 * kBFPi);
        const BFVector3 direction = {cos * reach, sin * reach, 1};
        // Turns the z axis, around which the cone was built, onto the bounce direction. The
        // scattered direction has length 1, so the speed is kept.
        velocity = velocity.Length() * BFQuaternion()
                                           .SetFromTwoVectors({0, 0, 1}, velocity.GetNormalized())
                                           .Rotate(direction.GetNormalized());
    }
    return true;
}

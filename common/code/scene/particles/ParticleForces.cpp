/*
 * Changes particle velocities according to position, time and strength. Each Apply works on one
 * particle for one step, alters the velocity in place and returns false, because none of these
 * forces counts as a contact. Turbulence and the vortex's lift draw on the shared random
 * generator, so their results depend on the order of calls.
 */
#include "common/code/scene/particles/ParticleForces.h"

#include "common/code/core/BFRandom.h"

bool ParticlePointForce::Apply(const BFVector3&, BFVector3& position, BFVector3& velocity, float& step, float)
{
    if (mMode == kOneDirection) {
        velocity += mStrength * step * std::exp(-mFalloff * mDirection.Dot(position)) * mDirection;
    } else if (mMode == kAway) {
        const BFVector3 away = position - mCentre;
        velocity += mStrength * step * std::exp(-mFalloff * away.Length()) * away.GetNormalized();
    }
    return false;
}

bool ParticleDirectionalForce::Apply(const BFVector3&, BFVector3&, BFVector3& velocity, float& step, float)
{
    velocity += mStrength * step * mDirection;
    if (mTurbulence > 0) {
        BFRandom& random = BFRandom::GetShared();
        for (float* part : {&velocity.x, &velocity.y, &velocity.z}) {
            *part += mTurbulence * step * random.GetFloatInRange(-1, 1);
        }
    }
    return false;
}

bool ParticleFieldForce::Apply(const BFVector3&, BFVector3& position, BFVector3& velocity, float& step,
                               float age)
{
    // The step covers the time from age - step to age. With a start of 1, a duration of 2 and a
    // step of 0.5, age 1.25 gives 1.25 - 1 = 0.25 seconds; a step wholly outside gives 0 or less.
    const float time = std::min(age, mStart + mDuration) - std::max(mStart, age - step); // active time
    BFVector3 away = position - mCentre;
    float distance = away.Length();
    if (time <= 0 || (mFalloff != kNone && distance > mRadius)) {
        return false;
    }
    // kByDistance matches no branch, so away keeps its length and the push grows with it.
    if (mShape == kPlane) {
        const float height = mAxis.Dot(away);
        away = height >= 0 ? mAxis : -mAxis;
        distance = std::abs(height);
    } else if (mShape == kCylinder) {
        away -= away.Dot(mAxis) * mAxis;
        distance = away.Length();
        away.Normalize();
    } else if (mShape == kSphere) {
        away.Normalize();
    }
    float strength = mStrength;
    if (mFalloff == kLinear) {
        strength *= (mRadius - distance) / mRadius;
    } else if (mFalloff == kExponential) {
        strength *= std::exp(-distance / mRadius);
    }
    velocity += strength * time * away;
    return false;
}

void ParticleFieldForce::Transform(const BFTransform& frame)
{
    mCentre = frame.TransformPoint(mCentre);
    mAxis = frame.TransformVector(mAxis);
}

bool ParticleDragForce::Apply(const BFVector3&, BFVector3&, BFVector3& velocity, float& step, float)
{
    // A damping of 0.5 over 0.5 seconds removes a quarter of the velocity; a product above 1 would
    // reverse it.
    velocity -= velocity * (mDamping * step);
    return false;
}

bool ParticleVortexForce::Apply(const BFVector3&, BFVector3& position, BFVector3& velocity, float& step,
                                float age)
{
    const BFVector3 away = position - mCentre;
    const float depth = -away.z;
    const float squared = away.XY().LengthSquared();
    const float distance = FastSqrt(squared);
    if (depth <= 0 || depth > mHeight || distance >= mOuterRadius) {
        return false;
    }
    // This is 1 at the top of the axis and falls to 0 at the bottom and at the outer radius.
    const float nearness = (1 - depth / mHeight) * (1 - distance / mOuterRadius);
    BFVector2 side = away.XY() * FastInvSqrt(squared);
    // Also covers a particle on the axis, which has no outward direction to keep.
    if (distance < mInnerRadius) {
        const auto [sin, cos] = SinCos(age * mAngularRate);
        side = {cos, sin};
    }
    const float lift = BFRandom::GetShared().GetFloatInRange(-nearness * mLift, nearness * mLift);
    const BFVector3 push = {side.x + lift * side.y, side.y + lift * side.x, lift};
    // Normalizing lets the lift tilt the push without making it stronger.
    velocity += nearness * mStrength * step * push.GetNormalized();
    return false;
}

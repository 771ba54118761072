/*
 * Computes on the CPU how much light a node casts on a point. AttenuationAt gives the strength for
 * the light's kind, ColourAt scales the matching colour by it, and LightPoint adds a direction and
 * the range limit. AddPointContribution works on its own, with a different falloff at the range.
 * All of them use the world transform, so it must be up to date.
 */
#include "common/code/scene/nodes/BFLightNode.h"

namespace {

constexpr float kDegree = kBFPi / 180;

// Inverse square law, limited close to the light.
float ThinOut(const BFVector3& toLight)
{
    return 1 / std::max(toLight.LengthSquared(), kBFTolerance);
}

} // namespace

void BFLightNode::ComputeWorldTransform()
{
    // The base class goes first, because the next line reads the world transform it computes.
    BFXformObject::ComputeWorldTransform();
    mDirection = GetWorld().TransformVector(mLocalDirection);
}

float BFLightNode::AttenuationAt(const BFVector3& point) const
{
    const float strength = mIntensity * mDiffuseScale;
    const BFVector3 toLight = GetWorld().position - point;
    switch (mKind) {
    case kAmbient:
        return mIntensity * mAmbientScale;
    case kDirectional:
    case kSun:
        return strength;
    case kPoint:
        return strength * ThinOut(toLight);
    case kSpot: {
        // Full strength on the axis, none at the edge of the cone.
        const float edge = std::cos(mConeAngle * kDegree / 2);
        const float axis = -toLight.GetNormalized().Dot(mDirection);
        // The limit of 0 keeps cones wider than 180 degrees from lighting what is behind them. For
        // a cone of 45 degrees edge is 0.924, so a point 20 degrees off the axis (0.940) gets
        // about 0.21 of the strength.
        if (axis <= std::max(edge, 0.0f) || toLight.LengthSquared() > mRange * mRange) {
            return 0;
        }
        return strength * (axis - edge) / (1 - edge) * ThinOut(toLight);
    }
    case kProjected:
        break; // see BFProjectorNode
    }
    return 0;
}

BFColor BFLightNode::ColourAt(const BFVector3& point) const
{
    return (mKind == kAmbient ? mAmbient : mDiffuse).Scale(AttenuationAt(point));
}

BFLightNode::Sample BFLightNode::LightPoint(const BFVector3& point) const
{
    const BFVector3 toLight = GetWorld().position - point;
    switch (mKind) {
    case kAmbient:
        return {ColourAt(point), {}};
    case kDirectional:
        return {ColourAt(point), mDirection};
    case kPoint:
    case kSpot: {
        Sample sample = {.direction = toLight.GetNormalized()};
        const float strength = AttenuationAt(point);
        // Beyond the range the sample stays black but keeps its direction.
        if (strength > 0 && toLight.LengthSquared() <= mRange * mRange) {
            sample.colour = mDiffuse.Scale(strength);
        }
        return sample;
    }
    case kProjected:
    case kSun:
        break;
    }
    return {};
}

void BFLightNode::AddPointContribution(BFColor& sum, const BFVector3& point, bool soft) const
{
    const float squared = BFVector3::DistanceSquared(GetWorld().position, point);
    const float reach = soft ? mRange + 1 : mRange;
    // A point exactly at the light gets nothing, which also avoids dividing by zero.
    if (squared == 0 || squared >= reach * reach) {
        return;
    }
    float strength = mDiffuseScale / squared;
    // The fade starts half a unit inside the range. With a range of 2, a distance of 2.5 gives
    // beyond = 1 and a factor of exp(-5); at the outer limit of 3 the factor is about 0.00001, so
    // the cut-off doesn't show.
    const float beyond = FastSqrt(squared) - mRange + 0.5f;
    if (soft && beyond > 0) {
        strength *= std::exp(-5 * beyond * beyond);
    }
    sum.AddRGB(mDiffuse.Scale(strength));
}

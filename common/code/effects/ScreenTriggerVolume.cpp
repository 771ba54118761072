#include "common/code/effects/ScreenTriggerVolume.h"

#include "common/code/effects/ParticleEffect.h"
#include "common/code/scene/particles/ParticleForce.h"

#include <algorithm>
#include <cmath>

namespace {

// Where a particle with this initial velocity ends up: water falls, steam rises.
BFVector3 FindEnd(const BFParticleEmitter& emitter, const BFVector3& origin, BFVector3 velocity,
                  float lifetime)
{
    constexpr float kStep = 0.1f;
    if (emitter.GetForces().empty()) {
        return origin + lifetime * velocity;
    }
    BFVector3 end = origin;
    const long steps = std::max(std::lround(lifetime / kStep), 1l);
    for (long i = 1; i <= steps; ++i) {
        const BFVector3 from = end;
        end += kStep * velocity;
        float step = kStep;
        for (const std::shared_ptr<ParticleForce>& force : emitter.GetForces()) {
            force->Apply(from, end, velocity, step, float(i) * kStep);
        }
    }
    return end;
}

} // namespace

TriggerCone::TriggerCone(const BFVector3& apex, const BFVector3& axis, float halfAngle, float length)
    : mApex(apex), mAxis(axis), mHalfAngle(halfAngle), mLength(length)
{
    const BFVector3 helper = std::abs(axis.z) < 0.9999f ? BFVector3{0, 0, 1} : BFVector3{1, 0, 0};
    const BFVector3 side = axis.Cross(helper).GetNormalized(), other = axis.Cross(side);
    const float radius = length * std::tan(halfAngle);
    const BFVector3 end = apex + length * axis;
    mBounds.SetFromPoints(std::array{apex, end + radius * side, end - radius * side, end + radius * other,
                                     end - radius * other});
}

std::optional<BFVector3> TriggerCone::FindWay(const BFVector3& point) const
{
    const BFVector3 way = point - mApex;
    if (way.LengthSquared() >= mLength * mLength) {
        return {};
    }
    const BFVector3 direction = way.GetNormalized();
    const bool isInside = std::acos(std::clamp(mAxis.Dot(direction), -1.0f, 1.0f)) <= mHalfAngle;
    return isInside ? std::optional(direction) : std::nullopt;
}

TriggerCapsule::TriggerCapsule(const BFVector3& start, const BFVector3& end, float radius)
    : mStart(start), mEnd(end), mRadius(radius)
{
    const BFVector3 reach = {radius, radius, radius};
    mBounds.SetFromPoints(std::array{start - reach, start + reach, end - reach, end + reach});
}

std::optional<BFVector3> TriggerCapsule::FindWay(const BFVector3& point) const
{
    const BFVector3 way = mEnd - mStart;
    const float length = std::max(way.LengthSquared(), kBFTolerance);
    const float part = std::clamp((point - mStart).Dot(way) / length, 0.0f, 1.0f);
    const bool isInside = BFVector3::DistanceSquared(point, mStart + part * way) <= mRadius * mRadius;
    return isInside ? std::optional(way.GetNormalized()) : std::nullopt;
}

TriggerBox::TriggerBox(const BFTransform& frame, const BFBox& box, const BFVector3& way)
    : mFrame(frame), mBox(box), mWay(way)
{
    mBounds.SetFromPoints({});
    for (const BFVector3& corner : box.GetCorners()) {
        mBounds.AddPoint(frame.TransformPoint(corner));
    }
}

std::optional<BFVector3> TriggerBox::FindWay(const BFVector3& point) const
{
    return mBox.Contains(mFrame.ToLocalPoint(point)) ? std::optional(mWay) : std::nullopt;
}

std::unique_ptr<ScreenTriggerVolume> BuildTriggerVolume(const ParticleEffect& effect)
{
    constexpr float kDensity = 0.15f, kLeastRadius = 0.1f;
    const BFParticleEmitter& emitter = effect.GetEmitter();
    const BFTransform place = effect.GetPlace();
    const float lifetime = emitter.mLifetime + emitter.mLifetimeVariation;
    const float speed = emitter.mSpeed + emitter.mSpeedVariation;
    std::unique_ptr<ScreenTriggerVolume> volume;
    if (emitter.UsesAngles()) {
        const float polar = emitter.mPolarAngle, azimuth = emitter.mAzimuth;
        const BFVector3 axis = place.TransformVector(
            {std::sin(polar) * std::cos(azimuth), std::sin(polar) * std::sin(azimuth), std::cos(polar)});
        const BFVector3 way = FindEnd(emitter, place.position, speed * axis, lifetime) - place.position;
        const float length = way.Length() + emitter.mSize / 2;
        const float width = std::tan(emitter.mPolarVariation) * length + emitter.mSize;
        volume = std::make_unique<TriggerCone>(place.position, way.GetNormalized(), std::atan2(width, length),
                                               length);
    } else {
        const BFVector3 way = place.TransformVector(emitter.mDirection);
        const BFVector3 end = FindEnd(emitter, place.position, speed * way, lifetime);
        const BFVector3 half = emitter.mSpawnBox / 2;
        if (emitter.mShape == BFParticleSettings::kDownwards) {
            const float length = BFVector3::Distance(place.position, end);
            volume = std::make_unique<TriggerBox>(
                place, BFBox{{-half.x, -half.y, -length}, {half.x, half.y, 0}}, way);
        } else {
            const float radius = std::max({half.x, half.y, kLeastRadius}) + kLeastRadius;
            volume = std::make_unique<TriggerCapsule>(place.position, end, radius);
        }
    }
    const float time = emitter.mEmissionEnd - emitter.mEmissionStart;
    volume->mDensity = time > 0 ? kDensity * float(emitter.GetCapacity()) / time : 0;
    return volume;
}

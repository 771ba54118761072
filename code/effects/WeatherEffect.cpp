#include "code/effects/WeatherEffect.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFRandom.h"
#include "common/code/scene/view/BFCamera.h"

#include <cmath>

namespace {

constexpr float kRadius = 12; // around the player

BFVector2 ChoosePlace(const BFVector3& middle)
{
    BFRandom& random = BFRandom::GetShared();
    BFVector2 place;
    do {
        place = {random.GetFloatInRange(-kRadius, kRadius), random.GetFloatInRange(-kRadius, kRadius)};
    } while (std::hypot(place.x, place.y) > kRadius);
    return place + BFVector2{middle.x, middle.y};
}

// Returns a position at the edge of the visible area, in the direction of movement or view.
BFVector2 ChoosePlaceAhead(const BFVector3& viewer, const BFVector3& moved, const BFCamera& camera)
{
    const float distance = std::hypot(moved.x, moved.y);
    const BFVector3 way = distance > kBFTolerance ? moved : camera.GetView().forward;
    BFRandom& random = BFRandom::GetShared();
    const float angle = std::atan2(way.y, way.x) + random.GetFloatInRange(-kBFPi / 2, kBFPi / 2);
    const float far = random.GetFloatInRange(std::max(kRadius - distance, 0.0f), kRadius);
    return {viewer.x + far * std::cos(angle), viewer.y + far * std::sin(angle)};
}

} // namespace

std::unique_ptr<WeatherEffect> WeatherEffect::Create(std::int32_t kind)
{
    switch (kind) {
    case kRain:
        return std::make_unique<RainEffect>();
    case kSnow:
        return std::make_unique<SnowEffect>();
    default:
        return nullptr;
    }
}

WeatherEffect::~WeatherEffect() = default;

void WeatherEffect::SetQuality(int level)
{
    mQuality = std::clamp(level, 0, kLevels - 1);
    mWanted = GetMostParticles();
}

void WeatherEffect::Update(float seconds, const BFVector3& viewer, const BFCamera& camera)
{
    const BFVector3 moved = viewer - std::exchange(mLastViewer, viewer);
    if (std::hypot(moved.x, moved.y) > kRadius) {
        PlaceAnew();
    }
    const float pace = mKind == kSnow ? 200 : 400; // particles per second, when the density changes
    const auto change = std::ptrdiff_t(std::ceil(pace * seconds));
    const std::ptrdiff_t last = std::ssize(mParticles), wanted = std::ptrdiff_t(mWanted);
    const std::ptrdiff_t count = last == 0 ? wanted : std::clamp(wanted, last - change, last + change);
    while (std::ssize(mParticles) < count) {
        Particle& particle = mParticles.emplace_back();
        particle.spawn = ChoosePlace(viewer);
        Place(particle, viewer);
    }
    mParticles.resize(std::size_t(count));
    for (Particle& particle : mParticles) {
        particle.position += seconds * particle.drift;
        if (std::hypot(particle.spawn.x - viewer.x, particle.spawn.y - viewer.y) > kRadius) {
            particle.spawn = ChoosePlaceAhead(viewer, moved, camera);
            Place(particle, viewer);
        } else if (particle.isFalling && particle.position.z <= particle.ground.z) {
            Land(particle, viewer, camera);
        }
    }
    Advance(seconds, viewer);
}

void WeatherEffect::Write(std::ostream& out) const
{
    WriteBytes(out, std::array{mQuality, std::int32_t(mParticles.size()), std::int32_t(mWanted)});
}

void WeatherEffect::Read(std::istream& in)
{
    const auto [quality, count, wanted] = ReadBytes<std::array<std::int32_t, 3>>(in);
    SetQuality(quality);
    mWanted = std::min(mWanted, std::size_t(std::max(wanted, 0)));
}

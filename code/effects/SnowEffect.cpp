#include "code/effects/WeatherEffect.h"

#include "common/code/core/BFRandom.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

struct Level {
    std::size_t flakes;
    float slowest, fastest;
};
constexpr Level kSnowLevels[] = {
    {833, 0.55f, 0.75f}, {1250, 0.65f, 0.85f}, {2500, 0.85f, 1.05f}, {6000, 0.95f, 1.15f}};

float ChooseSpeed(int quality)
{
    return BFRandom::GetShared().GetFloatInRange(kSnowLevels[quality].slowest, kSnowLevels[quality].fastest);
}

BFVector3 ChooseDrift(float speed)
{
    constexpr float kAside = 0.4f;
    BFRandom& random = BFRandom::GetShared();
    const BFVector3 way = {random.GetFloatInRange(-kAside, kAside), random.GetFloatInRange(-kAside, kAside),
                           -1};
    return speed * way.GetNormalized();
}

} // namespace

SnowEffect::SnowEffect()
    : WeatherEffect(kSnow, {}, kSnowLevels[0].flakes), mLook("snowflake.bfb", EffectFrames::kInSpace),
      mFlakes(SpriteMesh::kFlat, std::uint32_t(kSnowLevels[kLevels - 1].flakes))
{
    mFlakes.SetMaterial(mLook.GetAt(0));
}

std::size_t SnowEffect::GetMostParticles() const
{
    return kSnowLevels[GetQuality()].flakes;
}

void SnowEffect::Place(Particle& flake, const BFVector3& viewer)
{
    constexpr float kSky = 900, kAboveGround = 0.06f, kNoGround = 10;
    BFRayCastResult hit;
    const bool isHit =
        BFSimScene::Get()->CastRay({{flake.spawn.x, flake.spawn.y, kSky}, -OzeGameConstants::kUp}, hit,
                                   2 * kSky, nullptr, kPastPeopleRay);
    flake.ground = {flake.spawn.x, flake.spawn.y, isHit ? hit.mPoint.z + kAboveGround : viewer.z - kNoGround};
    flake.isFalling = flake.ground.z < viewer.z + kHeight;
    flake.position = flake.ground;
    flake.position.z = BFRandom::GetShared().GetFloatInRange(flake.ground.z, viewer.z + kHeight);
    flake.drift = ChooseDrift(ChooseSpeed(GetQuality()));
}

void SnowEffect::Land(Particle& flake, const BFVector3& viewer, const BFCamera&)
{
    flake.position = {flake.spawn.x, flake.spawn.y, viewer.z + kHeight};
    flake.drift = ChooseDrift(ChooseSpeed(GetQuality()));
}

void SnowEffect::Advance(float seconds, const BFVector3&)
{
    constexpr float kSoonest = 0.1f, kLatest = 0.4f;
    mNextDrift -= seconds;
    if (mNextDrift <= 0) {
        mNextDrift = BFRandom::GetShared().GetFloatInRange(kSoonest, kLatest);
        for (Particle& flake : GetParticles()) {
            flake.drift = ChooseDrift(flake.drift.Length());
        }
    }
}

void SnowEffect::Draw(BFCamera& camera)
{
    constexpr float kSize = 0.06f;
    std::uint32_t count = 0;
    for (const Particle& flake : GetParticles()) {
        if (flake.isFalling && (flake.position - camera.mEye).Dot(camera.GetView().forward) > 0) {
            mFlakes.SetSprite(count++, flake.position, kSize, GetColour());
        }
    }
    mFlakes.SetCount(count);
    mFlakes.Draw(camera);
}

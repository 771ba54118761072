#include "code/effects/WeatherEffect.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFRandom.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

struct Level {
    std::size_t drops; // each drawn as four streaks
    float speed, lensRate;
};
constexpr Level kRainLevels[] = {{250, 20, 2.5f}, {500, 25, 3.75f}, {1000, 30, 7.5f}, {1750, 35, 15}};
constexpr std::size_t kMostSplashes = 256, kMostGusts = 64;
constexpr float kGustLifetime = 2;
constexpr float kLeastFall = 3; // metres; drops with less height to fall aren't drawn

} // namespace

RainEffect::RainEffect()
    : WeatherEffect(kRain, {0.5f, 0.5f, 0.5f, 1}, kRainLevels[0].drops),
      mSplashLook("water_splash.bfb", EffectFrames::kInSpace),
      mGustLook("raingust.bfb", EffectFrames::kInSpace), mSplashMesh(SpriteMesh::kFlat, kMostSplashes),
      mGustMesh(SpriteMesh::kFlat, kMostGusts)
{
    mSplashMesh.SetMaterial(mSplashLook.GetAt(0));
    mGustMesh.SetMaterial(mGustLook.GetAt(0));
}

float RainEffect::GetLensRate() const
{
    return kRainLevels[GetQuality()].lensRate;
}

std::size_t RainEffect::GetMostParticles() const
{
    return kRainLevels[GetQuality()].drops;
}

void RainEffect::SetDirection(const BFVector3& direction)
{
    constexpr float kFlattest = -0.7853982f, kSlant = 0.70710678f;
    const BFVector3 heading = {direction.x, direction.y, 0};
    mDirection = {0, 0, -1};
    if (!heading.IsZero()) {
        const BFVector3 flat = heading.GetNormalized();
        const BFVector3 wanted = direction.GetNormalized();
        mDirection = wanted.z > kFlattest ? BFVector3{flat.x * kSlant, flat.y * kSlant, -kSlant} : wanted;
    }
    PlaceAnew();
}

void RainEffect::Place(Particle& drop, const BFVector3& viewer)
{
    constexpr float kAbove = 40, kReach = 50, kAboveGround = 0.02f, kNoGround = 10, kSteepest = 0.707107f;
    const BFVector3 middle = {drop.spawn.x, drop.spawn.y, viewer.z};
    BFRayCastResult hit;
    const bool isHit = BFSimScene::Get()->CastRay({middle - kAbove * mDirection, mDirection}, hit, kReach,
                                                  nullptr, kPastPeopleRay);
    drop.ground = isHit ? hit.mPoint + BFVector3{0, 0, kAboveGround} : middle + kNoGround * mDirection;
    drop.splashes = isHit && hit.mNormal.z >= kSteepest;
    drop.drift = kRainLevels[GetQuality()].speed * mDirection;
    const float fall = viewer.z + kHeight - drop.ground.z;
    drop.isFalling = fall > kLeastFall;
    drop.position = drop.ground - BFRandom::GetShared().GetFloat() * fall * mDirection;
}

void RainEffect::Land(Particle& drop, const BFVector3& viewer, const BFCamera& camera)
{
    constexpr int kSplashInterval = 2; // drops per splash
    constexpr float kFirstSize = 0.005f;
    ++mLandings;
    const bool isBelow = drop.ground.z < camera.mEye.z; // otherwise it lands on a roof above the viewer
    if (drop.splashes && isBelow && mLandings >= kSplashInterval &&
        (drop.ground - camera.mEye).Dot(camera.GetView().forward) >= 0) {
        mLandings = 0;
        if (mSplashes.size() < kMostSplashes) {
            mSplashes.push_back({drop.ground, kFirstSize, BFRandom::GetShared().GetFloatInRange(0, kBFPi)});
        }
    }
    const float fall = viewer.z + kHeight - drop.ground.z;
    drop.isFalling = fall > kLeastFall; // the viewer may have climbed down
    drop.position = drop.ground - BFRandom::GetShared().GetFloat() * fall * mDirection;
}

void RainEffect::Advance(float seconds, const BFVector3& viewer)
{
    constexpr float kLargest = 0.2f;
    for (Splash& splash : mSplashes) {
        splash.size += seconds;
    }
    std::erase_if(mSplashes, [](const Splash& splash) { return splash.size >= kLargest; });
    AdvanceGusts(seconds, viewer);
}

BFVector3 RainEffect::GetGustSpeed() const
{
    constexpr float kSpeed = 16;
    const BFVector3 wind = {mDirection.x, mDirection.y, 0};
    return kSpeed * (wind.IsZero() ? BFVector3{1, 0, 0} : wind.GetNormalized());
}

// Only the densest rain has gusts. They come with the wind and pass the player.
void RainEffect::AdvanceGusts(float seconds, const BFVector3& viewer)
{
    constexpr float kAbove = 2, kAside = 10, kSky = 50;
    constexpr float kUpright = 12, kMoreAtSlant = 8; // gusts per second
    const BFVector3 speed = GetGustSpeed();
    for (Gust& gust : mGusts) {
        gust.age += seconds;
        gust.point += seconds * speed;
    }
    std::erase_if(mGusts, [](const Gust& gust) { return gust.age >= kGustLifetime; });
    if (GetQuality() < kLevels - 1) {
        return;
    }
    constexpr float kSteepness = 3.4142163f, kSlant = 0.707107f;
    mGustsDue += seconds * (kUpright + kMoreAtSlant * (1 - (-mDirection.z - kSlant) * kSteepness));
    for (; mGustsDue >= 1; --mGustsDue) {
        const float aside = BFRandom::GetShared().GetFloatInRange(-kAside, kAside) / speed.Length();
        const BFVector3 start = viewer - speed + BFVector3{-aside * speed.y, aside * speed.x, kAbove};
        const BFSimScene& scene = *BFSimScene::Get();
        if (mGusts.size() < kMostGusts && !scene.IsSegmentBlocked(start, start + BFVector3{0, 0, kSky}) &&
            !scene.IsSegmentBlocked(start, start + kGustLifetime * speed)) {
            mGusts.push_back({start, 0});
        }
    }
}

void RainEffect::Draw(BFCamera& camera)
{
    DrawStreaks(camera);
    constexpr float kBrightness = 1.5f; // compared with the streaks
    BFColor colour = kBrightness * GetColour();
    colour.Normalize(); // bright rain must keep its hue
    for (std::uint32_t i = 0; i < mSplashes.size(); ++i) {
        mSplashMesh.SetSprite(i, mSplashes[i].point, mSplashes[i].size, colour, mSplashes[i].angle);
    }
    mSplashMesh.SetCount(std::uint32_t(mSplashes.size()));
    mSplashMesh.Draw(camera);
    DrawGusts(camera);
}

void RainEffect::DrawGusts(BFCamera& camera)
{
    constexpr float kSize = 4, kOpacity = 0.5f; // opacity peaks halfway through a gust's life
    for (std::uint32_t i = 0; i < mGusts.size(); ++i) {
        const float opacity = kOpacity * std::sin(kBFPi * mGusts[i].age / kGustLifetime);
        mGustMesh.SetSprite(i, mGusts[i].point, kSize, {1, 1, 1, opacity});
    }
    mGustMesh.SetCount(std::uint32_t(mGusts.size()));
    mGustMesh.Draw(camera);
}

void RainEffect::DrawStreaks(const BFCamera& camera) const
{
    constexpr float kHeadOpacity = 0.3f, kTailOpacity = 0.15f, kStep = 0.6f;
    const BFVector3 step = kStep * mDirection;
    const BFVector3 tail = (GetQuality() == kLevels - 1 ? -0.9f : -0.6f) * mDirection;
    const std::array offsets = {BFVector3(), BFVector3{-0.1f, -0.1f, 0} - 3 * step,
                                BFVector3{0.1f, 0.1f, 0} - 6 * step, BFVector3{0.07f, -0.1f, 0} - 4 * step};
    const auto& [red, green, blue, alpha] = GetColour();
    const std::uint32_t head = BFColor{red, green, blue, kHeadOpacity}.ToARGB();
    const std::uint32_t end = BFColor{red, green, blue, kTailOpacity}.ToARGB();
    std::vector<BFDirect3DDrawManager::Line> lines;
    for (const Particle& drop : GetParticles()) {
        if (drop.isFalling && (drop.position - camera.mEye).Dot(camera.GetView().forward) > 0) {
            for (const BFVector3& offset : offsets) {
                lines.push_back({drop.position + offset, drop.position + offset + tail, head, end});
            }
        }
    }
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    BFPCDevice& device = renderer.GetPCDevice();
    renderer.SetWorldMatrix({});
    device.SetBlend(true, gfx::SrcAlpha, gfx::InvSrcAlpha);
    device.SetAlphaTest(false);
    device.SetDepth(true, gfx::LessEqual, false, 0);
    device.SetVertexFormat(device.GetShaders().vsDiffuse.plain, 0);
    device.SetPixelShader(device.GetShaders().psColour);
    renderer.GetDrawManager().DrawLines(lines);
}

void RainEffect::Write(std::ostream& out) const
{
    WeatherEffect::Write(out);
    WriteBytes(out, mDirection);
}

void RainEffect::Read(std::istream& in)
{
    WeatherEffect::Read(in);
    SetDirection(ReadBytes<BFVector3>(in));
}

#include "common/code/scene/nodes/BFRayBundleNode.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFPerlinNoise.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <bit>
#include <utility>

namespace {

constexpr std::uint32_t kMostRays = 0xFFFF;
constexpr float kLongestTime = 3600; // in seconds; noise loses precision at large values

float GetNoise(float x, float y)
{
    return BFPerlinNoise::Get().PerlinNoise2D(x, y);
}

float Move(float place, float distance, float width) // place: from 0 to 1 across the width
{
    return width > 0 ? place + distance / width : place;
}

std::uint32_t SetAlpha(std::uint32_t colour, float alpha) // alpha: a factor for the colour's own
{
    return std::uint32_t(std::lrint(alpha * float(colour >> 24))) << 24 | (colour & 0xFFFFFF);
}

} // namespace

bool BFRayBundleNode::LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version)
{
    if (!BFGroupNode::LoadPOB(in, fileVersion, version)) {
        return false;
    }
    ReadBytes<std::uint32_t>(in);
    const auto flags = ReadBytes<std::uint32_t>(in);
    mTexture.ReadBin(in);
    const auto settings = ReadBytes<Settings>(in);
    return in && Rebuild(flags, settings);
}

bool BFRayBundleNode::Rebuild(std::uint32_t flags, const Settings& settings)
{
    if (std::uint32_t(settings.countX) * settings.countY > kMostRays) {
        return false;
    }
    mFlags = flags;
    mSettings = settings;
    PlaceSpots();
    mRays.resize(mSpots.size());
    const float longest = mSettings.length + mSettings.lengthNoise.amplitude;
    BFBox box = GetLocalBox();
    for (std::size_t i = 0; i < mRays.size(); ++i) {
        Ray& ray = mRays[i];
        Shape(ray, mSpots[i]);
        ray.size = mSettings.size;
        ray.firstColour = SetAlpha(mSettings.firstColour, mSettings.alpha);
        ray.secondColour = SetAlpha(mSettings.secondColour, mSettings.alpha);
        box.AddPoint(ray.foot);
        box.AddPoint(ray.foot + longest * ray.direction);
    }
    SetLocalSphere(mRays.empty() ? BFSphere() : BFSphere{box.GetCenter(), box.GetRadius()});
    UpdateTransform();
    CreateMesh();
    return true;
}

void BFRayBundleNode::CreateMesh()
{
    BFRenderer* renderer = BFRenderer::Get();
    if (!renderer) {
        return;
    }
    BFPCMaterialDescEx desc;
    desc.SetDepthState(true, desc.kDepthLessEqual, false, 0);
    const BFRef<BFSurface> texture =
        mTexture.IsEmpty() ? BFRef<BFSurface>()
                           : renderer->GetSurfaceManager().GetTexture(mTexture, BFPerformanceType::Effect);
    if (texture) {
        desc.SetPrimaryTexture(texture, 1, desc.kClamp, desc.kLinear);
        if (texture->Has(BFSurface::kBlends)) {
            const BFBProperties& image = texture->GetImageInfo();
            desc.SetBlend(image.mSourceBlend, image.mDestBlend);
            desc.SetAlphaTest(image.mSourceBlend == desc.kSrcAlpha, desc.kGreaterEqual, 2);
        }
    }
    const auto rays = BFRef<BFParticleGeometry>::Take(new BFParticleGeometry(BFParticleGeometry::kRay));
    rays->SetVertexCount(std::uint32_t(mRays.size()));
    rays->SetMaterial(renderer->FindOrCreateMaterial(desc).Get());
    mMesh = BFRef<BFParticleMesh>::Take(new BFParticleMesh);
    mMesh->AddSubMesh(rays);
    mMesh->SetCulled(false); // the node is culled instead
    mMesh->SetSortedDraw(true, true);
    mMesh->SetDrawCount(std::uint32_t(mRays.size()));
}

void BFRayBundleNode::FillMesh()
{
    BFGeometry& rays = *mMesh->GetSubMesh(0);
    rays.SetWorldSphere(GetWorldSphere()); // for sorting
    for (std::size_t i = 0; i < mRays.size(); ++i) {
        const Ray& ray = mRays[i];
        rays.Get<kPositions>()[i] = GetWorld().TransformVector(ray.foot) + GetWorld().position;
        rays.Get<kParticleVelocities>()[i] = GetWorld().TransformVector(ray.direction);
        rays.Get<kTrailWords>()[i] = std::bit_cast<std::uint32_t>(ray.length);
        rays.Get<kParticleSizes>()[i] = ray.size;
        rays.Get<kPackedColours>()[i] = ray.firstColour;
        rays.Get<kTrailSecondWords>()[i] = ray.secondColour;
    }
}

void BFRayBundleNode::Draw(BFCamera& camera, int category)
{
    if (IsHidden() || !mMesh) {
        return;
    }
    BFCamera::PlaneMask planes = 0;
    if (!camera.mCulling || !IsCulled() || !camera.CullSphereMasked(GetWorldSphere(), planes)) {
        if (const BFClockMgr* const clock = BFClockMgr::Get()) { // stands still while paused
            Animate(clock->GetTime(), camera.GetSceneEye());
        }
        FillMesh();
        mMesh->Draw(camera, category);
    }
    camera.RestorePlanes(planes);
}

BFRef<BFGroupNode> BFRayBundleNode::Copy()
{
    auto copy = BFRef<BFRayBundleNode>::Take(new BFRayBundleNode);
    copy->CopyGroup(*this);
    copy->mTexture = mTexture;
    copy->Rebuild(mFlags, mSettings);
    return copy;
}

void BFRayBundleNode::ComputeWorldBounds()
{
    const BFSphere& local = GetLocalSphere();
    SetWorldSphere({GetWorld().TransformVector(local.center) + GetWorld().position, local.radius});
}

void BFRayBundleNode::PlaceSpots()
{
    mSpots.clear();
    const int countX = mSettings.countX;
    const int countY = mSettings.countY;
    const auto seed = float(BFRandom::GetShared().GetSeed()); // different in every game
    for (int i = 0; i < countX * countY; ++i) {
        const int x = i % countX;
        const int y = i / countX;
        const auto k = float(i);
        float u = float(x + 1) / float(countX + 1);
        float v = float(y + 1) / float(countY + 1);
        if (mSettings.pattern == kScatter) {
            mSpots.push_back({GetNoise(seed * 0.031416f, k * 0.888f + 0.01f) + 0.5f,
                              GetNoise(k * 0.12345f + 0.01f, seed * 0.00666f) + 0.5f,
                              GetNoise(seed * 0.031416f, k * 0.0846f + 0.51f) + 0.5f,
                              GetNoise(k * 0.21354234f + 0.51f, seed * 0.00666f) + 0.5f});
            continue;
        }
        if (mSettings.pattern == kDisc) {
            u = float(x) / float(std::max(countX - 1, 1));
            v = float(y) / float(std::max(countY - 1, 1));
            if ((0.5f - u) * (0.5f - u) + (0.5f - v) * (0.5f - v) > 0.25f) {
                continue;
            }
        } else if (mSettings.pattern == kStaggered && (x + y) % 2 != 0) {
            continue;
        }
        mSpots.push_back({u, v, u, v});
    }
}

void BFRayBundleNode::Shape(Ray& ray, Spot spot) const
{
    const Settings& s = mSettings;
    const auto getScale = [this](const Noise& noise, Flags flag) {
        return mFlags & flag ? noise.frequency * mTime : noise.frequency;
    };
    const auto move = [&](float& u, float& v, const Noise& noise, Flags flag, float width, float depth) {
        const float a = u * getScale(noise, flag);
        const float b = v * getScale(noise, flag);
        u = Move(u, GetNoise(a, b) * noise.amplitude, width);
        v = Move(v, GetNoise(b, a) * noise.amplitude, depth);
    };
    move(spot.u, spot.v, s.footNoise, kFoot, s.baseWidth, s.baseDepth);
    move(spot.topU, spot.topV, s.topNoise, kTop, s.topWidth, s.topDepth);

    const float lengthScale = getScale(s.lengthNoise, kLength);
    const float change = GetNoise(spot.u * lengthScale, spot.v * lengthScale) * s.lengthNoise.amplitude;
    ray.length = std::max(s.length + (mFlags & kLength ? change : std::abs(change)), 0.0f);

    ray.foot = {(spot.u - 0.5f) * s.baseWidth, (spot.v - 0.5f) * s.baseDepth, 0};
    const BFVector3 top = {(spot.topU - 0.5f) * s.topWidth + std::tan(s.tiltX) * s.height,
                           (spot.topV - 0.5f) * s.topDepth + std::tan(s.tiltY) * s.height, s.height};
    ray.direction = (top - ray.foot).GetNormalized();
}

void BFRayBundleNode::Colour(Ray& ray, const BFVector3& eye) const
{
    const Noise& noise = mSettings.alphaNoise;
    const float scale = mFlags & kAlpha ? noise.frequency * mTime : noise.frequency;
    float alpha = mSettings.alpha + GetNoise(ray.foot.x * scale, ray.foot.y * scale) * noise.amplitude;
    if (mFlags & kFadesEndOn) {
        const float endOn =
            (eye - ray.foot).GetNormalized().Dot(ray.direction) - 0.998f; // within 3.6 degrees
        alpha *= 1 - std::max(endOn, 0.0f) * 499.99997f;
    }
    alpha = std::clamp(alpha, 0.0f, 1.0f);
    ray.firstColour = SetAlpha(mSettings.firstColour, alpha);
    ray.secondColour = SetAlpha(mSettings.secondColour, alpha);
}

void BFRayBundleNode::Animate(float time, const BFVector3& eye)
{
    const float passed = time - std::exchange(mLastUpdate, time);
    if (passed <= 0) { // game time restarts with each mission
        return;
    }
    mTime = std::fmod(mTime + passed, kLongestTime);
    const BFVector3 localEye = GetWorld().ToLocalVector(eye - GetWorld().position);
    const Noise& sizeNoise = mSettings.sizeNoise;
    const float sizeScale = mFlags & kSize ? sizeNoise.frequency * mTime : sizeNoise.frequency;
    for (std::size_t i = 0; i < mRays.size(); ++i) {
        Ray& ray = mRays[i];
        if (mFlags & (kLength | kFoot | kTop)) {
            Shape(ray, mSpots[i]);
        }
        if (mFlags & (kAlpha | kFadesEndOn)) {
            Colour(ray, localEye);
        }
        ray.size =
            mSettings.size + GetNoise(ray.foot.x * sizeScale, ray.foot.y * sizeScale) * sizeNoise.amplitude;
    }
}

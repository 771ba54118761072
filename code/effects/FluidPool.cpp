#include "code/effects/FluidPool.h"

#include "code/effects/RoomLights.h"
#include "common/code/core/BFMath.h"
#include "common/code/core/BFRandom.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

namespace {

constexpr std::size_t kMostBlobs = 32;
constexpr float kFirstSize = 0.1f;

struct Look {
    BFColor colour;
    const char* reflection; // texture of reflected surroundings
    float shine;
};
constexpr std::array<Look, FluidPool::kFluidCount> kLooks = {
    {{{0, 0, 0, 1}, "oil_sheen.bfb", 0.15f},
     {{0.137f, 0.035f, 0.035f, 1}, "fluid_reflection.bfb", 0.15f},
     {{0.157f, 0.157f, 0.157f, 0.25f}, "fluid_reflection.bfb", 0.5f},
     {{0.251f, 0.125f, 0.047f, 1}, "fluid_reflection.bfb", 0.1f}}};

BFRef<BFPCPrimitive> MakeMaterial(const Look& fluid)
{
    using Words = BFPCStateWords;
    constexpr int kFluidKind = 4;
    constexpr float kInFront = -0.0001f;
    BFRenderer* const renderer = BFRenderer::Get();
    if (!renderer) {
        return {};
    }
    const auto load = [renderer](const char* name) {
        return renderer->GetSurfaceManager().GetTexture(name, BFPerformanceType::Effect);
    };
    BFPCMaterialDescEx look;
    look.mSpecialKind = kFluidKind;
    look.SetPrimaryTexture(load("fluid_splash4.bfb"), 1, Words::kClamp, Words::kLinear);
    look.SetSphereEnvTexture(load(fluid.reflection), fluid.shine, Words::kLinear);
    look.SetBlend(Words::kSrcAlpha, Words::kInvSrcAlpha);
    look.SetAlphaTest(true, Words::kGreaterEqual, 2);
    look.SetDepthState(true, Words::kDepthLessEqual, false, kInFront);
    look.mCullMode = Words::kCullNone;
    return renderer->FindOrCreateMaterial(look);
}

} // namespace

FluidPool::FluidPool(Fluid fluid) : mFluid(fluid), mSprites(SpriteMesh::kLying, kMostBlobs)
{
    mSprites.SetMaterial(MakeMaterial(kLooks[fluid]).Get());
}

BFColor FluidPool::GetColour(Fluid fluid)
{
    return kLooks[fluid].colour;
}

void FluidPool::Claim(std::int32_t owner, BFRoom& room)
{
    if (mOwner != owner) {
        mOwner = owner;
        mRoom = &room;
        mBlobs.clear();
        mNext = 0;
    }
}

void FluidPool::AddFluid(float volume, const BFVector3& point, const BFVector3& normal)
{
    constexpr float kOpaqueReach = 0.2f, kOffset = 0.03f, kAbove = 0.01f;
    const bool isClear = GetColour(mFluid).alpha < 1;
    mIsSpreading = true;
    const std::size_t together = isClear ? 1 : 2; // two overlapping blobs make an uneven edge
    for (std::size_t i = 0; i < mBlobs.size(); i += together) {
        Blob& blob = mBlobs[i];
        if (BFVector3::Distance(blob.position, point) < (isClear ? blob.size / 2 : kOpaqueReach)) {
            blob.volume += volume;
            mBlobs[i + together - 1].volume = blob.volume;
            return;
        }
    }
    BFRandom& random = BFRandom::GetShared();
    const BFColor light = RoomLights::GetEffectLight(*mRoom, point + kOffset * normal);
    const BFColor own = GetColour(mFluid);
    for (std::size_t i = 0; i < together; ++i) {
        const BFQuaternion upright = BFQuaternion().SetFromTwoVectors({0, 0, 1}, normal);
        const BFQuaternion spin =
            BFQuaternion().SetFromAxisAngle({0, 0, 1}, random.GetFloatInRange(0, kBFPi));
        const BFVector3 aside = {random.GetFloatInRange(-kOffset, kOffset),
                                 random.GetFloatInRange(-kOffset, kOffset), 0};
        const Blob blob = {point + upright.Rotate(aside) + kAbove * normal,
                           (upright * spin).ToMatrix3(),
                           {own.red * light.red, own.green * light.green, own.blue * light.blue, own.alpha},
                           volume,
                           kFirstSize,
                           kFirstSize};
        if (mBlobs.size() < kMostBlobs) {
            mBlobs.push_back(blob);
        } else {
            mBlobs[mNext] = blob;
            mNext = (mNext + 1) % kMostBlobs;
        }
    }
}

void FluidPool::Update(float seconds)
{
    constexpr float kThick = 0.03f, kThin = 0.015f, kSpeed = 0.2f;
    if (!mIsSpreading) {
        return;
    }
    mIsSpreading = false;
    for (Blob& blob : mBlobs) {
        if (blob.volume > kThick * kBFPi * blob.size * blob.size / 4) {
            blob.target = 2 * std::sqrt(blob.volume / (kThin * kBFPi));
        }
        if (blob.size < blob.target) {
            blob.size = std::min(blob.size + seconds * kSpeed, blob.target);
            mIsSpreading = true;
        }
    }
}

void FluidPool::Draw(BFCamera& camera)
{
    if (mBlobs.empty() || !mRoom->IsVisibleThisFrame()) {
        return;
    }
    for (std::uint32_t i = 0; i < mBlobs.size(); ++i) {
        const Blob& blob = mBlobs[i];
        mSprites.SetLying(i, blob.position, blob.rotation, blob.size, blob.colour);
    }
    mSprites.SetCount(std::uint32_t(mBlobs.size()));
    mSprites.Draw(camera);
}

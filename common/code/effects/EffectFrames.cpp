#include "common/code/effects/EffectFrames.h"

#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <cmath>

namespace {

BFRef<BFPCPrimitive> MakeMaterial(const BFRef<BFSurface>& texture, EffectFrames::Use use)
{
    constexpr float kInFront = -0.0001f;
    using Words = BFPCStateWords;
    const BFBProperties& image = texture->GetImageInfo();
    BFPCMaterialDescEx look;
    look.SetPrimaryTexture(texture, 1, Words::kClamp, Words::kLinear);
    look.SetBlend(image.mSourceBlend, image.mDestBlend);
    if (image.mSourceBlend == Words::kSrcAlpha) {
        look.SetAlphaTest(true, Words::kGreaterEqual, 2);
    }
    look.SetDepthState(true, Words::kDepthLessEqual, false, use == EffectFrames::kOnSurface ? kInFront : 0);
    // Marks on surfaces keep culling: on a thin wall, they must not be visible from behind.
    if (use != EffectFrames::kOnSurface) {
        look.mCullMode = Words::kCullNone;
    }
    return BFRenderer::Get()->FindOrCreateMaterial(look);
}

} // namespace

EffectFrames::EffectFrames(const BFString& texture, Use use)
{
    const BFRenderer* const renderer = BFRenderer::Get();
    if (!renderer) {
        return;
    }
    BFSurfaceManager& surfaces = renderer->GetSurfaceManager();
    const BFRef<BFSurface> first = surfaces.GetTexture(texture, BFPerformanceType::Effect);
    if (!first) {
        return;
    }
    const BFBProperties& image = first->GetImageInfo();
    if (!image.IsAnimated() || image.mFrames.empty()) {
        mMaterials.push_back(MakeMaterial(first, use));
        return;
    }
    mPeriod = 1000 * image.mFramePeriod;
    for (const BFString& frame : image.mFrames) {
        if (const BFRef<BFSurface> surface = surfaces.GetTexture(frame, BFPerformanceType::Effect)) {
            mMaterials.push_back(MakeMaterial(surface, use));
        }
    }
}

BFPCPrimitive* EffectFrames::GetAt(float age) const
{
    if (mMaterials.empty()) {
        return nullptr;
    }
    const auto count = float(mMaterials.size());
    const float frame = mPeriod > 0 ? std::fmod(std::max(age, 0.0f), mPeriod) / mPeriod * count : 0;
    return mMaterials[std::size_t(std::min(frame, count - 1))].Get();
}

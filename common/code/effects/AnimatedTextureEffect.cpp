#include "common/code/effects/AnimatedTextureEffect.h"

#include "common/code/core/BFMath.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <bit>

namespace {

BFVector2 GetSpeed(const BFBProperties& image)
{
    return {std::bit_cast<float>(image.mOther[0]), std::bit_cast<float>(image.mOther[1])};
}

bool HasFrames(const BFBProperties& image)
{
    return image.mFlags[BFBProperties::kHasFrames] && image.mFramePeriod > 0 && !image.mFrames.empty();
}

bool Moves(const BFBProperties& image)
{
    const BFVector2 speed = GetSpeed(image);
    return image.mFlags[BFBProperties::kIsAnimated] &&
           image.mAnimationMode <= AnimatedTextureEffect::kRotate && (speed.x != 0 || speed.y != 0);
}

} // namespace

AnimatedTextureEffect::AnimatedTextureEffect(BFModelGeometry& part, BFPCMaterialDesc::Slot slot,
                                             const BFBProperties& image)
    : mPart(&part), mSlot(slot),
      mSet(slot == BFPCMaterialDesc::kFirstBlend || (part.GetMaterial() && part.GetMaterial()->HasDarkmap()))
{
    if (HasFrames(image)) {
        BFSurfaceManager& textures = BFRenderer::Get()->GetSurfaceManager();
        for (const BFString& name : image.mFrames) {
            mFrames.push_back(textures.GetTexture(name, BFPerformanceType::Level));
        }
        mFrame = mFrames.size(); // no frame is shown yet
        mPeriod = image.mFramePeriod;
    }
    if (Moves(image) && part.GetTextureSetCount() > mSet) {
        mMode = Mode(image.mAnimationMode);
        mSpeed = GetSpeed(image);
        mAtRest = std::make_shared<const std::vector<BFVector2>>(part.Get<kTextureSets>()[mSet]);
        part.mIsDynamic = true;
    }
}

std::unique_ptr<BFGeometryEffect> AnimatedTextureEffect::CopyTo(BFGeometry& geometry) const
{
    auto copy = std::make_unique<AnimatedTextureEffect>(*this);
    copy->mPart = &geometry;
    return copy;
}

void AnimatedTextureEffect::Update()
{
    const float now = BFClockMgr::Get()->GetTime();
    if (!mFrames.empty()) {
        const float phase = std::fmod(now, mPeriod) / mPeriod;
        ShowFrame(std::min(std::size_t(phase * float(mFrames.size())), mFrames.size() - 1));
    }
    if (mAtRest) {
        MoveTexture(now);
    }
}

void AnimatedTextureEffect::ShowFrame(std::size_t frame)
{
    if (frame == mFrame || !mFrames[frame] || !mPart->GetMaterial()) {
        return;
    }
    mFrame = frame;
    BFPCMaterialDescEx look;
    mPart->GetMaterial()->WriteToDesc(look);
    look.GetTexture(mSlot).surface = mFrames[frame];
    mPart->SetMaterial(BFRenderer::Get()->FindOrCreateMaterial(look).Get());
}

void AnimatedTextureEffect::MoveTexture(float now)
{
    const BFVector2 middle = {0.5f, 0.5f};
    const BFVector2 offset = {std::fmod(now * mSpeed.x, 1.0f), std::fmod(now * mSpeed.y, 1.0f)};
    const float angle = std::fmod(now * mSpeed.x, 360.0f) * kBFPi / 180;
    const float cosine = std::cos(angle), sine = std::sin(angle);
    std::vector<BFVector2>& places = mPart->Get<kTextureSets>()[mSet];
    for (std::size_t i = 0; i < std::min(places.size(), mAtRest->size()); ++i) {
        const BFVector2& base = (*mAtRest)[i];
        const BFVector2 way = base - middle;
        places[i] = mMode == kScroll
                        ? base + offset
                        : middle + BFVector2{cosine * way.x - sine * way.y, cosine * way.y + sine * way.x};
    }
    mPart->MarkChanged(kTextureSets);
}

void StartTextureAnimations(BFModelGeometry& part)
{
    BFPCMaterialDescEx look;
    if (const BFPCPrimitive* const material = part.GetMaterial()) {
        material->WriteToDesc(look);
    }
    for (const auto slot : {BFPCMaterialDesc::kPrimary, BFPCMaterialDesc::kFirstBlend}) {
        const BFSurface* const texture = look.Has(slot) ? look.GetTexture(slot).surface.Get() : nullptr;
        if (texture && (HasFrames(texture->GetImageInfo()) || Moves(texture->GetImageInfo()))) {
            part.AttachEffect(std::make_unique<AnimatedTextureEffect>(part, slot, texture->GetImageInfo()));
        }
    }
}

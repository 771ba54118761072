#pragma once

#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/geometry/BFModelGeometry.h"

// Animates a texture on a part of a model: shows its frames in turn, scrolls it or rotates it about its
// centre, as the image's properties specify.
class AnimatedTextureEffect final : public BFGeometryEffect {
public:
    enum Mode : std::uint32_t { kScroll, kRotate }; // stored in images

    AnimatedTextureEffect(BFModelGeometry& part, BFPCMaterialDesc::Slot slot, const BFBProperties& image);

    void Update() override;
    std::unique_ptr<BFGeometryEffect> CopyTo(BFGeometry& geometry) const override;

private:
    void ShowFrame(std::size_t frame);
    void MoveTexture(float now);

    BFGeometry* mPart;
    BFPCMaterialDesc::Slot mSlot;
    std::size_t mSet; // index of its texture coordinates; light maps use set 0

    std::vector<BFRef<BFSurface>> mFrames;
    float mPeriod = 0; // duration of all frames together, in seconds
    std::size_t mFrame = 0;

    Mode mMode = kScroll;
    BFVector2 mSpeed; // in texture widths per second; kRotate: x in degrees per second
    std::shared_ptr<const std::vector<BFVector2>> mAtRest; // original coordinates; null if they don't change
};

// Animates the first two textures of a part, whose material must already be set.
void StartTextureAnimations(BFModelGeometry& part);

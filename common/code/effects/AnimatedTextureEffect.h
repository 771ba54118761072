#pragma once

#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/geometry/BFModelGeometry.h"

class BFPCPrimitive;

// Moves a texture on a part of a model: through its frames, over the surface or round its middle. What its
// image says decides.
class AnimatedTextureEffect final : public BFGeometryEffect {
public:
    enum Mode : std::uint32_t { kScroll, kRotate }; // images hold these numbers

    AnimatedTextureEffect(BFModelGeometry& part, BFPCMaterialDesc::Slot slot, const BFBProperties& image);

    void Update() override;
    std::unique_ptr<BFGeometryEffect> CopyTo(BFGeometry& geometry) const override;

private:
    void ShowFrame(std::size_t frame);
    void MoveTexture(float now);

    BFGeometry* mPart;
    BFPCMaterialDesc::Slot mSlot;

    std::vector<BFRef<BFSurface>> mFrames;
    std::vector<BFRef<BFPCPrimitive>> mMaterials; // those that have been shown
    float mPeriod = 0;                            // of all frames, in seconds
    std::size_t mFrame = 0;

    Mode mMode = kScroll;
    BFVector2 mSpeed; // widths of the texture a second; of a turn the degrees
    std::shared_ptr<const std::vector<BFVector2>> mAtRest; // null when it stays where it is
};

// For a part that has its material: its first two textures can move.
void StartTextureAnimations(BFModelGeometry& part);

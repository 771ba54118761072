/*
 * Builds the render material for a component's quads from the look stored in the model and from
 * what the texture says about itself. SetUp and ChangeTexture both end here, after they have
 * updated mLook. The image's own blending and alpha test are applied after the look's, so they win
 * where both exist.
 */
#include "common/code/ui/BFComponentModel.h"

#include "common/code/core/BFFileSystem.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/geometry/BFDynamicMesh.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

void BFComponentModel::SetMaterial()
{
    BFRenderer* const renderer = BFRenderer::Get();
    // Before SetUp there is no geometry to give a material to. Returning here also leaves the
    // texture size as it was.
    if (!mGeometry || !renderer || !renderer->IsDeviceReady()) {
        return;
    }
    BFPCMaterialDescEx material;
    material.SetDepthState(false, material.kDepthNever, false, 0);
    // The blend flag also serves as the reference value, 1 with blending and 0 without.
    material.SetAlphaTest(mLook.testsAlpha, material.kGreaterEqual, mLook.blends);
    // A local copy, so that an image that turns blending on doesn't alter mLook and affect the
    // next texture.
    bool blends = mLook.blends;

    BFRef<BFSurface> texture;
    if (!mLook.texture.IsEmpty()) {
        const BFString file = MakeFilePath(mLook.texture);
        texture = renderer->GetSurfaceManager().GetTexture(file, BFPerformanceType::Interface);
    }
    // Reset to 0 when there is no texture, so that the size of a previous one doesn't linger after
    // ChangeTexture.
    mTextureWidth = texture ? std::uint16_t(texture->GetWidth()) : std::uint16_t(0);
    mTextureHeight = texture ? std::uint16_t(texture->GetHeight()) : std::uint16_t(0);
    if (texture) {
        // The player's texture filter is only for models: with some drivers it would blur text.
        const bool hasMipLevels = texture->Has(BFSurface::kHasMipLevels);
        material.SetPrimaryTexture(texture, 1, material.kWrap,
                                   hasMipLevels ? material.kLinearMips : material.kLinear);
        const BFBProperties& image = texture->GetImageInfo();
        if (texture->Has(BFSurface::kBlends)) { // an image can specify its own blending
            blends = true;
            material.mSrcBlend = image.mSourceBlend;
            material.mDestBlend = image.mDestBlend;
        }
        if (texture->Has(BFSurface::kTestsAlpha)) {
            material.SetAlphaTest(true, image.mAlphaFunction, image.mAlphaReference);
        }
    }
    // Set last because either the look or the image can ask for blending. An image can turn it on
    // but not off.
    if (blends) {
        material.mStateFlags |= BFPCMaterialDesc::kBlends;
    }
    mGeometry->SetMaterial(renderer->FindOrCreateMaterial(material).Get());
    mMesh->Refresh(0);
}

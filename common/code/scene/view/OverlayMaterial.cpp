#include "common/code/scene/view/OverlayMaterial.h"

#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

namespace {

void BlendLikeImage(const BFSurface& texture, BFPCMaterialDesc& desc)
{
    const BFBProperties& image = texture.GetImageInfo();
    desc.SetBlend(image.mSourceBlend, image.mDestBlend);
    if (image.mSourceBlend == BFPCMaterialDesc::kSrcAlpha) {
        desc.SetAlphaTest(true, BFPCMaterialDesc::kGreaterEqual, 1);
    }
}

BFRef<BFPCPrimitive> CreateDepthlessMaterial(const BFPCPrimitive* material)
{
    BFRenderer* renderer = BFRenderer::Get();
    if (!renderer || !material) {
        return {};
    }
    BFPCMaterialDescEx desc;
    material->WriteToDesc(desc);
    desc.SetDepthState(false, BFPCMaterialDesc::kDepthLessEqual, false, 0);
    return renderer->FindOrCreateMaterial(desc);
}

} // namespace

BFRef<BFPCPrimitive> CreateOverlayMaterial(const BFString& texture, bool isOnSurface)
{
    constexpr float kInFront = -0.0001f;
    BFRenderer* renderer = BFRenderer::Get();
    if (!renderer || !renderer->IsDeviceReady()) {
        return {};
    }
    const BFRef<BFSurface> surface =
        renderer->GetSurfaceManager().GetTexture(texture, BFPerformanceType::Level);
    if (!surface) {
        return {};
    }
    BFPCMaterialDescEx desc;
    desc.SetPrimaryTexture(surface, 1, BFPCMaterialDesc::kClamp, BFPCMaterialDesc::kLinear);
    if (surface->Has(BFSurface::kBlends)) {
        BlendLikeImage(*surface, desc);
    } else if (isOnSurface) {
        desc.SetBlend(BFPCMaterialDesc::kOne, BFPCMaterialDesc::kOne);
    }
    if (isOnSurface) {
        desc.SetDepthState(true, BFPCMaterialDesc::kDepthLessEqual, false, kInFront);
    } else {
        desc.mCullMode = BFPCMaterialDesc::kCullNone;
        desc.SetDepthState(false, BFPCMaterialDesc::kDepthLessEqual, false, 0);
    }
    return renderer->FindOrCreateMaterial(desc);
}

void IgnoreDepth(BFModelNode& model)
{
    for (std::uint32_t i = 0; i < model.GetSubMeshCount(); ++i) {
        BFGeometry& part = *model.GetSubMesh(i);
        part.SetMaterial(CreateDepthlessMaterial(part.GetMaterial()).Get());
    }
    model.RefreshNoHook();
}

// Materials and their device state.
#include "common/code/render/BFDirect3DRenderer.h"

#include "common/code/animation/BFSkinnedGeometry.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/render/BFPCGeometryBatch.h"
#include "common/code/render/BFPCSkinnedBatch.h"
#include "common/code/render/material/BFPCMaterialDesc.h"

BFPCDevice& BFDirect3DRenderer::GetPCDevice()
{
    mPCDevice->RestoreDeviceObjects();
    return *mPCDevice;
}

void BFDirect3DRenderer::OnWorldMatrix(const BFMatrix& matrix)
{
    mPCDevice->GetTransforms().SetWorldMatrix(matrix);
}

void BFDirect3DRenderer::Begin2DPass()
{
    mPCDevice->ResetRenderStates();
    FogOff();
    SetClipPlane({});
    SetBaseMatrix({});
    BFView view = GetViewData();
    view.viewport = mViewport;
    view.view = {};
    view.projection = {{2, 0, 0, 0}, {0, -2, 0, 0}, {0, 0, 1, 0}, {-1, 1, 0, 1}};
    SetView(view);
    SetWorldMatrix({});
}

bool BFDirect3DRenderer::DrawMovie(float volume)
{
    const bool drawn = mMovie->Draw(*mTargets.color, volume);
    mPCDevice->ResetRenderStates(); // playing the movie has changed them
    return drawn;
}

BFRef<BFPCPrimitive> BFDirect3DRenderer::ReadMaterial(std::istream& in)
{
    BFPCMaterialDescEx desc;
    return desc.ReadBinary(in) ? FindOrCreateMaterial(desc) : BFRef<BFPCPrimitive>();
}

void BFDirect3DRenderer::WriteMaterial(std::ostream& out, const BFPCPrimitive& material)
{
    BFPCMaterialDescEx desc;
    material.WriteToDesc(desc);
    desc.WriteBinary(out);
}

BFRef<BFPCPrimitive> BFDirect3DRenderer::ShareMaterial(const BFPCPrimitive& material)
{
    BFPCMaterialDescEx desc;
    material.WriteToDesc(desc);
    return FindOrCreateMaterial(desc);
}

BFRef<BFPCPrimitive> BFDirect3DRenderer::ShareMaterial(const BFPCPrimitive& material,
                                                       const std::optional<BFColor>& colour,
                                                       const BFMaterialProperties& properties)
{
    BFPCMaterialDescEx desc;
    material.WriteToDesc(desc);
    desc.SetState(BFPCMaterialDesc::kHasColour, colour.has_value());
    desc.SetColor(colour.value_or(desc.mColor));
    desc.mMaterial = properties;
    return FindOrCreateMaterial(desc);
}

std::unique_ptr<BFDeviceData> BFDirect3DRenderer::CreateDeviceDataFor(BFGeometry& geometry)
{
    const BFGeometry::Kind kind = geometry.GetKind();
    if (kind == BFGeometry::kSkinned) {
        return std::make_unique<BFPCSkinnedBatch>(static_cast<BFSkinnedGeometry&>(geometry));
    }
    const bool isKnown = kind >= BFGeometry::kParticles && kind < BFGeometry::kSkinned;
    return isKnown ? std::make_unique<BFPCGeometryBatch>(geometry) : nullptr;
}

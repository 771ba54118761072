// Passes that add the scene's lights to a surface.
#include "common/code/render/BFPCDraw.h"

#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/render/BFPCLightConstants.h"
#include "common/code/render/BFPCLookupTextures.h"
#include "common/code/scene/geometry/BFPolygonalGeometry.h"
#include "common/code/scene/geometry/BFProjectionClipper.h"

#include <numeric>

namespace {

using Light = BFLightRegistry::Entry;

// The lights of the batch being drawn. All draws reuse the memory.
struct BFPCLightLists {
    std::vector<const Light*> triangles, projectors, highlights;
} gLists;

BFProjectorNode& GetProjector(const Light& light)
{
    return static_cast<BFProjectorNode&>(*light.light);
}

// Reverses the indices, because the device expects the opposite winding.
void DrawProjection(const BFProjectionClipper& clipper, std::uint32_t count)
{
    static std::vector<BFProjectedMesh::Vertex> sVertices;
    BFDirect3DDrawManager& manager = BFDirect3DRenderer::Get()->GetDrawManager();
    const BFDirect3DDrawManager::Buffers buffers = manager.ReserveDynamicBuffers(count, count);
    if (buffers.vertices.empty()) {
        return;
    }
    sVertices.resize(count);
    clipper.WriteToVertexBuffer(sVertices);
    std::ranges::transform(sVertices, buffers.vertices.begin(), [](const BFProjectedMesh::Vertex& vertex) {
        return BFDynamicVertex{vertex.position, vertex.colour, vertex.texture.x, vertex.texture.y};
    });
    std::iota(buffers.indices.rbegin(), buffers.indices.rend(), std::uint16_t(0));
    manager.DrawDynamic();
}

BFColor GetColour(const Light& light)
{
    return light.diffuse.Scale(GetProjector(light).GetIntensity());
}

} // namespace

BFPCLightShaders::Light BFPCDraw::GetLightKind(const Light& light)
{
    return light.light->mKind == BFLightNode::kDirectional ? BFPCLightShaders::kDirectional
           : light.light->mKind == BFLightNode::kPoint     ? BFPCLightShaders::kPoint
                                                           : BFPCLightShaders::kSpot;
}

bool BFPCDraw::AllowsHighlights() const
{
    return mDesc.mMaterial.mSpecularPower != 0 && mKind.highlights >= 0 && mDevice.GetLightShaders() &&
           mRenderer.IsPerPixelLightingEnabled(mCategory);
}

bool BFPCDraw::GatherLights()
{
    gLists.triangles.clear();
    gLists.projectors.clear();
    gLists.highlights.clear();
    BFLightRegistry& lights = mRenderer.GetLightRegistry();
    if (mKind.lights == BFPCKind::kAllLights && !mDesc.Has(BFPCMaterialDesc::kBlends)) {
        for (const Light& light : lights.GetLights(BFLightRegistry::kProjected)) {
            const BFProjectorNode& projector = GetProjector(light);
            if (projector.IsSphereCulled(mBatch.GetWorldSphere())) {
                continue;
            }
            const bool isBall = projector.mProjection == BFProjectorNode::kSpherical;
            if (projector.mTexture && (projector.mClips || isBall)) {
                // Clipped triangles ignore the alpha test, so the light would show in the holes.
                if (!mDesc.Has(BFPCMaterialDesc::kTestsAlpha)) {
                    gLists.triangles.push_back(&light);
                }
            } else if (projector.mTexture || !mBatch.IsLit()) { // else the surface's shader adds the light
                gLists.projectors.push_back(&light);
            }
        }
    }
    if (AllowsHighlights()) {
        constexpr int kCharacters = 1;
        const std::size_t most = mCategory == kCharacters ? 2 : 4;
        for (const Light& light : lights.GetLights(BFLightRegistry::kDynamic)) {
            const BFLightNode::Kind kind = light.light->mKind;
            const bool fits = kind == BFLightNode::kDirectional || kind == BFLightNode::kPoint ||
                              kind == BFLightNode::kSpot;
            if (fits && gLists.highlights.size() < most) {
                gLists.highlights.push_back(&light);
            }
        }
    }
    return !gLists.highlights.empty();
}

int BFPCDraw::DrawProjectedLightPasses()
{
    for (std::size_t i = 0; i < gLists.projectors.size(); ++i) {
        const Light& light = *gLists.projectors[i];
        if (i > 0) {
            mDevice.SetBlend(true, gfx::One, gfx::One);
        }
        mDevice.SetPSColor(0, GetColour(light));
        if (GetProjector(light).mTexture) {
            DrawProjectedPicture(light);
        } else {
            DrawLamp(light);
        }
        mDevice.SetDepthWrite(false);
    }
    return int(gLists.projectors.size());
}

void BFPCDraw::DrawProjectedPicture(const Light& light)
{
    const BFProjectorNode& projector = GetProjector(light);
    const bool isCube = projector.mTexture->Has(BFSurface::kCube);
    // The projector is in the nodes' space, so the base matrix of reflections is left out.
    mDevice.SetVSMatrix(0, mRenderer.GetWorldMatrix() * projector.BuildDeviceTextureMatrix());
    BindClamped(0, projector.mTexture);
    if (mMaterial.GetPrimaryTexture()) {
        BindPrimary(1);
        Draw(mMaterial.HasDarkmap() ? mShaders.vsProjectorUV1 : mShaders.vsProjector,
             isCube ? mShaders.psProjectorCubeTextured : mShaders.psProjectorTextured);
    } else {
        Draw(mShaders.vsProjector, isCube ? mShaders.psProjectorCube : mShaders.psProjector);
    }
}

void BFPCDraw::DrawLamp(const Light& light)
{
    mDevice.SetVSLightPosition(kFirstLightRegister, light);
    BindClamped(0, mDevice.GetAttenMap2D());
    BindClamped(1, mDevice.GetAttenMap1D());
    if (mMaterial.GetPrimaryTexture()) {
        BindPrimary(2);
        Draw(mMaterial.HasDarkmap() ? mShaders.vsAttenLightUV1 : mShaders.vsAttenLight,
             mShaders.psAttenLightTextured);
    } else {
        Draw(mShaders.vsAttenLight, mShaders.psAttenLight);
    }
}

int BFPCDraw::DrawLightTrianglePasses(int passes)
{
    const BFGeometry::Kind kind = mBatch.GetGeometry().GetKind();
    if (gLists.triangles.empty() || (kind != BFGeometry::kTriangles && kind != BFGeometry::kStrips)) {
        return 0;
    }
    const auto& part = static_cast<const BFPolygonalGeometry&>(mBatch.GetGeometry());
    int drawn = 0;
    for (const Light* light : gLists.triangles) {
        BFProjectionClipper clipper(GetProjector(*light));
        const std::uint32_t count = clipper.CountProjectedVertices(part, mPlace);
        if (count == 0) {
            continue;
        }
        if (passes + drawn == 0) { // the lights are added to a black surface
            mDevice.SetPSColor(0, {0, 0, 0, mRenderer.GetDrawFade()});
            Draw(mShaders.vsDiffuse.plain, mShaders.psFactor);
        }
        BindClamped(0, GetProjector(*light).mTexture);
        mDevice.SetBlend(true, gfx::One, gfx::One);
        mDevice.SetDepth(true, gfx::LessEqual, false, -0.0001f);
        mDevice.SetVertexFormat(mShaders.vsDiffuse.plain, 0);
        mDevice.SetPixelShader(mShaders.psTextureModulate);
        DrawProjection(clipper, count);
        ++drawn;
    }
    if (drawn > 0) {
        ApplyDepth();
        mDevice.SetDepthWrite(false);
    }
    return drawn;
}

int BFPCDraw::BindHighlightTextures(const Light& light)
{
    BFSurface* const power = mRenderer.GetLookupTextures().GetSpecularPowerTexture(
        mDesc.mMaterial.mSpecularPower, mDesc.mMaterial.mSpecularScale);
    const bool hasNormals = mKind.Holds(BFPCMaterialDesc::kNormal);
    const char shine = hasNormals ? 'N' : mKind.Holds(BFPCMaterialDesc::kSpecMask) ? 'S' : 'P';
    BindTexture(hasNormals ? 0 : 1, shine);
    BindClamped(hasNormals ? 1 : 0, power);
    int stage = 2;
    if (mMaterial.HasDarkmap()) {
        BindTexture(stage++, 'D');
    }
    if (light.light->mKind == BFLightNode::kSpot) {
        BindSpotPicture(stage++, light);
    }
    return stage;
}

void BFPCDraw::BindSpotPicture(int stage, const Light& light)
{
    BindClamped(stage, light.light->mIsSquare ? mDevice.GetSquareFalloffMap() : mDevice.GetFalloffMap());
}

BFMatrix BFPCDraw::GetSpotMatrix(const Light& light) const
{
    const BFLightNode& spot = *light.light;
    if (!spot.mIsSquare) {
        return BuildSpotLightMatrix(light.modelPosition, light.modelDirection, spot.mConeAngle,
                                    light.modelRange);
    }
    const BFMatrix3& world = spot.GetWorld().rotation;
    const BFMatrix3 axes = {mPlace.ToLocalVector(world.r0), mPlace.ToLocalVector(world.r1),
                            mPlace.ToLocalVector(world.r2)};
    return BuildProjectorLightMatrix(light.modelPosition, axes, spot.mWidth, spot.mHeight, light.modelRange);
}

BFPCLightShaders::Object BFPCDraw::GetObjectKind() const
{
    const bool isLit = mBatch.IsLit() && mKind.highlights != BFPCLightShaders::kDarkmap;
    return mMaterial.IsSkinned() ? BFPCLightShaders::kSkinned
           : isLit               ? BFPCLightShaders::kLit
                                 : BFPCLightShaders::kStatic;
}

void BFPCDraw::PackLight(const Light& light)
{
    static constexpr int (*kPack[])(BFPCDevice&, int, const Light&) = {PackDirectionalLight, PackPointLight,
                                                                       PackSpotLight};
    kPack[GetLightKind(light)](mDevice, kFirstLightRegister + 1, light);
}

void BFPCDraw::LoadLight(const Light& light)
{
    if (GetObjectKind() != BFPCLightShaders::kStatic) {
        PackLight(light);
    } else if (GetLightKind(light) == BFPCLightShaders::kDirectional) {
        mDevice.SetVSLightDirection(kFirstLightRegister, light);
    } else {
        mDevice.SetVSLightPosition(kFirstLightRegister, light);
        mDevice.SetVSLightDirection(kFirstLightRegister + 1, light);
    }
}

void BFPCDraw::LoadHighlight(const Light& light)
{
    constexpr int kFirstRegister = 1;
    mDevice.SetPSColor(0, GetSpecularColour().Scale(2));
    switch (GetLightKind(light)) {
    case BFPCLightShaders::kDirectional:
        mDevice.SetPSLightDirectionAndEye(kFirstRegister, light);
        break;
    case BFPCLightShaders::kPoint:
        mDevice.SetPSLightPositionAndEye(kFirstRegister, light);
        break;
    default:
        mDevice.SetPSLightAll(kFirstRegister, light);
    }
}

void BFPCDraw::DrawPerPixelLightPasses()
{
    const BFPCLightShaders& shaders = *mDevice.GetLightShaders();
    const auto surface = std::size_t(mKind.highlights);
    const BFPCLightShaders::Object object = GetObjectKind();
    const BFColor ambient = mRenderer.GetLightRegistry().GetAmbientColour();
    ApplyDepthOfSurface();
    mDevice.SetBlend(true, gfx::One, gfx::One);
    for (const Light* light : gLists.highlights) {
        const BFPCLightShaders::Light kind = GetLightKind(*light);
        if (object != BFPCLightShaders::kStatic) {
            mDevice.SetVSColor(kFirstLightRegister, ambient);
        }
        if (kind == BFPCLightShaders::kSpot) {
            mDevice.SetVSMatrix(0, GetSpotMatrix(*light));
        }
        LoadLight(*light);
        LoadHighlight(*light);
        BindHighlightTextures(*light);
        Draw(shaders.vsPixelLight[surface][object][kind], shaders.psPixelLight[surface][kind]);
    }
}

// Passes that render shadow maps and draw shadows on surfaces.
#include "common/code/render/BFPCDraw.h"

#include "common/code/core/BFConsole.h"
#include "common/code/core/BFMath.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/render/BFPCLightConstants.h"
#include "common/code/render/BFPCShadow.h"
#include "common/code/scene/nodes/BFLightNode.h"

#include <cmath>

namespace {

float gFineSize = 1.2f, gMediumSize = 0.5f; // sizes on screen above which shadows get more samples
const BFConsoleVariable kVariables[] = {{"shadowMapBias", &BFPCShadow::depthBias, "float"},
                                        {"shadowMapSlopeBias", &BFPCShadow::slopeBias, "float"},
                                        {"shadowMapLevelMediumDim", &gFineSize, "float"},
                                        {"shadowMapLevelLowDim", &gMediumSize, "float"}};

using Desc = BFPCMaterialDesc;

// Offsets of the shadow map samples, in texels. Pixel shaders use the first 4 or all 9.
constexpr std::pair<float, float> kOffsets[] = {{0, 0},  {1, 0},   {0, 1},  {1, 1}, {-1, 1},
                                                {-1, 0}, {-1, -1}, {0, -1}, {1, -1}};

void LoadShadowSampling(BFPCDevice& device, const BFSurface& map)
{
    constexpr int kFirstRegister = 9;
    const auto size = float(map.GetWidth());
    std::array<BFVector4, 1 + std::size(kOffsets)> registers = {{{0, 0, 1 / size, size}}};
    std::ranges::transform(kOffsets, &registers[1], [size](const auto& offset) {
        return BFVector4{offset.first / size, offset.second / size, 0, 0};
    });
    device.SetPSVectors(kFirstRegister, registers);
}

// Ambient light relative to the direct light that a shadow removes.
float GetOtherLight(BFLightRegistry& lights)
{
    constexpr float kLeast = 0.001f;
    const auto getBrightness = [](const BFColor& colour) { return colour.red + colour.green + colour.blue; };
    float direct = kLeast;
    for (const BFLightRegistry::Entry& light : lights.GetLights(BFLightRegistry::kDynamic)) {
        direct += light.light->mKind == BFLightNode::kAmbient ? 0 : getBrightness(light.diffuse);
    }
    return getBrightness(lights.GetAmbientColour()) / direct;
}

} // namespace

void BFPCDraw::DrawDepth(float bias)
{
    const BFPCLightShaders* shaders = mDevice.GetLightShaders();
    if (!shaders) {
        return;
    }
    const bool isSkinned = mMaterial.IsSkinned();
    if (!mDevice.HasHardwareShadowMaps()) {
        const BFVector4 zBias[] = {{bias, 0, 0, 0}};
        mDevice.SetVSVectors(isSkinned ? 93 : 24, zBias);
    }
    const bool hasHoles = mDesc.Has(Desc::kTestsAlpha) && mMaterial.GetPrimaryTexture();
    if (hasHoles) {
        BindPrimary(0);
    }
    const bool usesSecondSet = hasHoles && mMaterial.HasDarkmap();
    Draw(isSkinned       ? shaders->vsDepthSkinned
         : usesSecondSet ? shaders->vsDepthUV1
                         : shaders->vsDepth,
         hasHoles ? shaders->psDepthAlpha : shaders->psDepth);
}

int BFPCDraw::GetShadowFilterIndex(int offset) const
{
    const BFSphere& sphere = mBatch.GetWorldSphere();
    const BFMatrix base = mRenderer.GetBaseMatrix().value_or(BFMatrix());
    const float distance =
        BFVector3::Distance(mRenderer.GetEyePosition(), base.TransformPoint(sphere.center));
    const BFVector4 onScreen =
        mRenderer.GetViewData().projection.Transform({2 * sphere.radius, 0, distance, 1});
    const float size = onScreen.x / onScreen.w;
    return std::clamp((size > gFineSize ? 2 : size > gMediumSize ? 1 : 0) + offset, 0, 2);
}

void BFPCDraw::StartShadow() const
{
    Light& light = mRenderer.GetShadow().light;
    light.modelDirection = mPlace.ToLocalVector(light.direction);
    light.modelPosition = mPlace.ToLocalPoint(light.position);
    light.modelRange = light.light->mRange / mPlace.scale;
}

void BFPCDraw::BindShadowMap(int stage)
{
    BindClamped(stage, mRenderer.GetShadow().map.Get(), mDevice.GetShadowMapFilter() == gfx::Linear);
}

void BFPCDraw::ApplyShadowStates(gfx::Blend source, gfx::Blend destination)
{
    const BFPCShadow& shadow = mRenderer.GetShadow();
    ApplyCulling();
    ApplyDepthOfSurface();
    mDevice.SetBlend(true, source, destination);
    mDevice.SetAlphaTest(true, gfx::Greater, 0);
    mDevice.SetVSMatrix(0, mDevice.GetTransforms().GetShadowMatrix(shadow.toMap));
    LoadShadowSampling(mDevice, *shadow.map);
}

// Multiplies the frame by the shadow's colour.
void BFPCDraw::DrawShadowReceive(int quality)
{
    const BFPCShadow& shadow = mRenderer.GetShadow();
    const Light& light = shadow.light;
    const BFPCLightShaders::Light kind = GetLightKind(light);
    ApplyShadowStates(gfx::DestColor, gfx::Zero);
    BindShadowMap(0);
    // With baked colours, the share of this light is unknown, so shadow.color is used.
    const bool isLit = mBatch.IsLit();
    const float left = 1 - shadow.strength;
    const BFColor color = isLit ? BFColor{left, left, left, 1} : shadow.color;
    mDevice.SetVSColor(kFirstLightRegister + 2,
                       {isLit ? GetOtherLight(mRenderer.GetLightRegistry()) : 0, 0, 0, 1});
    mDevice.SetPSColor(7, {color.red, color.green, color.blue, 1});
    mDevice.SetPSColor(8, {1 - color.red, 1 - color.green, 1 - color.blue, 1});

    const auto loadPlane = [this](const BFVector3& normal, const BFVector3& point) {
        const BFVector4 plane[] = {Extend(normal, -normal.Dot(point))};
        mDevice.SetPSVectors(5, plane);
    };
    if (kind == BFPCLightShaders::kDirectional) {
        mDevice.SetVSLightDirection(kFirstLightRegister, light);
        loadPlane(-light.modelDirection, mPlace.ToLocalPoint(shadow.origin));
    } else {
        int stage = 1;
        if (kind == BFPCLightShaders::kSpot) {
            BindSpotPicture(stage++, light);
            loadPlane(light.modelDirection, light.modelPosition);
        } else {
            const float cone = std::cos(shadow.coneAngle / 2);
            const BFVector4 registers[] = {Extend(light.modelPosition, 1 / light.modelRange),
                                           Extend(light.modelDirection, cone)};
            mDevice.SetPSVectors(5, registers);
        }
        BindClamped(stage++, mDevice.GetAttenMap2D());
        BindClamped(stage, mDevice.GetAttenMap1D());
        mDevice.SetVSLightPosition(kFirstLightRegister, light);
        mDevice.SetVSLightDirection(kFirstLightRegister + 1, light);
    }
    const BFPCLightShaders& shaders = *mDevice.GetLightShaders();
    const auto& vertices = mMaterial.IsSkinned() ? shaders.vsShadowReceiveSkinned : shaders.vsShadowReceive;
    Draw(vertices[kind], shaders.psShadow[kind][std::size_t(quality)]);
}

// Adds the light where no shadow falls.
void BFPCDraw::DrawShadowReceiveLit(int quality)
{
    if (!mBatch.IsLit()) {
        DrawShadowReceive(quality);
        return;
    }
    ApplyShadowStates(gfx::One, gfx::One);
    DrawLitShadow(quality);
    if ((mMaterial.IsSkinned() || mKind.number == BFPCKind::kPrimarySpecMask) && AllowsHighlights()) {
        DrawShadowedHighlight(quality);
    }
}

void BFPCDraw::DrawLitShadow(int quality)
{
    const BFPCLightShaders& shaders = *mDevice.GetLightShaders();
    const Light& light = mRenderer.GetShadow().light;
    BindPrimary(0);
    BindShadowMap(1);
    PackLight(light);
    const auto& vertices =
        mMaterial.IsSkinned() ? shaders.vsShadowReceiveLitSkinned : shaders.vsShadowReceiveLit;
    Draw(vertices[GetLightKind(light)], shaders.psShadowTextured[std::size_t(quality)]);
}

void BFPCDraw::DrawShadowedHighlight(int quality)
{
    const BFPCLightShaders& shaders = *mDevice.GetLightShaders();
    const Light& light = mRenderer.GetShadow().light;
    const BFPCLightShaders::Light kind = GetLightKind(light);
    LoadHighlight(light);
    BindShadowMap(BindHighlightTextures(light));
    mDevice.SetVSColor(kFirstLightRegister, {0, 0, 0, 1});
    LoadLight(light);
    Draw(shaders.vsPixelLightShadow[GetObjectKind()][kind],
         shaders.psPixelLightShadow[kind][std::size_t(quality)]);
}

void BFPCDraw::DrawShadowPass()
{
    enum Mode { kIntoMap, kReceiveLit, kReceive, kFog };
    BFPCDraw own = GetOwnDraw();
    const BFPCShadow& shadow = mRenderer.GetShadow();
    if (own.mDesc.Has(Desc::kBlends) || !mDevice.GetLightShaders()) {
        return;
    }
    const BFPCPrimitive::Effect& settings = mMaterial.mEffect;
    switch (settings.mode) {
    case kIntoMap: {
        const float bias = settings.reversesCulling ? -shadow.depthBias : shadow.depthBias;
        own.ApplyCulling(settings.reversesCulling);
        mDevice.SetBlend(false);
        own.ApplyAlphaTest();
        mDevice.SetDepth(true, gfx::LessEqual, true, 0);
        mDevice.SetShadowBias(bias, shadow.slopeBias);
        own.DrawDepth(bias);
        mDevice.SetShadowBias(0, 0);
        break;
    }
    case kReceiveLit:
        if (own.mMaterial.GetPrimaryTexture()) {
            own.StartShadow();
            own.DrawShadowReceiveLit(GetShadowFilterIndex(settings.quality));
        }
        break;
    case kReceive:
        own.StartShadow();
        own.DrawShadowReceive(GetShadowFilterIndex(settings.quality));
        break;
    case kFog:
        own.DrawFog();
        break;
    default:
        break;
    }
}

// Materials for screen effects, highlights, bullet holes and water.
#include "common/code/render/BFPCDraw.h"

#include "common/code/core/BFConsole.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/render/BFPCLightConstants.h"
#include "common/code/render/BFPCLookupTextures.h"
#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "platform/os/Clock.h"

#include <cmath>

namespace {

using Desc = BFPCMaterialDesc;

constexpr int kFirstOwnRegister = 24; // vertex shaders of special materials use registers from here on

float gParallaxBias = 0.12f;
const BFConsoleVariable kParallaxBias("parallaxBias", &gParallaxBias, "float");

BFVector4 ToVector(const BFColor& c)
{
    return {c.red, c.green, c.blue, c.alpha};
}

} // namespace

BFPCDraw BFPCDraw::GetOwnDraw() const
{
    // The renderer creates no other class of material.
    return {static_cast<const BFPCMaterial&>(*mBatch.GetGeometry().GetMaterial()), mBatch, mCategory};
}

const BFPCShader& BFPCDraw::GetPlainVertices()
{
    if (mMaterial.IsSkinned()) {
        return mShaders.vsSkin2DTex1.Find(0);
    }
    return mMaterial.HasDarkmap() ? mShaders.vsDiffuseUV1 : mShaders.vsDiffuse.plain;
}

void BFPCDraw::DrawGeometry()
{
    mDevice.SetVertexFormat(GetPlainVertices(), mBatch.GetVertexFormat());
    DrawTriangles();
}

void BFPCDraw::DrawShape(const BFColor& color, const BFPCPixelShader& plain, const BFPCPixelShader& textured)
{
    const bool hasTexture = mMaterial.GetPrimaryTexture();
    if (hasTexture) {
        BindPrimary(0);
    }
    mDevice.SetPSColor(0, color);
    mDevice.SetPixelShader(hasTexture ? textured : plain);
    DrawGeometry();
}

void BFPCDraw::DrawTint()
{
    BFPCDraw own = GetOwnDraw();
    own.ApplyCulling();
    own.ApplyBlending();
    own.ApplyAlphaTest();
    ApplyDepth();
    own.DrawShape(mDesc.mTint, mShaders.psFlat, mShaders.psCutOut);
}

void BFPCDraw::DrawAdditive()
{
    BFPCDraw own = GetOwnDraw();
    own.ApplyCulling();
    own.ApplyAlphaTest();
    ApplyDepth();
    mDevice.SetDepthWrite(false);
    mDevice.SetBlend(true, gfx::One, gfx::One);
    own.DrawShape({0, 0, 0, mDesc.mTint.alpha}, mShaders.psFlat, mShaders.psCutOut);
}

void BFPCDraw::DrawColorOverlay()
{
    if (mMaterial.mEffect.mode != 0) {
        return;
    }
    BFPCDraw own = GetOwnDraw();
    own.ApplyCulling();
    own.ApplyBlending();
    own.ApplyAlphaTest();
    mDevice.SetDepth(false, gfx::Always, false, 0);
    const bool hasHoles = own.mDesc.Has(Desc::kBlends) || own.mDesc.Has(Desc::kTestsAlpha);
    own.DrawShape(mDesc.mTint, mShaders.psFlat, hasHoles ? mShaders.psCutOut : mShaders.psFlat);
}

void BFPCDraw::DrawHighlight()
{
    BFPCDraw own = GetOwnDraw();
    own.ApplyStates();
    own.DrawShape(GetHighlightColour(own.mMaterial), mShaders.psFactor, mShaders.psTextureFactor);
}

// Debug view for level design: shows how geometry is lit, or marks shiny surfaces in red.
BFColor BFPCDraw::GetHighlightColour(const BFPCMaterial& own) const
{
    enum Mode { kLighting, kShininess };
    BFGeometry& geometry = mBatch.GetGeometry();
    if (mMaterial.mEffect.mode != kLighting) {
        const bool marks = mMaterial.mEffect.mode == kShininess && own.GetProperties().mSpecularPower != 0;
        return marks ? BFColor{1, 0, 0, 1} : BFColor();
    }
    float alpha = 1;
    if (geometry.IsSortedDraw() && own.Has(BFPCPrimitive::kBlends)) {
        alpha = (std::sin(float(GetTickMs()) * 0.001f * 3) + 1) / 2;
    }
    BFModelNode* model = geometry.GetOwner() ? geometry.GetOwner()->AsModel() : nullptr;
    return own.HasDarkmap()                                          ? BFColor{0, 0, 1, alpha}
           : own.Has(BFPCPrimitive::kHasColour)                      ? BFColor{1, 1, 0, alpha}
           : geometry.GetDrawGroup() == BFModelNode::kPlainDrawGroup ? BFColor{1, 0, 1, alpha}
           : model && model->mCastsShadow                            ? BFColor{0, 1, 0, alpha}
                                                                     : BFColor{1, 0, 0, alpha};
}

void BFPCDraw::DrawMotion()
{
    BFPCDraw own = GetOwnDraw();
    own.ApplyCulling();
    mDevice.SetBlend(false);
    mDevice.SetAlphaTest(true, gfx::GreaterEqual, mDesc.mAlphaRef);
    ApplyDepth();
    BindTexture(0, 'P');
    BindTexture(1, 'B');
    const BFColor& color = mDesc.mTint;
    mDevice.SetVSColor(kFirstLightRegister, {color.red, color.green, color.blue, mMaterial.mEffect.density});
    const bool isGlass = own.mKind.number == BFPCKind::kSafetyGlass;
    Draw(own.mMaterial.IsSkinned() ? mShaders.vsMotionSkinned
         : isGlass                 ? mShaders.vsMotionGlass
                                   : mShaders.vsMotion,
         mShaders.psMotion);
}

void BFPCDraw::DrawLens()
{
    const BFSurface* bumps = mDesc.mDistortionTexture.surface.Get();
    BFVector2 shift = mMaterial.mEffect.shift;
    if (mKind.number == BFPCKind::kWaterDrops && bumps) { // half a texel of the distortion map
        shift = {0.5f / float(bumps->GetWidth()), 0.5f / float(bumps->GetHeight())};
    }
    const BFVector4 registers[] = {{shift.x, shift.y, 0, 0}};
    mDevice.SetVSVectors(kFirstOwnRegister, registers);
    DrawSurface();
}

BFColor BFPCDraw::GetSpecularColour() const
{
    constexpr int kSpecular = 2;
    return mMaterial.Has(BFPCPrimitive::kHasColour) ? mDesc.mColor : mDesc.mMaterial.mColours[kSpecular];
}

void BFPCDraw::DrawBulletHole()
{
    constexpr int kFirstRegister = 3;
    constexpr std::size_t kMostLights = 3;
    ApplyStates();
    BindTexture(0, 'P');
    BindTexture(1, 'B');
    BindTexture(2, 'N');

    BFLightRegistry& lights = mRenderer.GetLightRegistry();
    const BFMaterialProperties& properties = mDesc.mMaterial;
    const BFSurface* heights = mDesc.mBlendTextures[0].surface.Get();
    const float shape = heights ? float(heights->GetHeight()) / float(heights->GetWidth()) : 1;
    std::vector<BFVector4> registers = {{gParallaxBias * shape, gParallaxBias,
                                         float(properties.mSpecularPower),
                                         float(properties.mSpecularScale) * 0.01f},
                                        ToVector(GetSpecularColour()),
                                        ToVector(lights.GetAmbientColour())};
    std::size_t count = 0;
    for (const Light& light : lights.GetLights(BFLightRegistry::kDynamic)) {
        const BFLightNode::Kind kind = light.light->mKind;
        if (count == kMostLights) {
            break;
        }
        if (kind == BFLightNode::kDirectional) {
            registers.push_back(Extend(-mPlace.ToLocalVector(light.direction), 1));
            registers.push_back(ToVector(light.diffuse));
        } else if (kind == BFLightNode::kPoint || kind == BFLightNode::kSpot) {
            const BFLightNode::Sample sample = light.light->LightPoint(mBatch.GetWorldSphere().center);
            registers.push_back(Extend(mPlace.ToLocalVector(sample.direction), 1));
            registers.push_back(ToVector(sample.colour));
        } else {
            continue;
        }
        ++count;
    }
    mDevice.SetPSVectors(kFirstRegister, registers);
    Draw(mRenderer.IsFogOn() ? mShaders.vsBulletHole.fog : mShaders.vsBulletHole.plain,
         mShaders.psBulletHole[count]);
}

void BFPCDraw::DrawWater()
{
    ApplyStates();
    const BFPCWater* const override = BFPCWater::GetOverride();
    const BFPCWater& water = override ? *override : mMaterial.GetWater();
    const bool isSimple = BFPCWater::IsSimple() || !mDevice.GetLightShaders();
    const auto [first, second] = water.GetWaveDirections();
    std::vector<BFVector4> waves = {{BFPCWater::sTime, 0, 0, 0}, {water.drift.x, water.drift.y, 0, 0}};
    if (!isSimple) {
        waves.push_back({water.rippleScale, 0, 0, 0});
    }
    const float frequency = water.waveFrequency, height = water.waveHeight;
    waves.insert(waves.end(), {{frequency, height, 0.5f, 0},
                               {2 * frequency, height / 2, 1.3f, 0},
                               {first.x, first.y, 0, 0},
                               {second.x, second.y, 0, 0}});
    mDevice.SetVSVectors(kFirstOwnRegister, waves);

    int reg = 0;
    BindTexture(0, 'N');
    if (isSimple) {
        BindTexture(1, 'N');
    } else {
        BindTexture(1, 'E');
        BindClamped(
            2, mRenderer.GetLookupTextures().GetFresnelTexture(water.fresnelExponent, water.fresnelBias));
        const float mirrored = water.reflectivity < 0 ? mDesc.mEnvTexture.strength : water.reflectivity;
        mDevice.SetPSColor(reg++, {mirrored, 0, 0, 0});
    }
    mDevice.SetPSColor(reg++, {water.deep.red, water.deep.green, water.deep.blue, 1});
    mDevice.SetPSColor(reg, {water.shallow.red, water.shallow.green, water.shallow.blue, 1});
    const BFPCVertexShader& vertices = isSimple ? mShaders.vsSimpleWater : mShaders.vsWater;
    Draw(mRenderer.IsFogOn() ? vertices.fog : vertices.plain,
         isSimple ? mShaders.psSimpleWater : mShaders.psWater);
}

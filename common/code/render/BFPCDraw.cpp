#include "common/code/render/BFPCDraw.h"

#include "common/code/core/BFMath.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/render/BFPCLightConstants.h"
#include "common/code/scene/nodes/BFCounter.h"

namespace {

using Desc = BFPCMaterialDescEx;

// Translates a state word of a material for the device. Unknown words use the first entry.
template <std::size_t n, class T> T Convert(const T (&table)[n], std::uint32_t word)
{
    return table[word < n ? word : 0];
}

std::uint32_t ToBlend(std::uint32_t word)
{
    static constexpr gfx::Blend kBlends[] = {
        gfx::Zero,        gfx::One,         gfx::SrcAlpha,     gfx::InvSrcAlpha,  gfx::SrcColor,
        gfx::InvSrcColor, gfx::DestColor,   gfx::InvDestColor, gfx::BothSrcAlpha, gfx::BothInvSrcAlpha,
        gfx::DestAlpha,   gfx::InvDestAlpha};
    return Convert(kBlends, word);
}

std::uint32_t ToDepthFunction(std::uint32_t word)
{
    static constexpr gfx::Compare kFunctions[] = {gfx::Never,    gfx::Always,      gfx::LessEqual,
                                                  gfx::Less,     gfx::Equal,       gfx::Greater,
                                                  gfx::NotEqual, gfx::GreaterEqual};
    return Convert(kFunctions, word);
}

BFPCDevice::Addresses ToAddresses(std::uint32_t word)
{
    static constexpr BFPCDevice::Addresses kAddresses[] = {
        {gfx::Wrap, gfx::Wrap},   {gfx::Wrap, gfx::Clamp},    {gfx::Clamp, gfx::Wrap},
        {gfx::Clamp, gfx::Clamp}, {gfx::Mirror, gfx::Mirror}, {gfx::MirrorOnce, gfx::MirrorOnce}};
    return Convert(kAddresses, word);
}

BFPCDevice::Filters ToFilters(std::uint32_t word, bool anisotropicMagnify)
{
    static constexpr BFPCDevice::Filters kFilters[] = {{gfx::Point, gfx::Point, gfx::NoFilter},
                                                       {gfx::Linear, gfx::Linear, gfx::NoFilter},
                                                       {gfx::Point, gfx::Point, gfx::Point},
                                                       {gfx::Point, gfx::Point, gfx::Linear},
                                                       {gfx::Linear, gfx::Linear, gfx::Point},
                                                       {gfx::Linear, gfx::Linear, gfx::Linear},
                                                       {gfx::Anisotropic, gfx::Anisotropic, gfx::NoFilter},
                                                       {gfx::Anisotropic, gfx::Anisotropic, gfx::Point},
                                                       {gfx::Anisotropic, gfx::Anisotropic, gfx::Linear}};
    BFPCDevice::Filters filters = Convert(kFilters, word);
    if (filters.mag == gfx::Anisotropic && !anisotropicMagnify) {
        filters.mag = gfx::Linear;
    }
    return filters;
}

BFTransform GetPlace(const BFMatrix& world)
{
    const BFMatrix3 axes = BFMatrix3::FromMatrix4(world);
    const float scale = axes.r0.Length();
    return {world.r3.XYZ(), axes / scale, scale};
}

} // namespace

BFPCDraw::BFPCDraw(const BFPCMaterial& material, BFPCBatch& batch, int category)
    : mMaterial(material), mDesc(material.GetDesc()), mKind(material.GetKind()), mBatch(batch),
      mCategory(category), mRenderer(*BFDirect3DRenderer::Get()), mDevice(mRenderer.GetPCDevice()),
      mShaders(mDevice.GetShaders()), mPlace(GetPlace(mRenderer.GetWorldMatrix()))
{
}

void BFPCDraw::ApplyCulling(bool reverses)
{
    static constexpr gfx::Cull kModes[] = {gfx::CullNone, gfx::CullClockwise, gfx::CullCounterClockwise};
    static constexpr gfx::Cull kReversed[] = {gfx::CullNone, gfx::CullCounterClockwise, gfx::CullClockwise};
    mDevice.SetCullMode(Convert(reverses ? kReversed : kModes, mDesc.mCullMode));
}

void BFPCDraw::ApplyBlending()
{
    const bool fades = mRenderer.GetDrawFade() < 1;
    if (fades && !mDesc.Has(Desc::kBlends)) {
        mDevice.SetBlend(true, gfx::SrcAlpha, gfx::InvSrcAlpha);
    } else {
        mDevice.SetBlend(mDesc.Has(Desc::kBlends), ToBlend(mDesc.mSrcBlend), ToBlend(mDesc.mDestBlend));
    }
}

void BFPCDraw::ApplyAlphaTest()
{
    mDevice.SetAlphaTest(mDesc.Has(Desc::kTestsAlpha), mDesc.mAlphaFunc % 8 + gfx::Never, mDesc.mAlphaRef);
}

void BFPCDraw::ApplyDepth()
{
    mDevice.SetDepth(mDesc.Has(Desc::kTestsDepth), ToDepthFunction(mDesc.mZFunc),
                     mDesc.Has(Desc::kWritesDepth), mDesc.mDepthBias);
}

// For further passes over a surface. The alpha test has kept its holes out of the depth buffer, so a test for
// equal depth leaves them out again.
void BFPCDraw::ApplyDepthOfSurface()
{
    const bool hasHoles = mDesc.Has(Desc::kTestsAlpha) && mDesc.Has(Desc::kWritesDepth);
    mDevice.SetDepth(mDesc.Has(Desc::kTestsDepth), hasHoles ? gfx::Equal : ToDepthFunction(mDesc.mZFunc),
                     false, mDesc.mDepthBias);
}

void BFPCDraw::ApplyStates()
{
    ApplyCulling();
    ApplyBlending();
    ApplyAlphaTest();
    ApplyDepth();
}

void BFPCDraw::BindClamped(int stage, BFSurface* texture, bool isSmooth)
{
    const gfx::Filter filter = isSmooth ? gfx::Linear : gfx::Point;
    mDevice.SetTexture(stage, texture);
    mDevice.SetFilters(stage, {filter, filter, gfx::NoFilter});
    mDevice.SetAddress(stage, {gfx::Clamp, gfx::Clamp});
}

void BFPCDraw::BindTexture(int stage, char letter)
{
    static constexpr std::pair<char, std::uint32_t> kLetters[] = {
        {'P', Desc::kPrimary},   {'D', Desc::kDarkmap},    {'S', Desc::kSpecMask},
        {'E', Desc::kSphereEnv}, {'N', Desc::kNormal},     {'X', Desc::kDistortion},
        {'A', Desc::kFirstAux},  {'B', Desc::kFirstBlend}, {'C', Desc::kFirstBlend << 1}};
    const std::uint32_t slot =
        std::ranges::find(kLetters, letter, &std::pair<char, std::uint32_t>::first)->second;
    const BFPCTexture& texture = mDesc.GetTexture(slot);
    if (slot == Desc::kFirstAux) {
        BindClamped(stage, texture.surface.Get());
        return;
    }
    // Masks and normal maps are addressed like the primary texture; light maps and reflections are clamped.
    const bool followsPrimary =
        slot == Desc::kSpecMask || slot == Desc::kNormal || mKind.number == BFPCKind::kBulletHole;
    const bool isClamped = slot == Desc::kDarkmap || slot == Desc::kSphereEnv;
    const std::uint32_t address = followsPrimary ? mDesc.mPrimaryTexture.address
                                  : isClamped    ? std::uint32_t(Desc::kClamp)
                                                 : texture.address;
    mDevice.SetTexture(stage, texture.surface.Get());
    mDevice.SetFilters(stage, ToFilters(texture.filter, mRenderer.GetCaps().anisotropicMagnify));
    mDevice.SetAddress(stage, ToAddresses(address));
}

void BFPCDraw::DrawTriangles()
{
    static BFE::Counter::CounterData& sDraws = BFE::Counter::Create("Rendering_Primitive");
    mBatch.DrawTriangles();
    sDraws.Count(std::uint32_t(mCategory));
}

void BFPCDraw::Draw(const BFPCShader& vertices, const BFPCPixelShader& pixels)
{
    mDevice.SetVertexFormat(vertices, mBatch.GetVertexFormat());
    mDevice.SetPixelShader(pixels);
    DrawTriangles();
}

void BFPCDraw::DrawSurface()
{
    ApplyStates();
    mRenderer.GetLightRegistry().TransformToModelSpace(mPlace);
    bool hasHighlights = false;
    int passes = 0;
    if (mKind.lights != BFPCKind::kNoLights) {
        hasHighlights = GatherLights();
        passes = DrawProjectedLightPasses();
        passes += DrawLightTrianglePasses(passes);
    }
    const bool isSplit = IsSplit();
    const bool hasFog = mKind.hasFog && mRenderer.IsFogOn();
    const bool isSingle = passes == 0 && !isSplit && !hasHighlights;
    if (passes > 0) {
        mDevice.SetBlend(true, gfx::One, gfx::One);
    }
    if (!DrawLayer(isSplit ? mKind.below : mKind.surface, hasFog && isSingle)) {
        return;
    }
    if (isSplit) {
        ApplyDepthOfSurface();
        mDevice.SetBlend(true, gfx::One, gfx::One);
        DrawLayer(mKind.above, false);
    }
    if (hasHighlights) {
        DrawPerPixelLightPasses();
    }
    if (hasFog && !isSingle) {
        DrawFog();
    }
}

bool BFPCDraw::IsSplit() const
{
    const BFSurface* texture = mDesc.mPrimaryTexture.surface.Get();
    switch (mKind.split) {
    case BFPCKind::kWhenBlended:
        return mDesc.Has(Desc::kBlends);
    case BFPCKind::kWhenTransparent:
        return texture && texture->IsBlendFormat();
    case BFPCKind::kWhenMirroring:
        return bool(mDesc.mEnvTexture.surface);
    default:
        return false;
    }
}

bool BFPCDraw::DrawLayer(const BFPCLayer& layer, bool hasFog)
{
    const BFPCShader& vertices = ChooseVertices(layer, hasFog);
    if (!vertices) {
        return false;
    }
    int stage = 0;
    for (const char letter : layer.textures) {
        BindTexture(stage++, letter);
    }
    const auto has = [&layer](char letter) { return layer.textures.find(letter) != std::string_view::npos; };
    const BFPCTransformState& transforms = mDevice.GetTransforms();
    BFColor factor = mDesc.mTint;
    if (has('E') || has('A')) {
        const float strength = (has('E') ? mDesc.mEnvTexture : mDesc.mAuxTextures[0]).strength;
        const BFMaterialProperties& properties = mDesc.mMaterial;
        const bool isMirror = has('A') && properties.mMirrorKind != 0;
        factor = {strength, strength, strength, isMirror ? properties.mMirrorBlend : 1};
        mDevice.SetVSMatrix(0, has('E') ? transforms.GetEnvironmentMatrix() : transforms.GetScreenMatrix());
    }
    mDevice.SetPSColor(0, factor);
    if (has('X')) { // the distortion map offsets the last stage
        mDevice.SetBumpEnvMatrix(stage - 1, mDesc.mBumpMatrix, mDesc.mLuminanceScale, mDesc.mLuminanceOffset);
    }
    Draw(vertices, ChoosePixels(layer));
    return true;
}

const BFPCShader& BFPCDraw::ChooseVertices(const BFPCLayer& layer, bool hasFog)
{
    if (layer.lit && (mBatch.IsLit() || mMaterial.IsSkinned())) {
        // Shiny surfaces leave registers free for their highlights.
        const bool isShiny =
            mDesc.mMaterial.mSpecularScale != 0 &&
            (mKind.number == BFPCKind::kPrimary || mKind.number == BFPCKind::kPrimarySphereEnv);
        std::uint32_t lights = 0;
        if (mBatch.IsLit()) {
            lights = PackDynamicLights(mDevice, mRenderer.GetLightRegistry(), isShiny ? 9 : 12,
                                       mMaterial.Has(BFPCPrimitive::kHalvesColour) ? 2 : 1);
        } else {
            mDevice.SetVSColor(kFirstLightRegister, {1, 1, 1, 1});
        }
        return (mShaders.*layer.lit).Find(lights | (hasFog ? BFPCShaderVariantMap::kFog : 0));
    }
    if (layer.vertices.single) {
        return mShaders.*layer.vertices.single;
    }
    const BFPCVertexShader& shader = mShaders.*layer.vertices.fogged;
    return hasFog ? shader.fog : shader.plain;
}

const BFPCPixelShader& BFPCDraw::ChoosePixels(const BFPCLayer& layer) const
{
    const bool takesColours = mDesc.mPrimaryTexture.variant != 0 || mRenderer.GetDrawFade() < 1;
    if (layer.plainPixels && !takesColours) {
        return mShaders.*layer.plainPixels;
    }
    const bool isBright = mMaterial.Has(BFPCPrimitive::kHalvesColour) || mBatch.IsLit();
    return mShaders.*(layer.brightPixels && isBright ? layer.brightPixels : layer.pixels);
}

void BFPCDraw::DrawFog()
{
    ApplyDepthOfSurface();
    mDevice.SetBlend(true, gfx::InvSrcAlpha, gfx::SrcAlpha);
    const bool hasHoles = mDesc.Has(Desc::kTestsAlpha) && mMaterial.GetPrimaryTexture();
    if (hasHoles) {
        mDevice.SetAlphaTest(false);
        BindPrimary(0);
        mDevice.SetPSColor(0, {0, 0, 0, float(mDesc.mAlphaRef) / 255});
    }
    Draw(mMaterial.IsSkinned()                ? mShaders.vsFogOverlaySkinned
         : hasHoles && mMaterial.HasDarkmap() ? mShaders.vsFogOverlayUV1
                                              : mShaders.vsFogOverlay,
         hasHoles ? mShaders.psFogAlphaTest : mShaders.psColour);
}

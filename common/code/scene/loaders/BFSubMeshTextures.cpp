#include "common/code/scene/loaders/BFSubMeshTextures.h"

#include "common/code/animation/BFSkinnedGeometry.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/loaders/BFQOBLoader.h"
#include "common/code/scene/view/BFRenderer.h"

namespace {

constexpr std::uint32_t kMostTextures = 4;

// The image properties of the texture determine blending and alpha testing.
void DescribePrimary(const BFTextureRecord& record, bool hasDarkmap, BFPCMaterialDescEx& desc,
                     BFModelGeometry& geometry)
{
    if (record.mBrightness > 0) {
        desc.mStateFlags |= BFPCMaterialDesc::kHasColour;
        desc.mColor = {record.mBrightness, record.mBrightness, record.mBrightness, 1};
    }
    if (geometry.GetKind() == BFGeometry::kSkinned) {
        static_cast<BFSkinnedGeometry&>(geometry).mTextureName = record.mName;
    }
    const std::uint32_t variant = geometry.IsUnlit() || hasDarkmap ? 0 : record.mVariant;
    desc.SetPrimaryTexture(record.mTexture, variant, record.mAddress, record.GetFilter());
    const BFBProperties& image = record.mTexture->GetImageInfo();
    if (record.mTexture->Has(BFSurface::kBlends)) {
        desc.mStateFlags |= BFPCMaterialDesc::kBlends;
        desc.mSrcBlend = image.mSourceBlend;
        desc.mDestBlend = image.mDestBlend;
        if (image.mSourceBlend == BFPCMaterialDesc::kSrcAlpha) {
            desc.SetAlphaTest(true, BFPCMaterialDesc::kGreaterEqual, 1);
        }
        desc.SetDepthState(true, BFPCMaterialDesc::kDepthLessEqual, false, 0);
        geometry.SetSortedDraw(true, false);
    }
    if (record.mTexture->Has(BFSurface::kTestsAlpha)) {
        desc.SetAlphaTest(true, image.mAlphaFunction, image.mAlphaReference);
    }
}

void DescribeBump(const BFTextureRecord& record, bool isReflecting, BFPCMaterialDescEx& desc)
{
    const bool isWavy = isReflecting && record.mDistortion;
    if (isWavy) {
        const BFTextureRecord::Distortion& distortion = *record.mDistortion;
        desc.SetDistortionTexture(record.mTexture, record.mAddress, record.GetFilter(), &distortion.matrix,
                                  distortion.scale, distortion.offset);
    } else {
        desc.SetNormalTexture(record.mTexture, record.GetFilter());
    }
    const BFRef<BFSurface> aux = BFRenderer::Get()->GetDefaultAuxTexture();
    if (isReflecting && (aux || isWavy) && !record.mTexture->Has(BFSurface::kCube)) {
        // Waves are only drawn with a texture to distort; a mirror replaces it with its own.
        desc.SetAuxTexture(0, aux, float(desc.mMaterial.mPercent[0]) * 0.01f, 0);
    }
}

// Finds the shared material that differs only by this change. Null without a renderer or a material.
template <class Change> BFRef<BFPCPrimitive> ChangeMaterial(const BFPCPrimitive* material, Change change)
{
    BFRenderer* renderer = BFRenderer::Get();
    if (!renderer || !material) {
        return {};
    }
    BFPCMaterialDescEx desc;
    material->WriteToDesc(desc);
    change(desc);
    return renderer->FindOrCreateMaterial(desc);
}

} // namespace

bool BFSubMeshTextures::Read(std::istream& in, std::uint32_t version)
{
    if (version != 3) {
        ReadBytes(in, material);
    }
    if (version < 3) {
        list.assign(material == kNone ? 0 : 1, material);
        return bool(in);
    }
    const auto count = ReadBytes<std::uint32_t>(in);
    if (count > kMostTextures) {
        return false;
    }
    list.resize(count);
    ReadItems(in, std::span(list));
    if (version == 3) {
        material = list.empty() ? kNone : list.front();
        return bool(in);
    }
    std::uint32_t unused = 0;
    const struct {
        std::uint32_t version;
        std::uint32_t& index;
    } kRest[] = {{4, unused},  {5, darkmap},       {5, unused},
                 {5, bump},    {5, environment},   {5, unused},
                 {10, normal}, {10, specularMask}, {11, selfIllumination},
                 {12, extra}};
    for (const auto& [since, index] : kRest) {
        if (version >= since) {
            ReadBytes(in, index);
        }
    }
    return bool(in);
}

bool BFSubMeshTextures::AreIn(const BFQOBLoader& loader) const
{
    const auto isTexture = [&](std::uint32_t index) {
        return index == kNone || index < loader.mTextures.size();
    };
    return (material == kNone || material < loader.mMaterials.size()) &&
           std::ranges::all_of(list, isTexture) &&
           std::ranges::all_of(
               std::array{darkmap, bump, environment, normal, specularMask, selfIllumination, extra},
               isTexture);
}

BFPCMaterialDescEx BFSubMeshTextures::Describe(BFQOBLoader& loader, std::uint32_t version,
                                               BFModelGeometry& geometry) const
{
    BFPCMaterialDescEx desc;
    const BFRenderer* renderer = BFRenderer::Get();
    if (material != kNone) {
        desc.mMaterial = loader.mMaterials[material];
    }
    if (!renderer) {
        return desc; // textures need a renderer
    }
    const auto find = [&](std::uint32_t index) { // null without a texture
        return index != kNone && loader.mTextures[index].mTexture ? &loader.mTextures[index] : nullptr;
    };
    if (const BFTextureRecord* primary = list.empty() ? nullptr : find(list[0])) {
        DescribePrimary(*primary, darkmap != kNone, desc, geometry);
    }
    for (std::uint32_t i = 1; i < list.size(); ++i) {
        const BFTextureRecord* blend = find(list[i]);
        if (blend && version <= 3) {
            desc.SetPrimaryBlendTexture(0, blend->mTexture, 1, 0, blend->GetFilter());
        } else if (blend && blend->mTexture->IsBlendFormat()) {
            desc.SetPrimaryBlendTexture(i - 1, blend->mTexture, 1, blend->mAddress, blend->GetFilter());
        }
    }
    if (const BFTextureRecord* painted = find(darkmap)) {
        desc.SetDarkmapTexture(painted->mTexture, 1);
        loader.mUsesDarkmap = true;
    }
    if (const BFTextureRecord* light = find(selfIllumination)) {
        desc.SetSelfIllumTexture(light->mTexture, light->GetFilter());
    }
    if (const BFTextureRecord* normals = find(normal)) {
        desc.SetNormalTexture(normals->mTexture, normals->GetFilter());
    }
    const std::uint32_t features = renderer->GetFeatures();
    const BFTextureRecord* reflection = find(environment);
    const BFTextureRecord* relief = find(bump);
    const bool isMirror = desc.mMaterial.mMirrorKind != 0;
    if (relief && features & BFRenderer::kBumpMaps && (!isMirror || features & BFRenderer::kReflections)) {
        DescribeBump(*relief, isMirror || reflection, desc);
    }
    if (reflection && reflection->mCube) {
        desc.SetCubeEnvTexture(reflection->mTexture, reflection->mStrength, reflection->GetFilter());
    } else if (reflection) {
        desc.SetSphereEnvTexture(reflection->mTexture, reflection->mStrength, reflection->GetFilter());
    }
    if (const BFTextureRecord* mask = find(specularMask)) {
        desc.SetSpecMaskTexture(mask->mTexture, mask->GetFilter());
    }
    const BFTextureRecord* further = find(extra);
    if (further && further->mExtraMap && features & BFRenderer::kExtraMaps) {
        const auto& [first, second, third] = further->mExtraMap->words;
        desc.SetExtraTexture(further->mTexture, further->mExtraMap->scales, {first, second}, third);
    }
    return desc;
}

void SetHalvesColour(BFGeometry& geometry, bool on)
{
    const auto change = [on](BFPCMaterialDescEx& desc) {
        constexpr std::uint32_t kFlag = BFPCMaterialDescEx::kHalfBright;
        desc.mExtFlags = on ? desc.mExtFlags | kFlag : desc.mExtFlags & ~kFlag;
    };
    if (const BFRef<BFPCPrimitive> material = ChangeMaterial(geometry.GetMaterial(), change)) {
        geometry.SetMaterial(material.Get());
    }
}

BFRef<BFPCPrimitive> WithDarkmap(const BFPCPrimitive* material, const BFTextureRecord& texture)
{
    return texture.mTexture
               ? ChangeMaterial(material,
                                [&](BFPCMaterialDescEx& desc) {
                                    desc.SetDarkmapTexture(texture.mTexture, texture.GetFilter());
                                })
               : BFRef<BFPCPrimitive>();
}

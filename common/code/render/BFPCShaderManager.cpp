#include "common/code/render/BFPCShaderManager.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/render/BFPCKind.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/render/material/BFPCPrimitive.h"

#include <algorithm>
#include <string>

namespace {

using Desc = BFPCMaterialDescEx;

BFPCShaderManager* gManager = nullptr;

void Report(const Desc& desc)
{
    const auto write = [](const auto&... pieces) {
        (BFErrorRecord("BFPCShaderManager::GetShader") << ... << pieces);
    };
    const auto writeFrame = [&write] {
        for (int i = 0; i < 4; ++i) {
            write(std::string(65, '*'), '\n');
        }
    };
    const struct {
        std::uint32_t slot;
        const char* name;
        const BFRef<BFSurface>& surface;
    } kTextures[] = {
        {Desc::kPrimary, "Primary texture: ", desc.mPrimaryTexture.surface},
        {Desc::kFirstBlend, "Primary blend 0 texture: ", desc.mBlendTextures[0].surface},
        {Desc::kFirstBlend << 1, "Primary blend 1 texture: ", desc.mBlendTextures[1].surface},
        {Desc::kFirstBlend << 2, "Primary blend 2 texture: ", desc.mBlendTextures[2].surface},
        {Desc::kDarkmap, "Darkmap texture: ", desc.mDarkmapTexture.surface},
        {Desc::kSphereEnv, "Spherical Env texture: ", desc.mEnvTexture.surface},
        {Desc::kSelfIllum, "Self-Illumination texture: ", desc.mSelfIllumTexture.surface},
        {Desc::kNormal, "Normal texture: ", desc.mNormalTexture.surface},
        {Desc::kDistortion, "Distortion texture: ", desc.mDistortionTexture.surface},
        {Desc::kCubeEnv, "Cube Env texture: ", desc.mEnvTexture.surface},
        {Desc::kSpecMask, "Specular mask texture: ", desc.mSpecMaskTexture.surface},
    };
    writeFrame();
    write("   Couldn't create shader with options: ");
    for (const auto& texture : kTextures) {
        if (desc.mTextureFlags & texture.slot) {
            write(texture.name, texture.surface ? texture.surface->GetName() : BFString(), '\n');
        }
    }
    write('\n');
    writeFrame();
}

} // namespace

BFPCShaderManager::BFPCShaderManager(std::span<const Create> kinds) : mKinds(kinds)
{
    gManager = this;
}

BFPCShaderManager::~BFPCShaderManager()
{
    gManager = nullptr;
}

int BFPCShaderManager::ChooseKind(const BFPCMaterialDescEx& desc)
{
    using Kind = BFPCKind;
    // Indexed by mSpecialKind - 1.
    static constexpr Kind::Number kSpecialKinds[] = {
        Kind::kTint,         Kind::kMotionEffect, Kind::kHighlight,  Kind::kFluid, Kind::kShadowPass,
        Kind::kColorOverlay, Kind::kBulletHole,   Kind::kWaterDrops, Kind::kFrost, Kind::kEffectTexture,
        Kind::kHeatHaze,     Kind::kAdditive,     Kind::kSafetyGlass};
    constexpr std::uint32_t P = Desc::kPrimary, B = Desc::kFirstBlend, D = Desc::kDarkmap,
                            E = Desc::kSphereEnv, N = Desc::kNormal, X = Desc::kDistortion,
                            S = Desc::kSpecMask, A = Desc::kFirstAux;
    static constexpr struct {
        std::uint32_t textures;
        Kind::Number kind;
    } kKinds[] = {
        {0, Kind::kUntextured},
        {P, Kind::kPrimary},
        {P | B, Kind::kPrimaryBlend},
        {D, Kind::kDarkmap},
        {P | D, Kind::kPrimaryDarkmap},
        {E, Kind::kSphereEnv},
        {P | E, Kind::kPrimarySphereEnv},
        {P | D | E, Kind::kPrimaryDarkmapSphereEnv},
        {P | N, Kind::kPrimaryNormal},
        {P | D | N, Kind::kPrimaryDarkmapNormal},
        {P | S, Kind::kPrimarySpecMask},
        {P | D | S, Kind::kPrimaryDarkmapSpecMask},
        {P | E | S, Kind::kPrimarySpecMaskSphereEnv},
        {P | D | E | S, Kind::kPrimaryDarkmapSpecMaskSphereEnv},
        {P | D | E | S | Desc::kRetired, Kind::kPrimaryDarkmapSpecMaskSphereEnv},
        {P | X | A, Kind::kPrimaryDistortionAux},
        {P | D | X | A, Kind::kPrimaryDarkmapDistortionAux},
        {P | S | A, Kind::kPrimarySpecMaskAux},
        {P | D | S | A, Kind::kPrimaryDarkmapSpecMaskAux},
        {P | X | S | A, Kind::kPrimaryDistortionSpecMaskAux},
        {P | D | X | S | A, Kind::kPrimaryDarkmapDistortionSpecMaskAux},
    };
    if (desc.mSpecialKind != Desc::kOrdinary) {
        const bool isKnown = desc.mSpecialKind >= 1 && desc.mSpecialKind <= int(std::size(kSpecialKinds));
        return isKnown ? kSpecialKinds[desc.mSpecialKind - 1] : kFallbackKind;
    }
    if (desc.mMaterial.mType == BFMaterialProperties::kWater) {
        return Kind::kWater;
    }
    const bool isSkinned = desc.mExtFlags & Desc::kSkinned;
    for (const auto& [textures, kind] : kKinds) {
        if (textures == desc.mTextureFlags) {
            return isSkinned && kind == Kind::kPrimary           ? Kind::kSkinnedPrimary
                   : isSkinned && kind == Kind::kPrimarySpecMask ? Kind::kSkinnedPrimarySpecMask
                                                                 : kind;
        }
    }
    Report(desc);
    return kFallbackKind;
}

BFRef<BFPCPrimitive> BFPCShaderManager::GetShader(const BFPCMaterialDescEx& desc)
{
    const int kind = ChooseKind(desc);
    const bool isShared = !desc.Has(Desc::kPrivate);
    const auto known = std::ranges::find_if(mMaterials, [&](const Shared& shared) {
        return isShared && shared.kind == kind && shared.material->Matches(desc);
    });
    if (known != mMaterials.end()) {
        return known->material;
    }
    BFRef<BFPCPrimitive> material = mKinds[std::size_t(kind)](desc);
    if (isShared) {
        mMaterials.push_back({kind, material.Get()});
    }
    return material;
}

void BFPCShaderManager::Forget(const BFPCPrimitive& material)
{
    if (gManager) {
        std::erase_if(gManager->mMaterials,
                      [&material](const Shared& shared) { return shared.material == &material; });
    }
}

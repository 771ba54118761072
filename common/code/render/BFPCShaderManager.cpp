#include "common/code/render/BFPCShaderManager.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/render/material/BFPCPrimitive.h"

#include <algorithm>
#include <string>

namespace {

BFPCShaderManager* gManager = nullptr;

void Report(const BFPCMaterialDescEx& desc)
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
        {BFPCMaterialDesc::kPrimary, "Primary texture: ", desc.mPrimaryTexture.surface},
        {BFPCMaterialDesc::kFirstBlend, "Primary blend 0 texture: ", desc.mBlendTextures[0].surface},
        {BFPCMaterialDesc::kFirstBlend << 1, "Primary blend 1 texture: ", desc.mBlendTextures[1].surface},
        {BFPCMaterialDesc::kFirstBlend << 2, "Primary blend 2 texture: ", desc.mBlendTextures[2].surface},
        {BFPCMaterialDesc::kDarkmap, "Darkmap texture: ", desc.mDarkmapTexture.surface},
        {BFPCMaterialDesc::kSphereEnv, "Spherical Env texture: ", desc.mEnvTexture.surface},
        {BFPCMaterialDesc::kSelfIllum, "Self-Illumination texture: ", desc.mSelfIllumTexture.surface},
        {BFPCMaterialDesc::kNormal, "Normal texture: ", desc.mNormalTexture.surface},
        {BFPCMaterialDesc::kDistortion, "Distortion texture: ", desc.mDistortionTexture.surface},
        {BFPCMaterialDesc::kCubeEnv, "Cube Env texture: ", desc.mEnvTexture.surface},
        {BFPCMaterialDesc::kSpecMask, "Specular mask texture: ", desc.mSpecMaskTexture.surface},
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
    static constexpr int kSpecialKinds[] = {14, 15, 16, 17, 30, 31, 32, 33, 35, 36, 37, 38, 40}; // from 1 on
    static constexpr struct {
        std::uint32_t textures;
        int kind, skinned;
    } kKinds[] = {{0, 1, 1},        {0x1, 2, 18},     {0x3, 34, 34},    {0x10, 3, 3},     {0x11, 4, 4},
                  {0x20, 6, 6},     {0x21, 7, 7},     {0x31, 9, 9},     {0x101, 20, 20},  {0x111, 21, 21},
                  {0x1001, 22, 19}, {0x1011, 23, 23}, {0x1021, 8, 8},   {0x1031, 10, 10}, {0x1071, 10, 10},
                  {0x2201, 25, 25}, {0x2211, 28, 28}, {0x3001, 24, 24}, {0x3011, 27, 27}, {0x3201, 26, 26},
                  {0x3211, 29, 29}};
    constexpr int kOrdinary = -1, kWaterKind = 39;
    if (desc.mSpecialKind != kOrdinary) {
        const bool isKnown = desc.mSpecialKind >= 1 && desc.mSpecialKind <= int(std::size(kSpecialKinds));
        return isKnown ? kSpecialKinds[desc.mSpecialKind - 1] : kFallbackKind;
    }
    if (desc.mMaterial.mType == BFMaterialProperties::kWater) {
        return kWaterKind;
    }
    for (const auto& row : kKinds) {
        if (row.textures == desc.mTextureFlags) {
            return desc.mExtFlags & BFPCMaterialDescEx::kSkinned ? row.skinned : row.kind;
        }
    }
    Report(desc);
    return kFallbackKind;
}

BFRef<BFPCPrimitive> BFPCShaderManager::GetShader(const BFPCMaterialDescEx& desc)
{
    const int kind = ChooseKind(desc);
    const bool isShared = !desc.Has(BFPCMaterialDesc::kPrivate);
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

BFRef<BFPCPrimitive> BFPCShaderManager::CreateDefault() const
{
    BFPCMaterialDescEx desc;
    desc.mStateFlags = BFPCMaterialDesc::kPrivate;
    desc.mTextureFlags = BFPCMaterialDesc::kPrimary;
    desc.SetDepthState(true, desc.kDepthLessEqual, false, -0.0001f);
    return mKinds[std::size_t(ChooseKind(desc))](desc);
}

void BFPCShaderManager::Forget(const BFPCPrimitive& material)
{
    if (gManager) {
        std::erase_if(gManager->mMaterials,
                      [&material](const Shared& shared) { return shared.material == &material; });
    }
}

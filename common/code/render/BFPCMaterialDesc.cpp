#include "common/code/render/BFPCMaterialDesc.h"

void BFPCMaterialDesc::SetAlphaTest(bool on, std::uint32_t function, std::uint8_t reference)
{
    mStateFlags = on ? mStateFlags | kTestsAlpha : mStateFlags & ~std::uint32_t(kTestsAlpha);
    mAlphaFunc = function;
    mAlphaRef = reference;
}

void BFPCMaterialDesc::SetDepthState(bool tests, std::uint32_t function, bool writes, float bias)
{
    mStateFlags &= ~std::uint32_t(kTestsDepth | kWritesDepth);
    mStateFlags |= (tests ? kTestsDepth : 0u) | (writes ? kWritesDepth : 0u);
    mZFunc = function;
    mDepthBias = bias;
}

void BFPCMaterialDesc::SetPrimaryTexture(const Texture& texture)
{
    mTextureFlags |= kPrimary;
    mPrimaryTexture = texture;
}

void BFPCMaterialDesc::SetPrimaryBlendTexture(std::uint32_t index, const Texture& texture)
{
    mTextureFlags |= kFirstBlend << index;
    mBlendTextures[index] = texture;
}

void BFPCMaterialDesc::SetDarkmapTexture(const BFRef<BFSurface>& surface, std::uint32_t filter)
{
    mTextureFlags |= kDarkmap;
    mDarkmapTexture = {.surface = surface, .filter = filter};
}

void BFPCMaterialDesc::SetSphereEnvTexture(const BFRef<BFSurface>& surface, float strength,
                                           std::uint32_t filter)
{
    mTextureFlags |= kSphereEnv;
    mEnvTexture = {.surface = surface, .filter = filter};
    mEnvStrength = strength;
}

void BFPCMaterialDesc::SetCubeEnvTexture(const BFRef<BFSurface>& surface, float strength,
                                         std::uint32_t filter)
{
    mTextureFlags |= kCubeEnv;
    mEnvTexture = {.surface = surface, .filter = filter};
    mEnvStrength = strength;
}

void BFPCMaterialDescEx::SetSelfIllumTexture(const BFRef<BFSurface>& surface, std::uint32_t filter)
{
    mTextureFlags |= kSelfIllum;
    mSelfIllumTexture = {.surface = surface, .filter = filter};
}

void BFPCMaterialDescEx::SetNormalTexture(const BFRef<BFSurface>& surface, std::uint32_t filter)
{
    mTextureFlags |= kNormal;
    mNormalTexture = {.surface = surface, .filter = filter};
}

void BFPCMaterialDescEx::SetSpecMaskTexture(const BFRef<BFSurface>& surface, std::uint32_t filter)
{
    mTextureFlags |= kSpecMask;
    mSpecMaskTexture = {.surface = surface, .filter = filter};
}

void BFPCMaterialDescEx::SetDistortionTexture(const Texture& texture, const std::array<float, 4>& matrix,
                                              float scale, float offset)
{
    mTextureFlags |= kDistortion;
    mDistortionTexture = texture;
    mDistortionMatrix = matrix;
    mLuminanceScale = scale;
    mLuminanceOffset = offset;
}

void BFPCMaterialDescEx::SetExtraTexture(const Extra& texture)
{
    mTextureFlags |= kExtra;
    mExtraTexture = texture;
}

void BFPCMaterialDescEx::SetAuxTexture(std::uint32_t index, const Aux& texture)
{
    mTextureFlags |= kFirstAux << index;
    mAuxTextures[index] = texture;
}

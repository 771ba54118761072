#include "common/code/render/material/BFPCMaterialDesc.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <utility>

namespace {

using Type = BFPerformanceType;
using Desc = BFPCMaterialDescEx;

// Reader and Writer share one description of the format. A texture is stored as its name and type.
struct Reader {
    std::istream& in;

    template <class T> void operator()(T& value) const { ReadBytes(in, value); }
    void Record(BFMaterialProperties& material) const { ReadMaterialRecord(in, material); }
    void Texture(BFPCTexture& texture) const
    {
        BFString name;
        name.ReadBin(in);
        const Type type = GetType();
        if (in) {
            texture.surface = BFRenderer::Get()->GetSurfaceManager().GetTexture(MakeFilePath(name), type);
        }
    }
    void Cube(BFPCTexture& texture) const
    {
        BFSurfaceManager::Faces faces;
        for (BFString& face : faces) {
            face.ReadBin(in);
        }
        const Type type = GetType();
        if (in) {
            texture.surface = BFRenderer::Get()->GetSurfaceManager().GetCubeTexture(faces, type);
        }
    }
    void RetiredTexture() const
    {
        BFString().ReadBin(in);
        ReadBytes<std::uint64_t>(in);
    }
    Type GetType() const { return Type(std::min(ReadBytes<std::uint32_t>(in), std::uint32_t(Type::Any))); }
};

struct Writer {
    std::ostream& out;

    template <class T> void operator()(const T& value) const { WriteBytes(out, value); }
    void Record(const BFMaterialProperties& material) const { WriteMaterialRecord(out, material); }
    void Texture(const BFPCTexture& texture) const
    {
        (texture.surface ? texture.surface->GetName() : BFString()).WriteBin(out);
        SetType(texture);
    }
    void Cube(const BFPCTexture& texture) const
    {
        for (std::size_t face = 0; face < 6; ++face) {
            const BFSurface* cube = texture.surface.Get();
            (cube && face < cube->GetPaths().size() ? cube->GetPaths()[face] : BFString()).WriteBin(out);
        }
        SetType(texture);
    }
    void RetiredTexture() const
    {
        BFString().WriteBin(out);
        WriteBytes(out, std::uint64_t(0));
    }
    void SetType(const BFPCTexture& texture) const
    {
        WriteBytes(out, texture.surface ? std::uint32_t(texture.surface->GetPerformanceType()) : 0);
    }
};

void TransferStates(const auto& stream, auto& desc)
{
    stream(desc.mStateFlags);
    stream(desc.mTextureFlags);
    stream.Record(desc.mMaterial);
    stream(desc.mCullMode);
    if (desc.Has(Desc::kHasColour)) {
        stream(desc.mColor);
    }
    if (desc.Has(Desc::kBlends)) {
        stream(desc.mSrcBlend);
        stream(desc.mDestBlend);
    }
    if (desc.Has(Desc::kTestsAlpha)) {
        stream(desc.mAlphaFunc);
        stream(desc.mAlphaRef);
    }
    if (desc.Has(Desc::kTestsDepth)) {
        stream(desc.mZFunc);
        stream(desc.mDepthBias);
    }
}

void Transfer(const auto& stream, auto& desc)
{
    const auto transferFiltered = [&](std::uint32_t slot) {
        if (desc.mTextureFlags & slot) {
            stream.Texture(desc.GetTexture(slot));
            stream(desc.GetTexture(slot).filter);
        }
    };
    const auto transferSampled = [&](std::uint32_t slot) {
        if (desc.mTextureFlags & slot) {
            auto& texture = desc.GetTexture(slot);
            stream.Texture(texture);
            stream(texture.variant);
            stream(texture.address);
            stream(texture.filter);
        }
    };
    TransferStates(stream, desc);
    transferSampled(Desc::kPrimary);
    transferFiltered(Desc::kDarkmap);
    for (std::uint32_t i = 0; i < 3; ++i) {
        transferSampled(Desc::kFirstBlend << i);
    }
    transferFiltered(Desc::kSphereEnv);
    if (desc.Has(Desc::kSphereEnv)) {
        stream(desc.mEnvTexture.strength);
    }

    stream(desc.mExtFlags);
    stream(desc.mSpecialKind);
    stream(desc.mTint);
    if (desc.Has(Desc::kRetired)) {
        stream.RetiredTexture();
    }
    transferFiltered(Desc::kSelfIllum);
    transferFiltered(Desc::kNormal);
    transferFiltered(Desc::kSpecMask);
    if (desc.Has(Desc::kDistortion)) {
        stream.Texture(desc.mDistortionTexture);
        stream(desc.mDistortionTexture.address);
        stream(desc.mDistortionTexture.filter);
        stream(desc.mBumpMatrix);
        stream(desc.mLuminanceScale);
        stream(desc.mLuminanceOffset);
    }
    if (desc.Has(Desc::kExtra)) {
        stream.Texture(desc.mExtraTexture);
        stream(desc.mExtraScales);
        stream(desc.mExtraWords);
        stream(desc.mExtraTexture.variant);
    }
    if (desc.Has(Desc::kCubeEnv)) {
        stream.Cube(desc.mEnvTexture);
        stream(desc.mEnvTexture.filter);
    }
}

} // namespace

void BFPCMaterialDesc::SetBlend(std::uint32_t source, std::uint32_t destination)
{
    SetState(kBlends, true);
    mSrcBlend = source;
    mDestBlend = destination;
}

void BFPCMaterialDesc::SetAlphaTest(bool enable, std::uint32_t function, std::uint8_t reference)
{
    SetState(kTestsAlpha, enable);
    mAlphaFunc = function;
    mAlphaRef = reference;
}

void BFPCMaterialDesc::SetDepthState(bool enable, std::uint32_t function, bool write, float bias)
{
    SetState(kTestsDepth, enable);
    SetState(kWritesDepth, write);
    mZFunc = function;
    mDepthBias = bias;
}

void BFPCMaterialDesc::SetPrimaryTexture(BFRef<BFSurface> texture, std::uint32_t variant,
                                         std::uint32_t address, std::uint32_t filter)
{
    mTextureFlags |= kPrimary;
    mPrimaryTexture = {std::move(texture), variant, address, filter};
}

void BFPCMaterialDesc::SetDarkmapTexture(BFRef<BFSurface> texture, std::uint32_t filter)
{
    mTextureFlags |= kDarkmap;
    mDarkmapTexture = {.surface = std::move(texture), .filter = filter};
}

void BFPCMaterialDesc::SetPrimaryBlendTexture(std::uint32_t index, BFRef<BFSurface> texture,
                                              std::uint32_t variant, std::uint32_t address,
                                              std::uint32_t filter)
{
    mTextureFlags |= kFirstBlend << index;
    mBlendTextures[index] = {std::move(texture), variant, address, filter};
}

void BFPCMaterialDesc::SetSphereEnvTexture(BFRef<BFSurface> texture, float strength, std::uint32_t filter)
{
    mTextureFlags |= kSphereEnv;
    mEnvTexture = {.surface = std::move(texture), .filter = filter, .strength = strength};
}

void BFPCMaterialDesc::SetCubeEnvTexture(BFRef<BFSurface> texture, float strength, std::uint32_t filter)
{
    mTextureFlags |= kCubeEnv;
    mEnvTexture = {.surface = std::move(texture), .filter = filter, .strength = strength};
}

void BFPCMaterialDescEx::SetSelfIllumTexture(BFRef<BFSurface> texture, std::uint32_t filter)
{
    mTextureFlags |= kSelfIllum;
    mSelfIllumTexture = {.surface = std::move(texture), .filter = filter};
}

void BFPCMaterialDescEx::SetNormalTexture(BFRef<BFSurface> texture, std::uint32_t filter)
{
    mTextureFlags |= kNormal;
    mNormalTexture = {.surface = std::move(texture), .filter = filter};
}

void BFPCMaterialDescEx::SetSpecMaskTexture(BFRef<BFSurface> texture, std::uint32_t filter)
{
    mTextureFlags |= kSpecMask;
    mSpecMaskTexture = {.surface = std::move(texture), .filter = filter};
}

void BFPCMaterialDescEx::SetDistortionTexture(BFRef<BFSurface> texture, std::uint32_t address,
                                              std::uint32_t filter, const std::array<float, 4>* matrix,
                                              float scale, float offset)
{
    mTextureFlags |= kDistortion;
    mDistortionTexture = {.surface = std::move(texture), .address = address, .filter = filter};
    if (matrix) {
        mBumpMatrix = *matrix;
    }
    mLuminanceScale = scale;
    mLuminanceOffset = offset;
}

void BFPCMaterialDescEx::ClearDistortionTexture()
{
    mTextureFlags &= ~std::uint32_t(kDistortion);
    mDistortionTexture.surface = {};
}

void BFPCMaterialDescEx::SetExtraTexture(BFRef<BFSurface> texture, const std::array<float, 2>& scales,
                                         const std::array<std::uint32_t, 2>& words, std::uint32_t word)
{
    mTextureFlags |= kExtra;
    mExtraTexture = {.surface = std::move(texture), .variant = word};
    mExtraScales = scales;
    mExtraWords = words;
}

void BFPCMaterialDescEx::SetAuxTexture(std::uint32_t index, BFRef<BFSurface> texture, float strength,
                                       std::uint32_t mode)
{
    mTextureFlags |= kFirstAux << index;
    mAuxTextures[index] = {.surface = std::move(texture), .variant = mode, .strength = strength};
}

void BFPCMaterialDescEx::ClearAuxTexture(std::uint32_t index)
{
    mTextureFlags &= ~(kFirstAux << index);
    mAuxTextures[index] = {};
}

const BFPCTexture& BFPCMaterialDescEx::GetTexture(std::uint32_t slot) const
{
    switch (slot) {
    case kPrimary:
        return mPrimaryTexture;
    case kFirstBlend:
    case kFirstBlend << 1:
    case kFirstBlend << 2:
        return mBlendTextures[slot / kFirstBlend / 2];
    case kDarkmap:
        return mDarkmapTexture;
    case kSphereEnv:
    case kCubeEnv:
        return mEnvTexture;
    case kSelfIllum:
        return mSelfIllumTexture;
    case kNormal:
        return mNormalTexture;
    case kDistortion:
        return mDistortionTexture;
    case kSpecMask:
        return mSpecMaskTexture;
    case kFirstAux:
    case kFirstAux << 1:
        return mAuxTextures[slot / kFirstAux / 2];
    default:
        return mExtraTexture;
    }
}

BFPCTexture& BFPCMaterialDescEx::GetTexture(std::uint32_t slot)
{
    return const_cast<BFPCTexture&>(std::as_const(*this).GetTexture(slot));
}

bool BFPCMaterialDescEx::ReadBinary(std::istream& in)
{
    Transfer(Reader{in}, *this);
    return bool(in);
}

bool BFPCMaterialDescEx::WriteBinary(std::ostream& out) const
{
    Transfer(Writer{out}, *this);
    return bool(out);
}

#include "common/code/render/BFPCMaterial.h"

#include "common/code/core/BFMath.h"
#include "common/code/render/BFPCDraw.h"

#include <bit>
#include <utility>

namespace {

using Desc = BFPCMaterialDescEx;
using Kind = BFPCKind;

// Full-screen effects have fixed address and filter words.
constexpr struct {
    int kind;
    std::uint32_t slot, address, filter;
} kFixedWords[] = {
    {Kind::kMotionEffect, Desc::kPrimary, Desc::kClamp, Desc::kLinear},
    {Kind::kMotionEffect, Desc::kFirstBlend, Desc::kWrap, Desc::kPoint},
    {Kind::kFrost, Desc::kPrimary, Desc::kClamp, Desc::kLinear},
    {Kind::kFrost, Desc::kFirstBlend, Desc::kClamp, Desc::kLinear},
    {Kind::kFrost, Desc::kFirstBlend << 1, Desc::kWrap, Desc::kLinear},
    {Kind::kEffectTexture, Desc::kPrimary, Desc::kClamp, Desc::kPoint},
};

bool HasFixedWords(const BFPCKind& kind)
{
    return std::ranges::find(kFixedWords, int(kind.number),
                             &std::remove_cvref_t<decltype(*kFixedWords)>::kind) != std::end(kFixedWords);
}

bool AreEqual(const BFPCTexture& a, const BFPCTexture& b, bool comparesWords)
{
    return a.surface == b.surface && IsNearlyZero(a.strength - b.strength) &&
           (!comparesWords || (a.variant == b.variant && a.address == b.address && a.filter == b.filter));
}

template <std::size_t number> BFRef<BFPCPrimitive> Make(const BFPCMaterialDescEx& desc)
{
    return BFRef<BFPCPrimitive>::Take(new BFPCMaterial(*BFPCKind::Find(number), desc));
}

} // namespace

std::span<const BFPCShaderManager::Create> BFPCMaterial::GetKinds()
{
    static constexpr auto kMakers = []<std::size_t... number>(std::index_sequence<number...>) {
        return std::array<BFPCShaderManager::Create, sizeof...(number)>{Make<number>...};
    }(std::make_index_sequence<Kind::kNumberCount>());
    return kMakers;
}

BFPCMaterial::BFPCMaterial(const BFPCKind& kind, const BFPCMaterialDescEx& desc) : mKind(kind), mDesc(desc)
{
    constexpr std::pair<std::uint32_t, std::uint32_t> kStates[] = {
        {Desc::kPrivate, kPrivate},         {Desc::kBlends, kBlends},
        {Desc::kTestsAlpha, kTestsAlpha},   {Desc::kTestsDepth, kTestsDepth},
        {Desc::kWritesDepth, kWritesDepth}, {Desc::kHasColour, kHasColour}};
    mStateFlags = desc.mExtFlags & Desc::kHalfBright ? std::uint32_t(kHalvesColour) : 0;
    for (const auto& [theirs, ours] : kStates) {
        mStateFlags |= desc.mStateFlags & theirs ? ours : 0;
    }
    mMaterial = desc.mMaterial;
    mColor = desc.mColor;

    for (std::uint32_t slot = 1; slot <= Desc::kFirstAux << 1; slot <<= 1) {
        const bool isCube = slot == Desc::kCubeEnv; // shares the sphere map's texture
        if (!isCube && !kind.Holds(slot)) {
            mDesc.GetTexture(slot) = {};
        }
    }
    mDesc.mTextureFlags &= kind.textures | (kind.Holds(Desc::kSphereEnv) ? std::uint32_t(Desc::kCubeEnv) : 0);
    for (const auto& fixed : kFixedWords) {
        if (fixed.kind == kind.number) {
            BFPCTexture& texture = mDesc.GetTexture(fixed.slot);
            texture.variant = 1;
            texture.address = fixed.address;
            texture.filter = fixed.filter;
        }
    }
    if (kind.number == Kind::kFallback) {
        mDesc.mTint = {1, 1, 0, 1}; // yellow, to attract attention
    } else if (kind.number == Kind::kColorOverlay) {
        mDesc.mTint = {0, 0, 0, 1};
    } else if (kind.number == Kind::kWater) {
        mWater = BFPCWater::Parse(mMaterial.mExtra);
    }
}

BFPCMaterial::~BFPCMaterial()
{
    BFPCShaderManager::Forget(*this);
}

BFSurface* BFPCMaterial::GetPrimaryTexture() const
{
    const bool isLens = mKind.draw == &BFPCDraw::DrawLens;
    return isLens || HasFixedWords(mKind) ? nullptr : mDesc.mPrimaryTexture.surface.Get();
}

const BFString* BFPCMaterial::GetPropertyText() const
{
    const BFSurface* texture = GetPrimaryTexture();
    return texture && !texture->GetImageInfo().mText.IsEmpty() ? &texture->GetImageInfo().mText : nullptr;
}

bool BFPCMaterial::IsAnimated() const
{
    return GetPrimaryTexture() && GetPrimaryTexture()->GetImageInfo().IsAnimated();
}

void BFPCMaterial::WriteToDesc(BFPCMaterialDescEx& desc) const
{
    desc = mDesc;
    // Other kinds are identified by their textures alone.
    const bool keepsSpecialKind =
        mKind.textures == 0 || mKind.number == Kind::kMotionEffect || mKind.number == Kind::kSafetyGlass;
    if (!keepsSpecialKind) {
        desc.mSpecialKind = Desc::kOrdinary;
    }
}

bool BFPCMaterial::Matches(const BFPCMaterialDescEx& desc) const
{
    constexpr std::uint32_t kCompared =
        Desc::kBlends | Desc::kTestsAlpha | Desc::kTestsDepth | Desc::kHasColour;
    if ((mDesc.mStateFlags ^ desc.mStateFlags) & kCompared ||
        (mDesc.mExtFlags ^ desc.mExtFlags) & Desc::kHalfBright || mDesc.mCullMode != desc.mCullMode ||
        !mMaterial.Equals(desc.mMaterial)) {
        return false;
    }
    // The settings of disabled states don't matter.
    if ((desc.Has(Desc::kHasColour) && mDesc.mColor != desc.mColor) ||
        (desc.Has(Desc::kBlends) &&
         (mDesc.mSrcBlend != desc.mSrcBlend || mDesc.mDestBlend != desc.mDestBlend)) ||
        (desc.Has(Desc::kTestsAlpha) &&
         (mDesc.mAlphaFunc != desc.mAlphaFunc || mDesc.mAlphaRef != desc.mAlphaRef)) ||
        (desc.Has(Desc::kTestsDepth) && (mDesc.mZFunc != desc.mZFunc || mDesc.mDepthBias != desc.mDepthBias ||
                                         (mDesc.mStateFlags ^ desc.mStateFlags) & Desc::kWritesDepth))) {
        return false;
    }
    for (std::uint32_t slot = 1; slot <= mKind.textures; slot <<= 1) {
        if (mKind.Holds(slot) &&
            !AreEqual(mDesc.GetTexture(slot), desc.GetTexture(slot), !HasFixedWords(mKind))) {
            return false;
        }
    }
    const BFColor tint = mDesc.mTint + desc.mTint.Scale(-1);
    return (mKind.number != Kind::kPrimaryBlend || (IsNearlyZero(tint.red) && IsNearlyZero(tint.green) &&
                                                    IsNearlyZero(tint.blue) && IsNearlyZero(tint.alpha))) &&
           (!mKind.Holds(Desc::kDistortion) ||
            (mDesc.mBumpMatrix == desc.mBumpMatrix && mDesc.mLuminanceScale == desc.mLuminanceScale &&
             mDesc.mLuminanceOffset == desc.mLuminanceOffset));
}

void BFPCMaterial::SetPrimaryTexture(BFSurface* texture)
{
    if (!mKind.Holds(Desc::kPrimary)) {
        return;
    }
    // If the texture is also its own mask, replaces both.
    if (mKind.Holds(Desc::kSpecMask) && !mKind.Holds(Desc::kSphereEnv) &&
        mDesc.mSpecMaskTexture.surface == mDesc.mPrimaryTexture.surface) {
        mDesc.mSpecMaskTexture.surface = texture;
    }
    mDesc.mPrimaryTexture.surface = texture;
}

void BFPCMaterial::Draw(BFPCBatch& batch, int category) const
{
    BFPCDraw draw(*this, batch, category);
    (draw.*mKind.draw)();
}

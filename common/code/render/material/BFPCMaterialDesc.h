#pragma once

#include "common/code/render/material/BFMaterialProperties.h"
#include "common/code/render/material/BFPCStateWords.h"
#include "common/code/scene/view/BFSurface.h"

// A texture of a material and how it is sampled. Address and filter are BFPCStateWords.
struct BFPCTexture {
    BFRef<BFSurface> surface{};
    std::uint32_t variant = 0; // not 0: multiplied by the vertex colours
    std::uint32_t address = 0, filter = 0;
    float strength = 1; // strength of reflections
};

// Describes a material. Fill one in and pass it to BFRenderer::FindOrCreateMaterial.
struct BFPCMaterialDesc : BFPCStateWords {
    enum State : std::uint32_t {
        kPrivate = 1, // never shared
        kBlends = 4,
        kTestsAlpha = 8,
        kTestsDepth = 0x10,
        kWritesDepth = 0x20,
        kHasColour = 0x40
    };
    enum Slot : std::uint32_t { // texture slots; those in use decide how the material is drawn
        kPrimary = 1,
        kFirstBlend = 2, // first of three bits
        kDarkmap = 0x10,
        kSphereEnv = 0x20,
        kRetired = 0x40,
        kSelfIllum = 0x80,
        kNormal = 0x100,
        kDistortion = 0x200,
        kCubeEnv = 0x400, // replaces the sphere map
        kExtra = 0x800,
        kSpecMask = 0x1000,
        kFirstAux = 0x2000 // first of two bits
    };

    bool Has(State state) const { return mStateFlags & state; }
    bool Has(Slot slot) const { return mTextureFlags & slot; }
    void SetState(State state, bool on)
    {
        mStateFlags = on ? mStateFlags | state : mStateFlags & ~std::uint32_t(state);
    }

    const BFColor& SetColor(const BFColor& color) { return mColor = color; } // only used with kHasColour
    void SetBlend(std::uint32_t source, std::uint32_t destination);          // also enables blending
    void SetAlphaTest(bool enable, std::uint32_t function, std::uint8_t reference);
    void SetDepthState(bool enable, std::uint32_t function, bool write, float bias);

    // Textures must not be null.
    void SetPrimaryTexture(BFRef<BFSurface> texture, std::uint32_t variant, std::uint32_t address,
                           std::uint32_t filter);
    void SetDarkmapTexture(BFRef<BFSurface> texture, std::uint32_t filter);
    void SetPrimaryBlendTexture(std::uint32_t index, BFRef<BFSurface> texture, std::uint32_t variant,
                                std::uint32_t address, std::uint32_t filter);
    void SetSphereEnvTexture(BFRef<BFSurface> texture, float strength, std::uint32_t filter);
    void SetCubeEnvTexture(BFRef<BFSurface> texture, float strength, std::uint32_t filter);

    std::uint32_t mStateFlags = kTestsDepth | kWritesDepth;
    std::uint32_t mTextureFlags = 0;
    BFColor mColor = {0, 0, 0, 1};
    BFMaterialProperties mMaterial = {.mColours = {BFColor(), BFColor(), kBlack, kBlack}};
    std::uint32_t mCullMode = kCullCounterClockwise;
    std::uint32_t mSrcBlend = kSrcAlpha, mDestBlend = kInvSrcAlpha;
    std::uint32_t mAlphaFunc = kGreaterEqual;
    std::uint8_t mAlphaRef = 0;
    std::uint32_t mZFunc = kDepthLessEqual;
    float mDepthBias = 0;

    BFPCTexture mPrimaryTexture;
    BFPCTexture mDarkmapTexture = {.filter = kLinear};
    std::array<BFPCTexture, 3> mBlendTextures = {{{.variant = 1}, {.variant = 1}, {.variant = 1}}};
    BFPCTexture mEnvTexture;

private:
    static constexpr BFColor kBlack = {0, 0, 0, 1};
};

struct BFPCMaterialDescEx : BFPCMaterialDesc {
    enum Extension : std::uint32_t {
        kHalfBright = 1, // vertex colours are halved, so that light can be brighter than white
        kSkinned = 2
    };
    static constexpr std::int32_t kOrdinary = -1;

    void Reset() { *this = {}; }

    void SetSelfIllumTexture(BFRef<BFSurface> texture, std::uint32_t filter);
    void SetNormalTexture(BFRef<BFSurface> texture, std::uint32_t filter);
    void SetSpecMaskTexture(BFRef<BFSurface> texture, std::uint32_t filter);
    void SetDistortionTexture(BFRef<BFSurface> texture, std::uint32_t address, std::uint32_t filter,
                              const std::array<float, 4>* matrix, float scale,
                              float offset); // null keeps the matrix
    void ClearDistortionTexture();
    const std::array<float, 4>& GetDistortionMatrix() const { return mBumpMatrix; }
    void SetExtraTexture(BFRef<BFSurface> texture, const std::array<float, 2>& scales,
                         const std::array<std::uint32_t, 2>& words, std::uint32_t word);
    void SetAuxTexture(std::uint32_t index, BFRef<BFSurface> texture, float strength, std::uint32_t mode);
    void ClearAuxTexture(std::uint32_t index);

    // Both env slots share one texture.
    const BFPCTexture& GetTexture(std::uint32_t slot) const;
    BFPCTexture& GetTexture(std::uint32_t slot);

    bool ReadBinary(std::istream& in); // only into a new or reset description; false if the stream ends early
    bool WriteBinary(std::ostream& out) const;

    std::uint32_t mExtFlags = 0;
    std::int32_t mSpecialKind = kOrdinary; // 1 to 13 for effects; see BFPCKind
    BFColor mTint;                         // used by effect materials
    BFPCTexture mSelfIllumTexture, mNormalTexture, mSpecMaskTexture;
    BFPCTexture mDistortionTexture = {.address = kClamp, .filter = kLinear};
    std::array<float, 4> mBumpMatrix = {1, 0, 0, 1}; // transforms red and green of the distortion
    float mLuminanceScale = 1, mLuminanceOffset = 0; // applied to the distortion's blue
    BFPCTexture mExtraTexture;                       // stored but unused, like the next two
    std::array<float, 2> mExtraScales = {1, 1};
    std::array<std::uint32_t, 2> mExtraWords = {};
    std::array<BFPCTexture, 2> mAuxTextures;
};

#pragma once

#include "common/code/render/BFMaterialProperties.h"
#include "common/code/scene/BFSurface.h"

// What a material is to look like. Who needs one fills this in and asks the renderer for the material that
// fits.
struct BFPCMaterialDesc {
    enum State : std::uint32_t {
        kPrivate = 1, // nobody else gets the material
        kBlends = 4,
        kTestsAlpha = 8,
        kTestsDepth = 0x10,
        kWritesDepth = 0x20,
        kHasColour = 0x40
    };
    enum Slot : std::uint32_t { // which textures there are
        kPrimary = 1,
        kFirstBlend = 2, // and the next two bits
        kDarkmap = 0x10,
        kSphereEnv = 0x20,
        kSelfIllum = 0x80,
        kNormal = 0x100,
        kDistortion = 0x200,
        kCubeEnv = 0x400,
        kExtra = 0x800,
        kSpecMask = 0x1000,
        kFirstAux = 0x2000 // and the next bit
    };
    struct Texture {
        BFRef<BFSurface> surface{};
        std::uint32_t variant = 0; // of the shader
        std::uint32_t address = 0;
        std::uint32_t filter = 0;
    };
    BFPCMaterialDesc()
    {
        mMaterial.mColours = {BFColor{}, BFColor{}, BFColor{0, 0, 0, 1}, BFColor{0, 0, 0, 1}};
    }
    bool Has(State state) const { return mStateFlags & state; }
    bool Has(Slot slot) const { return mTextureFlags & slot; }

    void SetAlphaTest(bool on, std::uint32_t function, std::uint8_t reference);
    void SetDepthState(bool tests, std::uint32_t function, bool writes, float bias);
    void SetPrimaryTexture(const Texture& texture);
    void SetPrimaryBlendTexture(std::uint32_t index, const Texture& texture);
    void SetDarkmapTexture(const BFRef<BFSurface>& surface, std::uint32_t filter);
    void SetSphereEnvTexture(const BFRef<BFSurface>& surface, float strength, std::uint32_t filter);
    void SetCubeEnvTexture(const BFRef<BFSurface>& surface, float strength, std::uint32_t filter);

    std::uint32_t mStateFlags = kTestsDepth | kWritesDepth;
    std::uint32_t mTextureFlags = 0;
    BFColor mColor = {0, 0, 0, 1};
    BFMaterialProperties mMaterial;
    std::uint32_t mCullMode = 2;
    std::uint32_t mSrcBlend = 2, mDestBlend = 3;
    std::uint32_t mAlphaFunc = 6;
    std::uint8_t mAlphaRef = 0;
    std::uint32_t mZFunc = 2;
    float mDepthBias = 0;
    Texture mPrimaryTexture;
    Texture mDarkmapTexture = {.filter = 1};
    std::array<Texture, 3> mBlendTextures = {Texture{.variant = 1}, Texture{.variant = 1},
                                             Texture{.variant = 1}};
    Texture mEnvTexture;
    float mEnvStrength = 1;
};

// What later kinds of materials look at besides.
struct BFPCMaterialDescEx : BFPCMaterialDesc {
    enum ExtFlag : std::uint32_t { kHalvesColour = 1, kSkinned = 2 };
    struct Aux {
        BFRef<BFSurface> surface{};
        float value = 1;
        std::uint32_t mode = 0;
    };
    struct Extra { // no kind of material draws it
        BFRef<BFSurface> surface{};
        std::array<float, 2> scales = {1, 1};
        std::array<std::uint32_t, 3> words{};
    };

    void SetSelfIllumTexture(const BFRef<BFSurface>& surface, std::uint32_t filter);
    void SetNormalTexture(const BFRef<BFSurface>& surface, std::uint32_t filter);
    void SetSpecMaskTexture(const BFRef<BFSurface>& surface, std::uint32_t filter);
    void SetDistortionTexture(const Texture& texture, const std::array<float, 4>& matrix, float scale,
                              float offset);
    void SetExtraTexture(const Extra& texture);
    void SetAuxTexture(std::uint32_t index, const Aux& texture);

    std::uint32_t mExtFlags = 0;
    std::int32_t mSpecialKind = -1; // an ordinary one
    BFColor mTint;
    Texture mSelfIllumTexture, mNormalTexture, mSpecMaskTexture;
    Texture mDistortionTexture = {.address = 3, .filter = 1};
    std::array<float, 4> mDistortionMatrix = {1, 0, 0, 1};
    float mLuminanceScale = 1, mLuminanceOffset = 0;
    Extra mExtraTexture;
    std::array<Aux, 2> mAuxTextures;
};

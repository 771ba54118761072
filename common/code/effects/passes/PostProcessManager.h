#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFRef.h"
#include "common/code/effects/passes/DynamicGamma.h"
#include "common/code/effects/passes/ScreenPass.h"
#include "common/code/scene/view/BFDrawBatchList.h"
#include "common/code/scene/view/BFSurface.h"

#include <optional>

class BFCamera;
struct RemapFrameSettings;

// Post-processing of the finished picture: colour remapping, adaptive gamma and glow. Other effects get plain
// and blurred copies of the picture from here.
class PostProcessManager {
public:
    static constexpr int kNoKernel = -1;
    inline static bool sFollowsGamma = true; // enables adaptive gamma; set from the player's options

    explicit PostProcessManager(BFDirect3DRenderer& renderer);
    ~PostProcessManager();

    bool Initialize(); // false: a shader failed, and the picture is never changed
    bool IsReady() const { return mIsReady; }
    void SetRemapTexture(BFRef<BFSurface> texture) { mRemapTexture = std::move(texture); }

    // Call once per frame. On a split screen, call it for each view without gamma, then once without
    // remapping, which applies gamma to both.
    void Render(const RemapFrameSettings& settings, bool withGamma = true);
    void UpdateHistogram();                // call before the next frame begins
    void SnapGamma();                      // adapts to the next frame at once
    void TintScreen(const BFColor& color); // turns the picture into shades of one colour
    void ClearScreenAlpha();               // for effects that mark pixels in it; nothing else uses it
    void RenderGlow(const BFCamera& camera, const BFDrawBatchList& glowing);

    void CopyView(BFSurface& target); // copies the screen within the viewport
    void CopyBackBufferToFull() { CopyView(*mSceneCopy); }
    void CopyBackBufferToQuarter() { CopyView(*mBlurA); }
    // A kernel is one of seven blur profiles, sampled at a number of taps.
    int FindKernel(int profile, int taps) const;
    int BuildKernel(int profile, int taps);
    void Blur(int kernel, float strength); // blurs the quarter-size copy
    void BlurScreen(float strength);       // copies the screen to a quarter of its size and blurs the copy
    const BFRef<BFSurface>& GetSceneCopy() const { return mSceneCopy; }
    const BFRef<BFSurface>& GetBlurA() const { return mBlurA; } // a quarter as wide and high
    void DrawSceneCopy(std::span<const BFDynamicVertex> corners, std::span<const std::uint16_t> triangles);

private:
    struct Tap {
        float offset, weight;
    };
    struct Kernel {
        int profile, tapCount;
        std::vector<Tap> taps;
    };
    enum class GammaState { Measures, Reads, Builds }; // steps, repeated in this order

    BFPCPixelShader MakeShader(const char* entry) const;
    void RemapPass(const RemapFrameSettings& settings, BFSurface* target);
    void UpdateGamma();
    void BuildGammaCurve();
    void BlurDirection(BFSurface& source, BFSurface& target, const Kernel& kernel, float strength,
                       const BFVector4& direction);
    void DrawGlowSilhouettes(const BFCamera& camera, const BFDrawBatchList::Row& row, bool isGrey);

    BFDirect3DRenderer& mRenderer;
    ScreenPass mPass;
    bool mIsReady = false;
    BFPCPixelShader mCopy, mGreyTint, mAlphaTint, mBlur, mRemapTable, mRemap, mApplyGamma;
    BFRef<BFSurface> mSceneCopy, mBlurA, mBlurB; // the first is full-size, the others a quarter of it
    BFRef<BFSurface> mRemapTexture, mRemapPalette;
    BFRef<BFPCPrimitive> mGlowMaterial;
    std::vector<Kernel> mKernels;

    DynamicGamma mGamma;
    GammaState mGammaState = GammaState::Measures;
    BFRef<BFSurface> mLuminanceSurface, mGammaCurve;
    int mReadAttempts = 0;
    std::optional<std::uint32_t> mLastTime; // time of the last gamma update, in milliseconds
};

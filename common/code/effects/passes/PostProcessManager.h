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

// Changes the finished picture: its colours, the gamma that follows it, and what glows in it. Other effects
// take copies and blurred ones of it from here.
class PostProcessManager {
public:
    static constexpr int kNoKernel = -1;
    inline static bool sFollowsGamma = true; // where the player's options allow it

    explicit PostProcessManager(BFDirect3DRenderer& renderer);
    ~PostProcessManager();

    bool Initialize(); // false: the device refuses a shader, and nothing is changed ever
    bool IsReady() const { return mIsReady; }
    void SetRemapTexture(BFRef<BFSurface> texture) { mRemapTexture = std::move(texture); }

    // Once a frame. On a split screen each view is remapped by itself, and gamma comes last, for all of it.
    void Render(const RemapFrameSettings& settings, bool withGamma = true);
    void UpdateHistogram();                // before the next picture is begun
    void SnapGamma();                      // to the next picture
    void TintScreen(const BFColor& color); // to shades of it
    void ClearScreenAlpha();               // where things then leave a mark; nobody else needs it
    void RenderGlow(const BFCamera& camera, const BFDrawBatchList& glowing);

    void CopyView(BFSurface& target); // what is on the screen, as far as the viewport goes
    void CopyBackBufferToFull() { CopyView(*mSceneCopy); }
    void CopyBackBufferToQuarter() { CopyView(*mBlurA); }
    // A kernel is a way to blur: one of seven profiles, sampled at so many places.
    int FindKernel(int profile, int taps) const;
    int BuildKernel(int profile, int taps);
    void Blur(int kernel, float strength); // the quarter
    void BlurScreen(float strength);       // into the quarter, as if through something wet or dim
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
    enum class GammaState { Measures, Reads, Builds }; // in turn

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
    BFRef<BFSurface> mSceneCopy, mBlurA, mBlurB; // as wide and high as the screen; the others a quarter of it
    BFRef<BFSurface> mRemapTexture, mRemapPalette;
    BFRef<BFPCPrimitive> mGlowMaterial;
    std::vector<Kernel> mKernels;

    DynamicGamma mGamma;
    GammaState mGammaState = GammaState::Measures;
    BFRef<BFSurface> mLuminanceSurface, mGammaCurve;
    int mReadAttempts = 0;
    std::optional<std::uint32_t> mLastTime; // in milliseconds, when it last ran
};

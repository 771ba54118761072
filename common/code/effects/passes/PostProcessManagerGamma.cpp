// Adaptive gamma: the brightness of the picture is measured in every second frame.
#include "common/code/effects/passes/PostProcessManager.h"

#include "common/code/core/BFBitmapFile.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFDirect3DSurface.h"
#include "platform/os/Clock.h"

#include <fstream>

namespace {

constexpr std::uint32_t kSide = 64; // width and height of the measured picture and of the curve table

bool gOverridesLimits = false;
DynamicGamma::Limits gLimits = {.exponent = 0.8f, .leastWhite = 0.3f, .mostBlack = 0.4f};
const BFConsoleVariable kVariables[] = {
    {"gammaOverride", &gOverridesLimits, "bool"},
    {"gammaBias", &gLimits.exponent, "float"},
    {"gammaDarkClamp", &gLimits.leastWhite, "float"},
    {"gammaLightClamp", &gLimits.mostBlack, "float"},
};

DynamicGamma::Limits GetLimits()
{
    return gOverridesLimits ? gLimits : DynamicGamma::Limits();
}

void HandleDynamicGamma(const BFConsoleVariable*, int, const char* const*)
{
    PostProcessManager::sFollowsGamma = !PostProcessManager::sFollowsGamma;
    BFConsole::Get().Printf("%s", PostProcessManager::sFollowsGamma ? "Dynamic gamma activated"
                                                                    : "Dynamic gamma deactivated");
}

bool gSavesLuminance = false;
void HandleSaveLuminance(const BFConsoleVariable*, int, const char* const*)
{
    gSavesLuminance = true;
}

const BFConsoleCommand kCommands[] = {{"dynamicgamma", HandleDynamicGamma},
                                      {"saveluminance", HandleSaveLuminance}};

} // namespace

void PostProcessManager::SnapGamma()
{
    mGamma.Snap();
    mGammaState = GammaState::Measures; // the last measurement may be from another mission
}

void PostProcessManager::UpdateGamma()
{
    if (mGammaState == GammaState::Measures) {
        const BFRect viewport = mRenderer.GetViewport();
        mRenderer.SaveRenderTarget();
        mRenderer.SetShadowTargets(*mLuminanceSurface, nullptr);
        mPass.Draw({.pixels = mGreyTint, .textures = {{mSceneCopy.Get()}}, .constants = {{1, 1, 1, 1}}});
        mRenderer.RestoreRenderTarget();
        mRenderer.SetViewport(viewport);
        mGammaState = GammaState::Reads;
    } else if (mGammaState == GammaState::Builds) {
        BuildGammaCurve();
        mGammaState = GammaState::Measures;
    }
    const std::uint32_t now = GetTickMs();
    mGamma.Adapt(float(now - mLastTime.value_or(now)) * 0.001f, GetLimits());
    mLastTime = now;
}

void PostProcessManager::UpdateHistogram()
{
    if (!sFollowsGamma || mGammaState != GammaState::Reads) {
        return;
    }
    gfx::Texture* const texture = mLuminanceSurface->GetTexture();
    if (!texture) { // its memory was reused since it was drawn
        mGammaState = GammaState::Measures;
        return;
    }
    std::vector<std::uint32_t> pixels(kSide * kSide);
    const auto read = [&](bool waits) {
        return mRenderer.GetDevice().Read(*texture, nullptr, pixels.data(), kSide * 4, waits);
    };
    const bool isFirst = mReadAttempts++ == 0;
    gfx::Result result = read(false);
    if (result == gfx::Result::StillDrawing) {
        if (isFirst) {
            BFErrorRecord("PostProcessManager::GetHistogram") << "Still waiting\n";
            return;
        }
        result = read(true);
    }
    if (result == gfx::Result::Ok) {
        mGamma.Measure(pixels);
        mGamma.Adapt(0, GetLimits()); // applies a snap at once, as the curve comes next
        if (std::exchange(gSavesLuminance, false)) {
            BFBitmapFile picture;
            picture.SetFromPixels({reinterpret_cast<const std::uint8_t*>(pixels.data()), pixels.size() * 4},
                                  kSide, kSide, kSide * 4);
            std::ofstream file("luminance.bmp", std::ios::binary);
            picture.WriteBin(file);
        }
    }
    mGammaState = GammaState::Builds;
}

void PostProcessManager::BuildGammaCurve()
{
    const std::array<std::uint8_t, 256> curve = mGamma.BuildCurve(GetLimits());
    std::vector<std::uint32_t> pixels(kSide * kSide); // in the layout of the shader
    for (std::uint32_t i = 0; i < pixels.size(); ++i) {
        const std::uint32_t across = curve[i % kSide * 4], down = curve[i / kSide * 4];
        pixels[i] = across << 24 | down << 16 | across << 8 | down;
    }
    static_cast<BFDirect3DSurface&>(*mGammaCurve)
        .SetPixels(0, 0, {reinterpret_cast<const std::uint8_t*>(pixels.data()), pixels.size() * 4});
}

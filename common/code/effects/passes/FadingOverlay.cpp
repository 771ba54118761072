/*
 * Draws overlays over the whole view, with opacity following requests made frame by frame. Update
 * consumes the request, moves the intensity and, when an overlay appears, has ChoosePattern write
 * new vertex colours; Draw then uses the intensity as opacity. The constructors of the derived
 * classes only supply a mesh, speeds and a pattern. The red-dot overlay stands apart: it has no
 * fading and no pattern.
 */
#include "common/code/effects/passes/FadingOverlay.h"

#include "common/code/core/BFPerlinNoise.h"
#include "common/code/effects/passes/PostProcessManager.h"
#include "common/code/framework/BFClockMgr.h"

#include <cmath>

namespace {

using Desc = LensMesh::Desc;
using Area = LensMesh::Area;

Desc GetDesc(const char* texture, std::uint32_t address)
{
    Desc desc = LensMesh::GetDesc();
    desc.SetPrimaryTexture(LensMesh::GetTexture(texture), 1, address, Desc::kLinear);
    return desc;
}

void AddBlurredPicture(Desc& desc, const PostProcessManager& passes)
{
    desc.SetPrimaryBlendTexture(0, passes.GetBlurA(), 1, Desc::kClamp, Desc::kLinear);
}

LensMesh MakeFrost(const PostProcessManager& passes)
{
    constexpr int kFrostKind = 9;
    constexpr float kBrightness = 0.3f; // dims the ice crystals
    Desc desc = GetDesc("frostblur.bfb", Desc::kClamp);
    AddBlurredPicture(desc, passes);
    desc.SetPrimaryBlendTexture(1, LensMesh::GetTexture("frost.bfb"), 1, Desc::kWrap, Desc::kLinear);
    desc.mSpecialKind = kFrostKind;
    desc.mTint = {kBrightness, kBrightness, kBrightness, 1};
    // The areas follow the order of the textures. Two columns put vertices at u = 1, so that
    // folding turns 0, 1, 2 into 0, 1, 0; with one column, both edges would end up at 0.
    LensMesh mesh = LensMesh::MakeGrid(
        desc, std::array{Area{.extent = {2, 1}}, Area{}, Area{.extent = {5, 3.75f}}}, 2, 1);
    mesh.FoldTexture(); // the texture holds only half of the picture
    return mesh;
}

LensMesh MakeSteam(const PostProcessManager& passes)
{
    constexpr float kBlurred = 0.6f; // the rest is white
    Desc desc = GetDesc("steam.bfb", Desc::kWrap);
    AddBlurredPicture(desc, passes);
    desc.mTint = {1, 1, 1, kBlurred};
    return LensMesh::MakeGrid(desc, std::array{Area{.extent = {2, 1.75f}}, Area{}}, 8, 6);
}

LensMesh MakeRedDot(const PostProcessManager& passes)
{
    Desc desc = GetDesc("reddot_mask.bfb", Desc::kClamp);
    AddBlurredPicture(desc, passes);
    // Both directions are folded here, so there must be a middle row as well as a middle column.
    LensMesh mesh = LensMesh::MakeGrid(desc, std::array{Area{.extent = {2, 2}}, Area{}}, 2, 2);
    mesh.FoldTexture(); // the texture holds only a quarter of the picture
    return mesh;
}

} // namespace

// A request during fading out continues from the current intensity and keeps the pattern, so
// nothing jumps. Steam needs about 5.6 seconds to appear and 7.1 to vanish.
void FadingOverlay::Update(float seconds)
{
    if (mIsRequested) {
        if (!mIsActive) {
            ChoosePattern();
        }
        mIsActive = true;
        mIntensity = std::min(mIntensity + seconds * mPace.comes, 1.0f);
    } else if (mIsActive) {
        mIntensity = std::max(mIntensity - seconds * mPace.goes, 0.0f);
        mIsActive = mIntensity > 0;
    }
    // Cleared in each update, so an overlay starts to fade out in the first one without a new
    // request.
    mIsRequested = false;
}

void FadingOverlay::ChoosePattern()
{
    if (mPattern.columns == 0) {
        return;
    }
    constexpr float kPeriod = 1200; // far from its origin, the noise gets coarse
    const float start = std::fmod(BFClockMgr::Get()->GetTime(), kPeriod);
    std::vector<std::uint32_t> colours;
    // There is one more vertex than cells in each direction. Rows run in the inner loop because
    // MakeGrid counts vertices from top to bottom first.
    for (std::uint32_t i = 0; i <= mPattern.columns; ++i) {
        for (std::uint32_t j = 0; j <= mPattern.rows; ++j) {
            const float noise = BFPerlinNoise::Get().PerlinNoise2D(start + float(i) * mPattern.step.x,
                                                                   start + float(j) * mPattern.step.y);
            // For steam, noise of 0 becomes 0.5 and then an opacity of 0.75, which is 191 in the
            // top byte: 0xBFDEDEDE. The clamp keeps stray noise values from overflowing that byte.
            const float opacity = std::lerp(mPattern.least, 1.0f, std::clamp((noise + 1) / 2, 0.0f, 1.0f));
            colours.push_back(std::uint32_t(std::lround(opacity * 255)) << 24 | mPattern.colour);
        }
    }
    mMesh.SetColours(colours);
}

void FadingOverlay::Draw(PostProcessManager& passes) const
{
    if (!mIsActive) {
        return;
    }
    // The blur comes first because the steam and frost meshes show the blurred picture.
    if (mPace.blur > 0) {
        passes.BlurScreen(mPace.blur);
    }
    mMesh.Draw(mIntensity);
}

// The columns and rows of the pattern must equal those of the grid in MakeSteam: 8 by 6 cells take
// 9 * 7 = 63 colours.
SteamOverlay::SteamOverlay(const PostProcessManager& passes)
    : FadingOverlay(MakeSteam(passes), {.comes = 0.18f, .goes = 0.14f, .blur = 0.4f},
                    {8, 6, {0.265f, 0.35333332f}, 0.5f, 0xDEDEDE})
{
}

// Here too the grid and the pattern must agree, at 16 by 14.
DustOverlay::DustOverlay()
    : FadingOverlay(LensMesh::MakeGrid(GetDesc("dust.bfb", Desc::kWrap),
                                       std::array{Area{.extent = {2, 1.75f}}}, 16, 14),
                    {.comes = 0.35f, .goes = 0.25f, .blur = 0}, {16, 14, {0.1325f, 0.58f}, 0, 0xDEC8AD})
{
}

// The empty pattern makes ChoosePattern return early, so the vertex colours stay as they were
// built.
FrostOverlay::FrostOverlay(const PostProcessManager& passes)
    : FadingOverlay(MakeFrost(passes), {.comes = 0.18f, .goes = 0.14f, .blur = 0.32f}, {})
{
}

RedDotBlurOverlay::RedDotBlurOverlay(const PostProcessManager& passes) : mMesh(MakeRedDot(passes)) {}

// Does not look at mIsActive; the caller has to.
void RedDotBlurOverlay::Draw(PostProcessManager& passes) const
{
    constexpr float kBlur = 0.3f;
    passes.BlurScreen(kBlur);
    mMesh.Draw();
}

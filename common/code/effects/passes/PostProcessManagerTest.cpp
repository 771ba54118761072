#include "common/code/effects/passes/PostProcessManager.h"

#include "common/code/effects/passes/BFRemapSettings.h"
#include "common/code/effects/passes/LensMesh.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFDirect3DSurface.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "platform/graphics/DrawingProbe.h"

namespace {

class PostProcessManagerTest : public testing::Test {
protected:
    PostProcessManagerTest()
    {
        const gfx::Mode mode = {.width = kSide, .height = kSide};
        EXPECT_TRUE(mRenderer.Initialize(gfx::Device::Open("offscreen", nullptr, mode), mode));
        EXPECT_TRUE(mPasses.Initialize());
        PostProcessManager::sFollowsGamma = false;
    }
    ~PostProcessManagerTest() override { PostProcessManager::sFollowsGamma = true; }

    void Fill(std::uint32_t argb) { mRenderer.Clear(gfx::ClearTarget, argb); }
    std::uint32_t TakePixel(BFSurface* picture = nullptr, int x = 0) const
    {
        gfx::Device& device = mRenderer.GetDevice();
        return gfx::TakePicture(device, picture ? *picture->GetTexture() : *device.GetBackBuffer()).At(x, 0);
    }
    BFRef<BFSurface> MakeCurves(std::span<const std::uint32_t> argb, std::uint32_t width) const
    {
        const BFRef<BFSurface> curves = mRenderer.GetSurfaceManager().CreateScratchSurface(
            width, std::uint32_t(argb.size()) / width, BFPerformanceType::Effect);
        static_cast<BFDirect3DSurface&>(*curves).SetPixels(
            0, 0, {reinterpret_cast<const std::uint8_t*>(argb.data()), argb.size() * 4});
        return curves;
    }

    static constexpr int kSide = 64;
    BFDirect3DRenderer mRenderer;
    PostProcessManager mPasses{mRenderer};
};

TEST_F(PostProcessManagerTest, RemapsEachChannelByItsCurve)
{
    constexpr std::uint32_t kWidth = 256;
    std::vector<std::uint32_t> rows(kWidth * 2);
    for (std::uint32_t i = 0; i < kWidth; ++i) { // first row: keeps red, inverts green, removes blue
        rows[i] = i << 24 | i << 16 | (255 - i) << 8;
        rows[kWidth + i] = 0xFFFFFFFF;
    }
    mPasses.SetRemapTexture(MakeCurves(rows, kWidth));
    const struct {
        const char* name;
        RemapFrameSettings settings;
        std::uint32_t expected;
    } kCases[] = {
        {"off", {}, 0xFF4060C0},
        {"the first row", {.isEnabled = true}, 0xFF409F00},
        {"half of both", {.isEnabled = true, .secondRow = 1, .blend = 0.5f}, 0xFFA0CF80},
        {"grey", {.isEnabled = true, .desaturation = 1}, 0x71717171},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        Fill(0xFF4060C0);
        mPasses.Render(c.settings);
        EXPECT_TRUE(gfx::IsNear(TakePixel(), c.expected));
    }
}

TEST_F(PostProcessManagerTest, ChangesOneViewOfASplitScreen)
{
    mPasses.SetRemapTexture(MakeCurves(std::array{0xFFFFFFFFu, 0xFF000000u}, 2)); // inverts colours
    Fill(0xFF000000);
    mRenderer.SetViewport({0, kSide, kSide / 2, kSide});
    Fill(0xFFFFFFFF);
    mPasses.Render({.isEnabled = true});
    gfx::Device& device = mRenderer.GetDevice();
    const auto picture = gfx::TakePicture(device, *device.GetBackBuffer());
    for (const int y : {0, kSide / 2 - 1, kSide / 2, kSide - 1}) {
        EXPECT_TRUE(gfx::IsNear(picture.At(0, y) | 0xFF000000, 0xFF000000)) << y;
    }
}

TEST_F(PostProcessManagerTest, BrightensADimPictureFromTheSecondFrameOn)
{
    PostProcessManager::sFollowsGamma = true;
    Fill(0xFFFFFFFF); // the last mission's picture
    mPasses.Render({});
    mPasses.SnapGamma();
    for (int frame = 0; frame < 6; ++frame) {
        mPasses.UpdateHistogram();
        Fill(0xFF808080);
        mPasses.Render({});
        if (frame == 0) {
            EXPECT_GT(TakePixel() & 0xFF, 0x70u); // the first frame is not dark either
        } else {                                  // white is at its minimum of 0.7, the middle at 0.5
            EXPECT_TRUE(gfx::IsNear(TakePixel(), 0xFFAAAAAA)) << frame;
        }
    }
}

TEST_F(PostProcessManagerTest, BlursTheQuarterSizeCopy)
{
    Fill(0xFF000000);
    mRenderer.SetViewport({0, 32, 0, 64});
    Fill(0xFFFFFFFF);
    mRenderer.SetViewport({0, kSide, 0, kSide});
    mPasses.CopyBackBufferToQuarter();
    const int kernel = mPasses.BuildKernel(0, 8);
    EXPECT_EQ(mPasses.FindKernel(0, 8), kernel);
    EXPECT_EQ(mPasses.FindKernel(0, 6), PostProcessManager::kNoKernel);
    mPasses.Blur(kernel, 0.4f);
    const std::uint32_t kept = TakePixel(mPasses.GetBlurA().Get(), 1) & 0xFF;
    const std::uint32_t spread = TakePixel(mPasses.GetBlurA().Get(), 8) & 0xFF;
    const std::uint32_t far = TakePixel(mPasses.GetBlurA().Get(), 14) & 0xFF;
    EXPECT_GT(kept, spread);
    EXPECT_GT(spread, 10u);
    EXPECT_EQ(far, 0u);
}

TEST_F(PostProcessManagerTest, DrawsLensMeshesOverTheScreen)
{
    using Desc = LensMesh::Desc;
    Desc desc = LensMesh::GetDesc();
    desc.SetPrimaryTexture(MakeCurves(std::array{0xFFFF0000u, 0xFF0000FFu}, 2), 1, Desc::kMirror,
                           Desc::kPoint);
    const LensMesh mesh(desc, std::array{LensMesh::Area{.extent = {2, 1}}}, {0, 0}, {1, 0.5f});
    Fill(0xFF000000);
    mesh.Draw(0.5f);
    EXPECT_TRUE(gfx::IsNear(TakePixel(nullptr, 4) | 0xFF000000, 0xFF800000));
    EXPECT_TRUE(gfx::IsNear(TakePixel(nullptr, 32) | 0xFF000000, 0xFF000080));
    EXPECT_TRUE(gfx::IsNear(TakePixel(nullptr, 60) | 0xFF000000, 0xFF800000));
}

TEST_F(PostProcessManagerTest, TintsTheScreen)
{
    Fill(0xFF00FF00);
    mPasses.TintScreen({1, 0.5f, 0, 1});
    EXPECT_TRUE(gfx::IsNear(TakePixel(), 0xFF964B00));
}

} // namespace

#include "common/code/render/TextureProbe.h"

#include "platform/graphics/RecordingDevice.h"
#include "platform/movie/MovieProbe.h"
#include "platform/os/Clock.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class BFDirect3DRendererTest : public TextureProbe {
protected:
    gfx::RecordingDevice& Record()
    {
        auto opened = std::make_unique<gfx::RecordingDevice>();
        gfx::RecordingDevice& device = *opened;
        EXPECT_TRUE(mRenderer.Initialize(std::move(opened), {.width = 640, .height = 480}));
        device.calls.clear();
        return device;
    }
};

TEST_F(BFDirect3DRendererTest, KeepsTheOldModeIfTheNewOneIsRefused)
{
    Open();
    mRenderer.ChangeDisplayMode(100000, 48, 32, 32, false, 0);
    EXPECT_TRUE(mRenderer.NeedsReset());
    EXPECT_FALSE(mRenderer.Resize3DEnvironment());
    EXPECT_FALSE(mRenderer.NeedsReset());
    EXPECT_EQ(mRenderer.GetBackBufferWidth(), 64);
    mRenderer.SetClearColor(0xFF102030);
    ASSERT_TRUE(mRenderer.BeginFrame());
    EXPECT_EQ(gfx::TakePicture(mRenderer.GetDevice(), *mRenderer.GetDevice().GetBackBuffer()).At(63, 63),
              0xFF102030);
    mRenderer.EndFrame();

    mRenderer.ChangeDisplayMode(32, 24, 32, 32, true, 11); // no card has 11 samples
    EXPECT_TRUE(mRenderer.Resize3DEnvironment());
    EXPECT_EQ(mRenderer.GetBackBufferHeight(), 24);
    EXPECT_EQ(mRenderer.GetMultisampleType(), 0);
    EXPECT_TRUE(mRenderer.IsVSyncEnabled());
}

TEST_F(BFDirect3DRendererTest, BrightnessHalvesOrDoublesTheGamma)
{
    gfx::RecordingDevice& device = Record();
    for (const float brightness : {0.0f, 0.5f, 1.0f}) {
        mRenderer.SetBrightness(brightness);
        mRenderer.EndFrame();
    }
    EXPECT_THAT(device.calls, ElementsAre("Present 0.5", "Present 1", "Present 2"));
}

TEST_F(BFDirect3DRendererTest, ClipPlaneIsConvertedToClipSpace)
{
    gfx::RecordingDevice& device = Record();
    BFCamera camera;
    camera.SetLookAt({1, 2, 3}, {9, 4, 3}, {0, 0, 1});
    camera.mNear = 1;
    camera.mFar = 100;
    camera.UpdateMatrices();
    camera.Apply();
    const BFPlane wall({1, 0, 0}, -5);
    mRenderer.SetClipPlane(wall);
    BFVector4 plane;
    std::istringstream call(device.calls.back());
    std::string name;
    call >> name >> plane.x >> plane.y >> plane.z >> plane.w;
    EXPECT_EQ(name, "SetClipPlane");
    for (const BFVector3& point : {BFVector3(5, 7, 1), {6, 2, 2}, {4, 1, 5}}) {
        const BFVector4 p = camera.GetViewProjection().Transform({point.x, point.y, point.z, 1});
        EXPECT_NEAR(p.x * plane.x + p.y * plane.y + p.z * plane.z + p.w * plane.w, wall.GetDistance(point),
                    0.001f);
    }
    mRenderer.SetClipPlane({});
    EXPECT_EQ(device.calls.back(), "Set ClipPlane 0");
}

TEST_F(BFDirect3DRendererTest, NewBuffersEvictTexturesWhenMemoryIsFull)
{
    gfx::RecordingDevice& device = Record();
    WritePicture("wall.bfb", 8, 8, 0);
    const BFRef<BFSurface> wall = Get("wall.bfb");
    EXPECT_TRUE(mRenderer.PrepareTexture(wall.Get(), true));
    device.results = {gfx::Result::OutOfVideoMemory};
    EXPECT_TRUE(mRenderer.CreateVertexBuffer(100, false));
    EXPECT_EQ(wall->GetTexture(), nullptr);
}

TEST_F(BFDirect3DRendererTest, DynamicBuffersWrapAround)
{
    gfx::RecordingDevice& device = Record();
    BFDirect3DDrawManager& draw = mRenderer.GetDrawManager();
    const std::vector<BFDynamicVertex> vertices(40000);
    const std::vector<std::uint16_t> indices(6);
    const std::vector<BFDirect3DDrawManager::Line> lines(3);
    EXPECT_TRUE(draw.DrawTriangles(vertices, indices));
    EXPECT_TRUE(draw.DrawTriangles(vertices, indices)); // wraps around
    EXPECT_TRUE(draw.DrawLines(lines));
    EXPECT_FALSE(draw.DrawTriangles(std::vector<BFDynamicVertex>(70000), indices));
    std::erase_if(device.calls, [](const std::string& call) { return !call.starts_with("Draw"); });
    EXPECT_THAT(device.calls, ElementsAre("DrawIndexed Triangles 0 0 2", "DrawIndexed Triangles 0 6 2",
                                          "Draw Lines 40000 3"));
}

TEST_F(BFDirect3DRendererTest, PlaysAMovieInItsRectangle)
{
    static std::uint32_t now = 0;
    SetTickSource([] { return now; });
    Open();
    SampleMovie{.colors = {0xFFFF0000, 0xFF0000FF, 0xFF00FF00}, .tracks = {100}}.Write("intro.bik");
    BFMoviePlayer& movie = mRenderer.GetMoviePlayer();
    EXPECT_FALSE(movie.Open("missing.bik", 0));
    ASSERT_TRUE(movie.Open("intro.bik", 0));
    movie.SetRect(16, 16, 32, 32);

    gfx::Texture& screen = *mRenderer.GetDevice().GetBackBuffer();
    const auto look = [&] { return gfx::TakePicture(mRenderer.GetDevice(), screen); };
    const auto isNear = [](std::uint32_t a, std::uint32_t b) { // compression changes colours slightly
        return ((a ^ b) & 0xE0E0E0) == 0;
    };
    mRenderer.BeginFrame();
    EXPECT_TRUE(movie.Draw(screen, 1));
    EXPECT_TRUE(isNear(look().At(20, 20), 0xFFFF0000));
    EXPECT_EQ(look().At(10, 20), 0xFF000000);

    now = 150;
    movie.Pause();
    now = 10000;
    EXPECT_TRUE(movie.Draw(screen, 1));
    EXPECT_TRUE(isNear(look().At(20, 20), 0xFF0000FF));
    movie.Resume();
    now += 200;
    EXPECT_FALSE(movie.Draw(screen, 1));
    EXPECT_FALSE(movie.IsPlaying());
    SetTickSource(nullptr);
}

} // namespace

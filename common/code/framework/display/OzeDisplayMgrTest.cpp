#include "common/code/framework/display/OzeDisplayMgr.h"

#include "code/main/TestGame.h"
#include "common/code/core/BFConsole.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "platform/os/System.h"
#include "platform/os/TestFolder.h"
#include "platform/window/Window.h"

#include <cstdio>
#include <gmock/gmock.h>
#include <jpeglib.h>

namespace {

struct Color {
    int red, green, blue;
};

Color ReadJpeg(const char* path, unsigned& width)
{
    jpeg_error_mgr errors;
    jpeg_decompress_struct jpeg;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&jpeg);
    std::FILE* const file = std::fopen(path, "rb");
    jpeg_stdio_src(&jpeg, file);
    jpeg_read_header(&jpeg, TRUE);
    jpeg_start_decompress(&jpeg);
    width = jpeg.output_width;
    std::vector<std::uint8_t> row(width * 3);
    JSAMPROW rows[] = {row.data()};
    jpeg_read_scanlines(&jpeg, rows, 1);
    jpeg_destroy_decompress(&jpeg);
    std::fclose(file);
    return {row[0], row[1], row[2]};
}

class OzeDisplayMgrTest : public testing::Test {
protected:
    SampleFolder mFolder;
    TestGame mGame;
    OzeDisplayMgr& mDisplay = *OzeDisplayMgr::Get();
    BFDirect3DRenderer& mRenderer = *mDisplay.GetRenderer();
};

TEST_F(OzeDisplayMgrTest, ScreenshotsAreNumbered)
{
    mDisplay.SetDisplayMode(62, 40);
    mRenderer.SetClearColor(0xFFFF8000);
    mRenderer.BeginFrame();
    PostToLocalSlot(kMsgTakeScreenshot);
    mDisplay.EndFrame();
    mDisplay.EndFrame(); // must not take another one
    EXPECT_TRUE(mDisplay.TakeScreenshot());
    EXPECT_TRUE(std::filesystem::exists("ScreenShot1.jpg"));
    EXPECT_FALSE(std::filesystem::exists("ScreenShot2.jpg"));
    unsigned width = 0;
    const Color color = ReadJpeg("ScreenShot0.jpg", width);
    EXPECT_EQ(width, 64);
    EXPECT_NEAR(color.red, 255, 3);
    EXPECT_NEAR(color.green, 128, 3);
    EXPECT_NEAR(color.blue, 0, 3);

    BFConsole::Get().Execute(false, "screenshot");
    EXPECT_TRUE(mDisplay.TakeScreenshot());
    const std::string bitmap = TestFolder::Read("ScreenShot0.bmp");
    ASSERT_EQ(bitmap.size(), 54 + 64 * 40 * 3);
    for (const int column : {0, 63}) { // also in the padding
        EXPECT_EQ(bitmap.substr(std::size_t(54 + (64 * 39 + column) * 3), 3), std::string("\0\x80\xFF", 3));
    }
    BFConsole::Get().Execute(false, "screenshot");
}

TEST_F(OzeDisplayMgrTest, SplitViewsShareTheScreen)
{
    mDisplay.SetDisplayMode(640, 480);
    const struct {
        int view, count;
        BFRect place;
    } kCases[] = {{0, 1, {0, 640, 0, 480}},
                  {1, 2, {0, 640, 240, 480}},
                  {2, 3, {0, 320, 240, 480}},
                  {1, 4, {320, 640, 0, 240}},
                  {4, 4, {320, 640, 0, 240}}}; // there is no such view
    for (const auto& c : kCases) {
        mDisplay.SetSplitViewport(c.view, c.count);
        const BFRect& place = mDisplay.GetCamera().mViewport;
        EXPECT_EQ(std::tuple(place.minX, place.maxX, place.minY, place.maxY),
                  std::tuple(c.place.minX, c.place.maxX, c.place.minY, c.place.maxY));
    }
}

TEST_F(OzeDisplayMgrTest, UnchangedDisplayModeIsNotSetAgain)
{
    mDisplay.SetDisplayMode(320, 200);
    EXPECT_EQ(mRenderer.GetBackBufferWidth(), 320);
    EXPECT_EQ(mDisplay.GetHeight(), 200);
    EXPECT_FLOAT_EQ(mDisplay.GetCamera().GetView().aspect, 1.6f);
    const gfx::Texture* const screen = mRenderer.GetDevice().GetBackBuffer();
    mDisplay.SetDisplayMode(320, 200);
    EXPECT_EQ(mRenderer.GetDevice().GetBackBuffer(), screen);
    const BFRef<BFSurface> drawn =
        mRenderer.GetSurfaceManager().GetRenderTarget(8, 8, false, false, BFPerformanceType::Effect);
    EXPECT_TRUE(mRenderer.PrepareTexture(drawn.Get(), true));
    const gfx::Texture* const picture = drawn->GetTexture();
    mDisplay.SetDisplayMode(400, 300);
    EXPECT_EQ(drawn->GetTexture(), picture); // render targets can't be reloaded
    mDisplay.SetDisplayMode(320, 200);
    mDisplay.SetDisplayMode(100000, 200); // too large for any device
    EXPECT_EQ(mDisplay.GetWidth(), 320);
}

TEST_F(OzeDisplayMgrTest, MenuSizeFitsTheWindow)
{
    using Size = std::pair<int, int>;
    const struct {
        Size screen, windowed, fullScreen;
    } kCases[] = {{{800, 600}, {1024, 768}, {1024, 768}},
                  {{1280, 720}, {1365, 768}, {1365, 768}},
                  {{1920, 1080}, {1920, 1080}, {1920, 1080}},
                  {{3840, 2160}, {3840, 2160}, {1920, 1080}}};
    for (const auto& c : kCases) {
        EXPECT_EQ(OzeDisplayMgr::GetMenuSize(c.screen.first, c.screen.second, false), c.windowed);
        EXPECT_EQ(OzeDisplayMgr::GetMenuSize(c.screen.first, c.screen.second, true), c.fullScreen);
    }
    mDisplay.SetDisplayMode(800, 600);
    mDisplay.SetMenuMode();
    EXPECT_EQ(mDisplay.GetWidth(), 1024);
}

TEST(OzeDisplayMgrWindow, HasTheChosenSizeIfItFits)
{
    const SampleFolder folder;
    BFBaseOptions saved(false);
    saved.mGraphics.mFullScreen = false;
    saved.Save("data/options.xml");
    const TestGame game;
    BFGraphicsOptions& options = OzeStateMgr::Get()->GetOptions()->mGraphics;
    const int most = win::GetMonitors()[0].width;
    for (const int width : {most - 24, most}) {
        options.mDisplayWidth = width;
        OzeDisplayMgr::Get()->SetMissionMode();
        EXPECT_EQ(OzeDisplayMgr::Get()->GetWidth(), most - 24);
    }
}

TEST_F(OzeDisplayMgrTest, KeepsTheSceneUntilTheMissionEnds)
{
    mDisplay.GetSceneRoot().AddChild(CreateSceneNode());
    mDisplay.GetSceneLights().push_back(BFRef<BFLightNode>::Take(new BFLightNode));
    mDisplay.Notify(1);
    EXPECT_EQ(mDisplay.GetSceneRoot().GetChildren().size(), 1u);
    mDisplay.Notify(0);
    EXPECT_TRUE(mDisplay.GetSceneRoot().GetChildren().empty());
    EXPECT_TRUE(mDisplay.GetSceneLights().empty());
}

TEST_F(OzeDisplayMgrTest, CachedModelsAreReadOnce)
{
    const std::filesystem::path data = GetProgramFolder() + "data";
    TestFolder::Write("data/icon.pob", TestFolder::Read(data / "model/waypoint_icon.pob"));
    BFFileSystem::Get().BuildRoots("data/");
    const BFRef<BFGroupNode> tree = mDisplay.LoadModel("icon.pob", true, true, true);
    ASSERT_TRUE(tree);
    EXPECT_TRUE(tree->FindFirstModel(true)->IsShared());
    const BFRef<BFModelNode> model = mDisplay.GetModel("icon.pob", true, false);
    ASSERT_TRUE(model);
    EXPECT_EQ(model->GetSubMesh(0)->GetDrawGroup(), 3u);

    std::filesystem::remove("data/icon.pob");
    const BFRef<BFGroupNode> otherTree = mDisplay.LoadModel("icon.pob", true, true, true);
    ASSERT_TRUE(otherTree);
    EXPECT_NE(otherTree, tree);
    EXPECT_EQ(otherTree->FindFirstModel(true), tree->FindFirstModel(true));
    const BFRef<BFModelNode> otherModel = mDisplay.GetModel("icon.pob", true, false);
    ASSERT_TRUE(otherModel);
    EXPECT_NE(otherModel, model);
    EXPECT_FALSE(mDisplay.LoadModel("icon.pob", true, false, false));
    EXPECT_FALSE(mDisplay.GetModel("other.pob", true, false));
}

} // namespace

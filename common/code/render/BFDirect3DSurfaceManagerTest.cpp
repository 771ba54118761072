#include "common/code/core/BFModsMgr.h"
#include "common/code/render/TextureProbe.h"
#include "platform/os/System.h"

namespace {

constexpr std::uint32_t kRed = 0xFFFF0000, kGreen = 0xFF00FF00, kBlue = 0xFF0000FF;

class BFSurfaceManagerTest : public TextureProbe {
protected:
    BFSurfaceManagerTest()
    {
        Open();
        WritePicture("wall.bfb", 16, 16, kRed);
        WritePicture("default.bfb", 8, 8, kBlue);
        mTextures.SetDefaultFile("data/default.bfb");
        mTextures.SetDefaultTexture(Get("default.bfb"));
    }
};

TEST_F(BFSurfaceManagerTest, AllNamesOfAFileShareOneTexture)
{
    const BFRef<BFSurface> wall = Get("wall.bfb");
    EXPECT_EQ(wall, Get("textures\\WALL.TGA"));
    EXPECT_EQ(Bind(*wall), kRed);

    const std::uint32_t id = wall->GetId();
    mTextures.ResetTextureIds();
    EXPECT_EQ(wall->GetId(), 0);
    EXPECT_EQ(Get("wall.bfb")->GetId(), 1);
    EXPECT_NE(id, 1);
}

TEST_F(BFSurfaceManagerTest, UnusedTexturesAreForgotten)
{
    EXPECT_TRUE(Get("wall.bfb"));
    EXPECT_EQ(mTextures.FindTexture("wall.bfb"), nullptr);
    WritePicture("wall.bfb", 16, 16, kGreen);
    EXPECT_EQ(Bind(*Get("wall.bfb")), kGreen);
}

TEST_F(BFSurfaceManagerTest, MissingOrBrokenFilesShowTheDefaultImage)
{
    TestFolder::Write("data/broken.bfb", "\1");
    BFFileSystem::Get().BuildRoots("data/");
    TestLog::Take();
    EXPECT_EQ(Get("Missing.bfb"), mTextures.GetDefaultTexture());
    EXPECT_EQ(TestLog::Take(), "Warning: texture not found : Missing.bfb\n");

    const BFRef<BFSurface> broken = Get("broken.bfb");
    ASSERT_TRUE(broken);
    EXPECT_EQ(Bind(*broken), kBlue);
    WritePicture("broken.bfb", 4, 4, kGreen); // repaired
    mTextures.ReloadTextures(kType);
    EXPECT_EQ(Bind(*broken), kGreen);
    EXPECT_EQ(broken->GetWidth(), 4);
}

TEST_F(BFSurfaceManagerTest, BrokenFilesOfAModShowTheGamesOwnImage)
{
    TestFolder::Write("mods/a/textures/wall.bfb", "\1");
    TestFolder::Write("ModsSet.txt", "\"mods/a/\"");
    BFFileSystem::Get().BuildRoots("data/");
    BFModsMgr::Get().ScanMods();
    EXPECT_EQ(Bind(*Get("wall.bfb")), kRed);
    EXPECT_THAT(TestLog::Take(), testing::HasSubstr("mods/a/textures/wall.bfb"));
}

TEST_F(BFSurfaceManagerTest, ReleasedTexturesStayUsable)
{
    const BFRef<BFSurface> wall = Get("wall.bfb");
    EXPECT_EQ(Bind(*wall), kRed);
    mTextures.ReleaseAllTextures();
    EXPECT_EQ(wall->GetTexture(), nullptr);
    EXPECT_EQ(Bind(*wall), kRed);
    EXPECT_NE(wall, Get("wall.bfb"));
}

TEST_F(BFSurfaceManagerTest, SharesRenderTargetsBySize)
{
    const auto get = [this](std::uint32_t width, bool shareable) {
        return mTextures.GetRenderTarget(width, 32, shareable, true, kType);
    };
    const BFRef<BFSurface> target = get(32, true);
    EXPECT_EQ(target, get(32, true));
    EXPECT_NE(target, get(32, false));
    EXPECT_NE(target, get(16, true));
    EXPECT_EQ(target->GetName().View(), "RenderTarget" + std::to_string(target->GetId()));

    // Screen-relative targets follow the display's size.
    ASSERT_TRUE(mRenderer.SetRenderTargetTexture(*target));
    mRenderer.ChangeDisplayMode(128, 96, 32, 32, false, 0);
    ASSERT_TRUE(mRenderer.Resize3DEnvironment());
    EXPECT_EQ(target->GetWidth(), 64);
    EXPECT_EQ(target->GetHeight(), 48);
    ASSERT_TRUE(mRenderer.SetRenderTargetTexture(*target));
    EXPECT_EQ(target->GetTexture()->desc.width, 64);
}

TEST_F(BFSurfaceManagerTest, LoadsCubeTextures)
{
    BFSurfaceManager::Faces faces;
    for (std::size_t i = 0; i < faces.size(); ++i) {
        faces[i] = "sky_" + std::to_string(i) + ".bfb";
        WritePicture(faces[i].GetText(), 8, 8, kRed + std::uint32_t(i));
    }
    const BFRef<BFSurface> cube = mTextures.GetCubeTexture(faces, kType);
    ASSERT_TRUE(cube);
    EXPECT_EQ(cube, mTextures.GetCubeTexture(faces, kType));
    EXPECT_TRUE(mRenderer.PrepareTexture(cube.Get(), true));
    EXPECT_EQ(cube->GetTexture()->desc.shape, gfx::Shape::Cube);
    faces[5] = "missing.bfb";
    faces[0] = "other.bfb";
    EXPECT_FALSE(mTextures.GetCubeTexture(faces, kType));
}

TEST_F(BFSurfaceManagerTest, LowDetailShrinksTextures)
{
    WritePicture("crate.bfb", 128, 128, kRed);
    const BFRef<BFSurface> crate = Get("crate.bfb");
    EXPECT_EQ(crate->GetWidth(), 128);
    mTextures.SetDetail(kType, {1, 1, 2});
    mTextures.ReloadTextures(kType);
    EXPECT_EQ(crate->GetWidth(), 32);
    EXPECT_EQ(Bind(*crate), kRed);
}

TEST_F(BFSurfaceManagerTest, LoadsEveryImageOfTheSampleData)
{
    std::filesystem::current_path(GetProgramFolder());
    BFFileSystem::Get().BuildRoots("data/");
    TestLog::Take();
    BFFINDFILE pictures = BFFileSystem::Get().CreateFileList("bfb", "");
    EXPECT_TRUE(pictures.HasNext());
    while (pictures.HasNext()) {
        const BFString path = pictures.Next();
        SCOPED_TRACE(path.GetText());
        const BFRef<BFSurface> picture = Get(path.GetText());
        const std::uint32_t width = picture->GetWidth();
        EXPECT_TRUE(mRenderer.PrepareTexture(picture.Get(), true));
        EXPECT_EQ(picture->GetWidth(), width); // already suits every device
    }
    EXPECT_EQ(TestLog::Take(), "");
}

} // namespace

#include "common/code/render/BFDirect3DSurface.h"
#include "common/code/render/TextureProbe.h"
#include "platform/graphics/RecordingDevice.h"

#include <gmock/gmock.h>

namespace {

constexpr std::size_t kBackBufferBytes = 2 * 64 * 64 * 4;
constexpr std::size_t kTextureBytes = (64 * 64 + 32 * 32 + 16 * 16 + 8 * 8) * 4;

class BFTextureMemoryManagerTest : public TextureProbe {
protected:
    std::vector<BFRef<BFSurface>> MakeTextures(std::size_t count)
    {
        std::vector<BFRef<BFSurface>> textures;
        for (std::size_t i = 0; i < count; ++i) {
            const std::string name = "picture" + std::to_string(i) + ".bfb";
            WritePicture(name, 64, 64, GetColor(i));
            textures.push_back(Get(name.c_str()));
        }
        return textures;
    }
    static std::uint32_t GetColor(std::size_t i) { return 0xFF000000 + std::uint32_t(i) * 0x10305; }
};

struct Memory {
    std::size_t room, budget; // room: textures that fit; budget: bytes
};
class BFTextureMemoryTest : public BFTextureMemoryManagerTest, public testing::WithParamInterface<Memory> {};

TEST_P(BFTextureMemoryTest, ShowsAllTexturesWithLittleMemory)
{
    constexpr std::size_t kCount = 7;
    const auto [room, budget] = GetParam();
    mRenderer.SetTextureBudget(budget);
    Open(kBackBufferBytes + room * kTextureBytes + 100);
    const std::vector<BFRef<BFSurface>> textures = MakeTextures(kCount);
    for (std::size_t frame = 0; frame < 200; ++frame) {
        mRenderer.BeginFrame();
        for (const std::size_t i : {frame / 9 % kCount, frame / 13 % kCount}) {
            ASSERT_EQ(Bind(*textures[i]), GetColor(i)) << "frame " << frame;
        }
    }
    std::size_t resident = 0;
    for (const BFRef<BFSurface>& texture : textures) {
        resident += texture->GetTexture() != nullptr;
    }
    EXPECT_EQ(mMemory.GetUsedMemory(kType), resident * kTextureBytes);
    EXPECT_LE(resident, room);
    EXPECT_GE(resident, 2);
}
INSTANTIATE_TEST_SUITE_P(Rooms, BFTextureMemoryTest,
                         testing::Values(Memory{2, 0}, Memory{3, 1}, Memory{9, 0}));

TEST_F(BFTextureMemoryManagerTest, TooLargeTexturesAreNotLoaded)
{
    Open(kBackBufferBytes + kTextureBytes / 2);
    const std::vector<BFRef<BFSurface>> textures = MakeTextures(1);
    EXPECT_FALSE(mRenderer.PrepareTexture(textures[0].Get(), true));
    EXPECT_EQ(textures[0]->GetTexture(), nullptr);
}

TEST_F(BFTextureMemoryManagerTest, EvictsRenderTargetsOnlyWhenForced)
{
    Open();
    const BFRef<BFSurface> picture = MakeTextures(1)[0];
    const BFRef<BFSurface> target = mTextures.GetRenderTarget(16, 16, false, false, kType);
    for (const bool force : {false, true}) {
        EXPECT_EQ(Bind(*picture), GetColor(0));
        Bind(*target);
        mMemory.EvictTextures(force);
        EXPECT_EQ(picture->GetTexture(), nullptr);
        EXPECT_EQ(target->GetTexture() == nullptr, force);
    }
    EXPECT_EQ(mMemory.GetUsedMemory(kType), 0);
}

TEST_F(BFTextureMemoryManagerTest, SoftwareRenderingKeepsNoSystemCopiesOfFiles)
{
    Open(64 << 20, false);
    const BFRef<BFSurface> picture = MakeTextures(1)[0];
    const BFRef<BFSurface> made = mTextures.CreateScratchSurface(1, 1, kType);
    static_cast<BFDirect3DSurface&>(*made).SetPixels(0, 0, std::array<std::uint8_t, 4>{1, 2, 3, 4});
    EXPECT_EQ(Bind(*picture), GetColor(0));
    EXPECT_EQ(Bind(*made), 0x04030201);
    WritePicture("picture0.bfb", 64, 64, GetColor(1));
    mMemory.EvictTextures(false);
    EXPECT_EQ(Bind(*picture), GetColor(1)); // reloaded from the file
    EXPECT_EQ(Bind(*made), 0x04030201);
}

TEST_F(BFTextureMemoryManagerTest, WaitsForALostDevice)
{
    auto opened = std::make_unique<gfx::RecordingDevice>();
    gfx::RecordingDevice& device = *opened;
    ASSERT_TRUE(mRenderer.Initialize(std::move(opened), {.width = 640, .height = 480}));
    const BFRef<BFSurface> picture = MakeTextures(1)[0];

    device.status = gfx::Status::Lost;
    EXPECT_FALSE(mRenderer.BeginFrame());
    EXPECT_FALSE(mRenderer.PrepareTexture(picture.Get(), true));
    EXPECT_FALSE(mRenderer.CanResetDevice());

    device.status = gfx::Status::NeedsReset;
    EXPECT_TRUE(mRenderer.CanResetDevice() && mRenderer.NeedsReset());
    device.results = {gfx::Result::Failed};
    TestLog::Take();
    EXPECT_TRUE(mRenderer.Resize3DEnvironment());
    EXPECT_THAT(TestLog::Take(), testing::HasSubstr("Failed to Reset Device\n"));

    device.status = gfx::Status::Ready;
    EXPECT_TRUE(mRenderer.BeginFrame());
    EXPECT_TRUE(mRenderer.PrepareTexture(picture.Get(), true));
}

} // namespace

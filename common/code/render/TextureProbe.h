#pragma once

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"
#include "platform/graphics/DrawingProbe.h"
#include "platform/os/TestFolder.h"

// Test fixture with an offscreen renderer and a data folder for single-coloured images.
class TextureProbe : public testing::Test {
protected:
    static constexpr auto kType = BFPerformanceType::Interface; // never compressed

    void Open(std::size_t videoMemory = 64 << 20, bool hasCard = true)
    {
        gfx::Caps caps;
        caps.videoMemory = videoMemory;
        caps.hasCard = hasCard;
        const gfx::Mode mode = {.width = 64, .height = 64};
        ASSERT_TRUE(mRenderer.Initialize(gfx::Device::Open("offscreen", nullptr, mode, &caps), mode));
    }
    static void WritePicture(const std::string& name, int width, int height, std::uint32_t argb)
    {
        std::ostringstream file;
        WriteBytes(file, std::array{1, width, height, 8, 8, 8, 8});
        for (int i = 0; i < width * height; ++i) {
            WriteBytes(file, __builtin_bswap32(argb));
        }
        TestFolder::Write("data/" + name, file.str());
        BFFileSystem::Get().BuildRoots("data/");
    }
    BFRef<BFSurface> Get(const char* name) { return mTextures.GetTexture(name, kType); }
    std::uint32_t Bind(BFSurface& texture) // returns the first pixel; 0 on failure
    {
        if (!mRenderer.PrepareTexture(&texture, true)) {
            return 0;
        }
        texture.MarkUsed(mRenderer.GetFrameNumber());
        return gfx::TakePicture(mRenderer.GetDevice(), *texture.GetTexture()).At(0, 0);
    }

    TestLog mLog;
    TestFolder mFolder;
    BFDirect3DRenderer mRenderer;
    BFSurfaceManager& mTextures = mRenderer.GetSurfaceManager();
    BFTextureMemoryManager& mMemory = mRenderer.GetTextureMemory();
};

#include "common/code/effects/WorldTriangles.h"

#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFDirect3DSurface.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "platform/graphics/DrawingProbe.h"

namespace {

TEST(WorldTriangles, TintTheBackgroundOnceAndVanishInFog)
{
    constexpr std::uint32_t kGround = 0xFF608040, kFog = 0xFF3264C8;
    const struct {
        const char* name;
        WorldTriangles::Blend blend;
        std::uint32_t texture;
        bool isGrey, isFoggy;
        std::uint32_t expected;
    } kCases[] = {
        {"a shadow", WorldTriangles::kDarkens, 0xFF808080, false, false, 0xFF304020},
        {"its bright edge in the monochrome view", WorldTriangles::kDarkens, 0xFFFFFFFF, true, false,
         kGround},
        {"a shadow in fog", WorldTriangles::kDarkens, 0xFF808080, true, true, kGround},
        {"a beam in fog", WorldTriangles::kAdds, 0xFFFFFFFF, false, true, kGround},
        {"a dark spot in fog", WorldTriangles::kMixes, 0xFF000000, false, true, kFog},
    };
    const gfx::Mode mode = {.width = 32, .height = 32};
    BFDirect3DRenderer renderer;
    ASSERT_TRUE(renderer.Initialize(gfx::Device::Open("offscreen", nullptr, mode), mode));
    const BFRef<BFSurface> texture =
        renderer.GetSurfaceManager().CreateScratchSurface(1, 1, BFPerformanceType::Effect);
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        static_cast<BFDirect3DSurface&>(*texture).SetPixels(
            0, 0, {reinterpret_cast<const std::uint8_t*>(&c.texture), sizeof c.texture});
        renderer.Clear(gfx::ClearTarget | gfx::ClearDepth, kGround);
        renderer.SetAlternateVision(c.isGrey);
        BFDirect3DRenderer::Fog fog = {.start = 0.1f, .end = 0.5f};
        fog.mode = c.isFoggy ? BFDirect3DRenderer::Fog::kRange : BFDirect3DRenderer::Fog::kOff;
        fog.color.SetFromARGB(kFog);
        renderer.SetFog(fog);

        constexpr std::uint32_t kPlain = 0xFFFFFFFF;
        WorldTriangles triangles;
        triangles.AddQuad({{{{-1, 1, 0.5f}, kPlain, 0, 0},
                            {{1, 1, 0.5f}, kPlain, 1, 0},
                            {{1, -1, 0.5f}, kPlain, 1, 1},
                            {{-1, -1, 0.5f}, kPlain, 0, 1}}});
        triangles.Draw(*texture, c.blend);
        gfx::Device& device = renderer.GetDevice();
        EXPECT_TRUE(gfx::IsNear(gfx::TakePicture(device, *device.GetBackBuffer()).At(16, 16) | 0xFF000000,
                                c.expected));
        EXPECT_EQ(renderer.GetAlternateVision(), c.isGrey);
        EXPECT_EQ(renderer.GetFog().color.ToARGB(), kFog);
    }
}

} // namespace

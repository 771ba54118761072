/*
 * Measures two costs of the render device: its set-up at a cold start and setting complete
 * materials for many draws. Both benchmarks open an offscreen device through Screen and build a
 * BFPCDevice on its renderer. The second then creates shaders, textures and a vertex buffer once,
 * and repeats only state changes and draws.
 */
#include "common/code/core/BFFileSystem.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <benchmark/benchmark.h>
#include <cstdlib>
#include <cstring>

namespace {

// Declare it before the BFPCDevice that uses its renderer: locals are destroyed in reverse order,
// so the renderer then outlives the device.
struct Screen {
    Screen() { renderer.Initialize(gfx::Device::Open("offscreen", nullptr, kMode), kMode); }

    static constexpr gfx::Mode kMode = {.width = 1024, .height = 768};
    BFDirect3DRenderer renderer;
};

// The device's set-up at the first start on a machine, when neither the game nor the driver has a cache.
void DeviceSetUp(benchmark::State& state)
{
    // This must come before Screen opens the graphics device, since the driver decides about its
    // cache then. It stays set for the rest of the process.
    setenv("MESA_SHADER_CACHE_DISABLE", "true", 1);
    // The path is relative to the project's folder, which main makes the current one.
    BFFileSystem::Get().BuildRoots("assets/sample/");
    Screen screen;
    BFPCDevice device(screen.renderer.GetDevice(), screen.renderer);
    for (auto _ : state) {
        device.RestoreDeviceObjects();
    }
}
// One iteration only, as a second could profit from what the first left in memory.
BENCHMARK(DeviceSetUp)->Iterations(1)->Unit(benchmark::kMillisecond)->UseRealTime();

// A frame of objects that each set all states of their material. Every tenth has a different one.
void MaterialDraws(benchmark::State& state)
{
    constexpr int kDraws = 5000, kFormat = 0;
    Screen screen;
    BFDirect3DRenderer& renderer = screen.renderer;
    BFPCDevice device(renderer.GetDevice(), renderer);
    BFPCShaderFactory& factory = device.GetShaderFactory();
    const BFPCShader vertices = factory.CreateVertexShaderFromCode("Diffuse.hlsl", "vsDiffuse");
    const BFPCPixelShader pixels = factory.CreatePixelShaderFromCode("Texture.hlsl", "psTextureModulate");
    BFRef<BFSurface> textures[2];
    for (BFRef<BFSurface>& texture : textures) {
        texture = renderer.GetSurfaceManager().CreateScratchSurface(64, 64, BFPerformanceType::Level);
    }
    // Room for three vertices, hence the stride of bytes / 3 below.
    const std::size_t bytes = std::size_t(GetVertexSize(kFormat, 0)) * 3;
    const auto buffer = renderer.CreateVertexBuffer(bytes, false);
    std::memset(buffer->Lock(0, bytes, gfx::LockMode::Whole), 0, bytes); // too small to be visible
    buffer->Unlock();
    renderer.SetStreamSource(0, buffer.get(), 0, bytes / 3);
    for (auto _ : state) {
        for (int i = 0; i < kDraws; ++i) {
            // Draws 0, 10, 20 and so on use the second texture and blend. The material thus
            // changes at draw 0 and back at draw 1, 1000 times in a frame; the other 4000 draws
            // set what is set already.
            const bool other = i % 10 == 0;
            // The matrix differs in each draw, so this part is new work even where the material
            // repeats.
            device.GetTransforms().SetWorldMatrix(BFMatrix::FromTranslation({float(i), 0, 0}));
            device.SetCullMode(gfx::CullCounterClockwise);
            device.SetBlend(other, gfx::SrcAlpha, gfx::InvSrcAlpha);
            device.SetAlphaTest(false);
            device.SetDepth(true, gfx::LessEqual, !other, 0);
            device.SetTexture(0, textures[other].Get());
            device.SetFilters(0, {gfx::Linear, gfx::Linear, gfx::Linear});
            device.SetAddress(0, {gfx::Wrap, gfx::Wrap});
            device.SetVertexFormat(vertices, kFormat);
            device.SetPixelShader(pixels);
            renderer.GetDevice().Draw(gfx::Primitive::Triangles, 0, 1);
        }
    }
}
BENCHMARK(MaterialDraws)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace

/*
 * Measures the path of a texture from a file to the device, for two sizes, with and without
 * compression. A picture is generated and written to a temporary folder before timing, and each
 * iteration fetches it through the surface manager and has the renderer prepare it.
 */
#include "common/code/core/BFBinaryStream.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "platform/os/TestFolder.h"

#include <benchmark/benchmark.h>

namespace {

// Loads a square texture with the given side from its file to the device.
void LoadTexture(benchmark::State& state)
{
    const int side = int(state.range(0));
    const TestFolder folder;
    std::ostringstream file;
    WriteBytes(file, std::array{1, side, side, 8, 8, 8, 8});
    for (int i = 0; i < side * side; ++i) {
        // The product wraps at 32 bits. As the factor is odd, no two texels get the same value, so
        // the picture has no flat areas.
        WriteBytes(file, std::uint32_t(i) * 0x9E3779B1);
    }
    TestFolder::Write("picture.bfb", file.str());
    BFDirect3DRenderer renderer;
    renderer.Initialize(nullptr, 0, 64, 64);
    renderer.SetTextureCompression(state.range(1) != 0);
    for (auto _ : state) {
        const BFRef<BFSurface> texture =
            renderer.GetSurfaceManager().GetTexture("picture.bfb", BFPerformanceType::Level, false);
        renderer.PrepareTexture(texture.Get(), true);
    }
}
BENCHMARK(LoadTexture)
    ->ArgNames({"side", "compressed"})
    ->ArgsProduct({{256, 1024}, {0, 1}})
    ->Unit(benchmark::kMillisecond);

} // namespace

#include "common/code/scene/loaders/MAPLoader.h"

#include <benchmark/benchmark.h>
#include <filesystem>
#include <sstream>

namespace {

// The sample map without its textures. A mission has to start at once.
void LoadSampleMap(benchmark::State& state)
{
    const auto path = std::filesystem::canonical("/proc/self/exe").parent_path() / "data/map/yard.map";
    for (auto _ : state) {
        std::istringstream stream;
        std::uint32_t word = 0;
        if (!MAPLoader().LoadWithSim(path.string(), stream, word, {})) {
            state.SkipWithError("the map can't be loaded");
        }
        BFMapScene::Destroy();
    }
}
BENCHMARK(LoadSampleMap)->Unit(benchmark::kMillisecond);

} // namespace

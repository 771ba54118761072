#include "common/code/scene/loaders/MAPLoader.h"
#include "platform/os/System.h"

#include <benchmark/benchmark.h>
#include <sstream>

namespace {

// The sample map without its textures. Missions should start without a noticeable delay.
void LoadSampleMap(benchmark::State& state)
{
    const std::string path = GetProgramFolder() + "data/map/yard.map";
    for (auto _ : state) {
        std::istringstream stream;
        std::uint32_t word = 0;
        if (!MAPLoader().LoadWithSim(path, stream, word, {})) {
            state.SkipWithError("the map can't be loaded");
        }
        BFMapScene::Destroy();
    }
}
BENCHMARK(LoadSampleMap)->Unit(benchmark::kMillisecond);

} // namespace

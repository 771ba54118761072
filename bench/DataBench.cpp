#include "code/main/TestGameData.h"

#include <benchmark/benchmark.h>

namespace {

// All game data that is read at start-up.
void LoadGameData(benchmark::State& state)
{
    TestGameData game;
    for (auto _ : state) {
        game.Start();
        if (game.status != 0) {
            state.SkipWithError("the data does not load");
        }
    }
}
BENCHMARK(LoadGameData)->Unit(benchmark::kMillisecond);

} // namespace

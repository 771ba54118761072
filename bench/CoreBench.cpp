#include "common/code/core/BFString.h"

#include <benchmark/benchmark.h>

namespace {

void StringCopy(benchmark::State& state)
{
    const BFString text = "models/guns/rifle.qob";
    for (auto _ : state) {
        BFString copy = text;
        benchmark::DoNotOptimize(copy);
    }
}
BENCHMARK(StringCopy);

void StringFromText(benchmark::State& state)
{
    for (auto _ : state) {
        BFString text = "rifle.qob";
        benchmark::DoNotOptimize(text);
    }
}
BENCHMARK(StringFromText);

} // namespace

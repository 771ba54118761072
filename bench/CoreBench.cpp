/*
 * Measures what it costs to copy and create strings and reference-counted values. Each loop body
 * makes one object and destroys it at its closing brace, so the time covers both. The benchmarks
 * are registered twice: plain, and under a "/threads" name with a set-up that starts a thread
 * first.
 */
#include "common/code/core/BFString.h"
#include "common/code/core/BFTypedValues.h"

#include <benchmark/benchmark.h>
#include <thread>

namespace {

void StringCopy(benchmark::State& state)
{
    const BFString text = "models/guns/rifle.qob";
    for (auto _ : state) {
        BFString copy = text;
        benchmark::DoNotOptimize(copy);
    }
}

void StringFromText(benchmark::State& state)
{
    for (auto _ : state) {
        BFString text = "rifle.qob";
        benchmark::DoNotOptimize(text);
    }
}

void ValueTakeAndReturn(benchmark::State& state)
{
    for (auto _ : state) {
        BFRef<BFInt> value = BFInt::Create(5);
        benchmark::DoNotOptimize(value);
    }
}

void TextValueTakeAndReturn(benchmark::State& state)
{
    const BFString text = "rifle.qob";
    for (auto _ : state) {
        BFRef<BFStr> value = BFStr::Create(text);
        benchmark::DoNotOptimize(value);
    }
}

// Reference counts and locks cost more once a second thread has started, as in the game.
void StartThread(const benchmark::State&)
{
    // The thread is joined before the measured loop begins, so it takes no processor time from it.
    std::thread([] {}).join();
}

BENCHMARK(StringCopy);
BENCHMARK(StringFromText);
BENCHMARK(ValueTakeAndReturn);
BENCHMARK(TextValueTakeAndReturn);
// Benchmarks run in the order of registration, so the plain ones must stay above: a thread started
// earlier would change their conditions too.
BENCHMARK(StringCopy)->Name("StringCopy/threads")->Setup(StartThread);
BENCHMARK(StringFromText)->Name("StringFromText/threads")->Setup(StartThread);
BENCHMARK(ValueTakeAndReturn)->Name("ValueTakeAndReturn/threads")->Setup(StartThread);
BENCHMARK(TextValueTakeAndReturn)->Name("TextValueTakeAndReturn/threads")->Setup(StartThread);

} // namespace

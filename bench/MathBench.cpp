/*
 * Times small math functions in loops that hold little else. Results are fed into the next call or
 * given to DoNotOptimize, so the compiler can't drop the work. Where a result is fed back, the
 * formula keeps it in a range that stays ordinary however long the loop runs.
 */
#include "common/code/core/BFIntersect.h"
#include "common/code/core/BFMatrix.h"
#include "common/code/core/BFMatrix43.h"
#include "common/code/core/BFPerlinNoise.h"
#include "common/code/core/BFRandom.h"

#include <benchmark/benchmark.h>

namespace {

// Each call uses the previous result, so the benchmarks measure latency.

void Sqrt(benchmark::State& state)
{
    float x = 3;
    for (auto _ : state) {
        // Adding 2 draws x towards 4, where the root of 4 plus 2 is 4 again.
        x = FastSqrt(x) + 2;
    }
    benchmark::DoNotOptimize(x);
}
BENCHMARK(Sqrt);

void Normalize(benchmark::State& state)
{
    BFVector3 v = {1, 2, 3};
    for (auto _ : state) {
        // Without the addition, the vector would have length 1 from the second pass on.
        v = v.GetNormalized() + BFVector3{1, 2, 3};
    }
    benchmark::DoNotOptimize(v);
}
BENCHMARK(Normalize);

void SinAndCos(benchmark::State& state)
{
    float angle = 1;
    for (auto _ : state) {
        const auto [sin, cos] = SinCos(angle);
        // The sum stays between about -0.41 and 2.41, so the angle can't grow.
        angle = 1 + sin + cos;
    }
    benchmark::DoNotOptimize(angle);
}
BENCHMARK(SinAndCos);

void MultiplyMatrix(benchmark::State& state)
{
    // A quarter turn: four of them give the identity, so the elements stay 0, 1 or -1 and no
    // rounding builds up.
    const BFMatrix turn = {{0, 1, 0, 0}, {-1, 0, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
    BFMatrix m = turn;
    for (auto _ : state) {
        m = m * turn;
        benchmark::DoNotOptimize(m);
    }
}
BENCHMARK(MultiplyMatrix);

void PlaceBone(benchmark::State& state)
{
    const BFMatrix43 parent = {BFQuaternion().SetFromAxisAngle({0, 0, 1}, 1).ToMatrix3(), {1, 0, 0}};
    const BFQuaternion from = BFQuaternion().SetFromAxisAngle({1, 0, 0}, 1);
    const BFQuaternion to = BFQuaternion().SetFromAxisAngle({0, 1, 0}, 1);
    float t = 0;
    for (auto _ : state) {
        // Sweeps the whole way between the rotations in steps of 0.01 and starts again. The last
        // step can pass 1 by less than 0.01.
        t = t < 1 ? t + 0.01f : 0;
        BFMatrix43 bone = BFMatrix43{BFQuaternion::Slerp(from, to, t).ToMatrix3(), {0, 0, 1}} * parent;
        benchmark::DoNotOptimize(bone);
    }
}
BENCHMARK(PlaceBone);

void RayThroughSphere(benchmark::State& state)
{
    BFRay ray = {{-4, 0, 0}, {1, 0, 0}};
    for (auto _ : state) {
        // The compiler must assume that this changes the ray, so it can't move the constant test
        // out of the loop. The ray hits the sphere at x = -2.
        benchmark::DoNotOptimize(ray);
        benchmark::DoNotOptimize(RaySphereIntersect(ray, {{0, 0, 0}, 2}));
    }
}
BENCHMARK(RayThroughSphere);

void Noise(benchmark::State& state)
{
    const BFPerlinNoise& noise = BFPerlinNoise::Get();
    float x = 0.1f;
    for (auto _ : state) {
        // The step isn't a whole number, so calls fall on different places within the noise's
        // cells: 0.47, 0.84, 1.21.
        x += 0.37f;
        benchmark::DoNotOptimize(noise.PerlinNoise2D(x, 0.3f));
    }
}
BENCHMARK(Noise);

void RandomInt(benchmark::State& state)
{
    BFRandom random;
    for (auto _ : state) {
        benchmark::DoNotOptimize(random.GetIntInRange(0, 99));
    }
}
BENCHMARK(RandomInt);

} // namespace

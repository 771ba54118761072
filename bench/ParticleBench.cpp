/*
 * Measures one emitter's update with a full set of features: spin, growth, colour and alpha
 * curves, two forces and a bouncing floor. The geometry goes into a mesh, the mesh into the
 * emitter, and the update runs on a clock derived from a frame counter. Two simulated seconds run
 * before timing starts.
 */
#include "common/code/scene/particles/BFParticleEmitter.h"
#include "common/code/scene/particles/BFParticleMesh.h"
#include "common/code/scene/particles/ParticleColliders.h"
#include "common/code/scene/particles/ParticleForces.h"
#include "common/code/scene/view/TestRenderer.h"

#include <benchmark/benchmark.h>

namespace {

// Ten thousand spinning and fading particles that fall and bounce. Each frame, some are born and some die.
void UpdateParticles(benchmark::State& state)
{
    constexpr std::uint32_t kCount = 10000, kFramesPerSecond = 60;
    TestRenderer renderer;
    auto geometry = BFRef<BFParticleGeometry>::Take(new BFParticleGeometry(std::uint32_t(state.range(0))));
    // The same count sizes the geometry here and the emitter's particles below.
    geometry->SetVertexCount(kCount);
    auto mesh = BFRef<BFParticleMesh>::Take(new BFParticleMesh);
    mesh->AddSubMesh(geometry);

    BFParticleEmitter emitter;
    emitter.SetRange(0, 1);
    emitter.mTiming.loop = LoopMode::Loop;
    emitter.mTimeSpanEnd = emitter.mEmissionEnd = emitter.mLifetime = 1;
    emitter.mShape = BFParticleEmitter::kAllRound;
    emitter.mSpeed = 5;
    emitter.mSpinPeriod = emitter.mSize = 1;
    emitter.mGrowTime = emitter.mShrinkTime = 0.25f;
    emitter.mColourCurve = emitter.mAlphaCurve = BFParticleEmitter::kStayBetween;
    emitter.mKeys = {{{0.25f, 0.25f}, {0.75f, 0.75f}, {}}};
    emitter.AllocateParticles(kCount);
    emitter.AttachParticleMesh(mesh);
    auto weight = std::make_shared<ParticleDirectionalForce>();
    weight->mStrength = 9.81f;
    weight->mDirection = {0, 0, -1};
    emitter.AddForce(weight);
    emitter.AddForce(std::make_shared<ParticleDragForce>());
    auto floor = std::make_shared<ParticlePlaneColliderForce>();
    floor->mPlane = {{0, 0, 1}, 1};
    floor->mRestitution = 0.9f;
    emitter.AddCollider(floor);

    std::uint32_t frame = 0;
    // Passes the time since the start, not a step. Frame 90 gives 1.5 seconds, and dividing the
    // counter avoids adding up rounding errors.
    const auto update = [&] { emitter.Update(float(++frame) / kFramesPerSecond); };
    // These 120 frames cover two lifetimes of one second, so that the timed frames see a
    // population with both births and deaths.
    while (frame < 2 * kFramesPerSecond) {
        update();
    }
    double alive = 0;
    for (auto _ : state) {
        update();
        alive += emitter.GetAliveCount();
    }
    // The benchmark library divides the sum by the number of iterations, which gives the mean
    // count of living particles per frame.
    state.counters["alive"] = benchmark::Counter(alive, benchmark::Counter::kAvgIterations);
}
// Runs with 0, 1, 2 and 3, the value handed to the geometry's constructor.
BENCHMARK(UpdateParticles)->ArgName("sprites")->DenseRange(0, 3)->Unit(benchmark::kMillisecond);

} // namespace

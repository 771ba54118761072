/*
 * Measures the processor time for drawing a frame of a yard that is empty, has just seen a fight
 * or is full of smoke. DrawYard loads the map once, then each iteration runs a preparation outside
 * the measurement and draws thirty frames while the test clock moves on. The preparations use the
 * loaded scene and the effects manager, so they can't run before that set-up.
 */
#include "code/data/ItemData.h"
#include "code/effects/TestDrawnYard.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <benchmark/benchmark.h>
#include <ctime>

namespace {

constexpr std::uint32_t kFrame = 33; // ms

// Without a graphics card all processors draw, so their total time is measured.
double GetProcessorSeconds()
{
    return double(std::clock()) / CLOCKS_PER_SEC;
}

void Fight() // two explosions and twenty bullet holes
{
    // These share a number with the room's id, which has the low byte: room 2 gives 2 | 0x2800 |
    // 0x10000 = 0x12802. An id above 255 would run into the bits of kBrick.
    constexpr std::uint32_t kBrick = 40, kLeavesHole = 0x10000;
    const std::uint32_t yard = BFSimScene::Get()->FindRoomByName("yard")->GetID();
    for (const float y : {5.0f, 9.0f}) {
        PostToLocalSlot(kMsgExplosionEffect, BFVector3{8, y, 0.3f}, BFVector3(),
                        std::uint8_t(ExplosionVisual::Grenade), std::uint8_t(yard), false, false, 0.0f);
    }
    // Two rows of ten: hole 13 is at y = 6.4 and z = 1.3. The integer division i / 10 selects the
    // row.
    for (int i = 0; i < 20; ++i) {
        PostToLocalSlot(kMsgImpactDecal,
                        BFVector3{14, 5.5f + 0.3f * float(i % 10), 0.7f + 0.6f * float(i / 10)},
                        BFVector3{-1, 0, 0}, yard | kBrick << 8 | kLeavesHole);
    }
}

void StandInSmoke()
{
    constexpr int kKey = 1;
    constexpr std::uint32_t kSpreads = 5000; // ms
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    // Iterations reuse the key, so the cloud of the previous one is stopped before a new one is
    // added.
    effects.GetEffects().StopPersistentEffect(kKey);
    effects.AddSmokeCloud(kKey, {3.5f, 8, 0}, nullptr);
    // Lets the cloud spread without drawing it, in 152 steps of 33 ms.
    for (std::uint32_t time = 0; time < kSpreads; time += kFrame) {
        TestClock::Wait(kFrame);
        effects.GetEffects().Update(1000 * BFClockMgr::Get()->GetTime(), nullptr);
    }
}

// Measures the average time per frame in the second after the preparation.
void DrawYard(benchmark::State& state, void (*prepare)())
{
    constexpr int kPictures = 30;
    const EffectFolder folder;
    const TestGame game;
    PostToLocalSlot(kMsgLoadMap, "yard.map", false);
    TestDrawnYard yard(1024, 768);
    PostToLocalSlot(kMsgMissionBuilt);
    yard.Draw(); // creates everything needed for drawing
    for (auto _ : state) {
        prepare();
        const double start = GetProcessorSeconds();
        for (int i = 0; i < kPictures; ++i) {
            TestClock::Wait(kFrame);
            yard.Draw();
        }
        state.SetIterationTime((GetProcessorSeconds() - start) / kPictures);
    }
}
// The number of iterations is fixed because the library would otherwise repeat until enough
// measured time has added up, and the unmeasured preparation would run each time too.
BENCHMARK_CAPTURE(DrawYard, Empty, [] {})->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawYard, Fight, Fight)->Iterations(3)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawYard, Smoke, StandInSmoke)
    ->Iterations(3)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

} // namespace

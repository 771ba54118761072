/*
 * Measures a simulated frame and a complete save with the same crowd of walking people. Crowd
 * creates them by posting messages to the object manager, as its constructor runs, and keeps the
 * test world alive for the length of a benchmark. The timed loops then work on global managers,
 * not on the crowd object.
 */
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/TestThings.h"

#include <benchmark/benchmark.h>

namespace {

// Sixteen players and forty others walk about in the yard of the sample mission, without being drawn.
class Crowd {
public:
    static constexpr int kPeople = 56, kRows = 8;

    Crowd()
    {
        constexpr float kGap = 1.3f;
        for (int i = 0; i < kPeople; ++i) {
            // Eight to a row: i = 13 gives x = 1.5 + 1.3 * 5 = 8 and y = 3 + 1.3 * 1 = 4.3.
            const BFVector3 place = {1.5f + kGap * float(i % kRows), 3 + kGap * float(i / kRows), 0.1f};
            const auto actor = BFRef<ActorData>::Take(new ActorData);
            actor->mSide = i % 2 == 0 ? ActorSide::Corvale : ActorSide::Terrorist;
            const std::int32_t id = BFGameObjectMgr::Instance()->AllocateObjectIndex();
            const auto setup = BFGameMessage::Create(kMsgHumanSetup, "Somebody", BFRef<BFStreamable>(actor),
                                                     place, float(i), std::uint32_t(i % 2));
            // Creation has to come before the move message, which is addressed to the new object's
            // id.
            PostToLocalSlot(kMsgCreateGameObject, SimHuman::kClassID, id, std::int8_t(GetLocalMachine()),
                            BFGameObject::kNoSlot, BFRef<BFStreamable>(setup));
            PostToLocalSlot(kMsgMoveForward, id, true);
        }
    }

private:
    // Members are built before the constructor's body runs, so the test world is ready when the
    // messages are posted.
    TestThings mThings;
};

void LiveOneFrame(benchmark::State& state)
{
    const Crowd crowd;
    for (auto _ : state) {
        TestThings::Live(0.016f);
    }
}
BENCHMARK(LiveOneFrame)->Unit(benchmark::kMillisecond);

// The game freezes while it saves: up to 50 ms go unnoticed.
void SaveWorld(benchmark::State& state)
{
    const Crowd crowd;
    for (auto _ : state) {
        // A new stream for each save, so that every iteration starts with an empty buffer and pays
        // for its growth.
        std::ostringstream out;
        OzeSimulationMgr::Get()->WriteBin(out);
        benchmark::DoNotOptimize(out.view().size());
    }
}
BENCHMARK(SaveWorld)->Unit(benchmark::kMillisecond);

} // namespace

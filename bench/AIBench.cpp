#include "bench/Crowd.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/main/TestMission.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/senses/PerceptionManager.h"
#include "code/simulation/senses/SoundPropagationManager.h"
#include "common/code/simcore/BFSimScene.h"

#include <benchmark/benchmark.h>
#include <chrono>

namespace {

// Perception and decisions of forty agents in a frame. The argument is 1 if there are enemies to fight.
void ThinkAFrame(benchmark::State& state)
{
    using Clock = std::chrono::steady_clock;
    TestMission mission("crowd.mis", DescribeCrowd(state.range(0) != 0));
    PostToLocalSlot(kMsgSetNobodyIsHurt, true);
    mission.Live(kUntilCrowdWalks);
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    for (auto _ : state) {
        mission.Live(0); // a full frame; only the AI updates repeated below are timed
        const Clock::time_point start = Clock::now();
        simulation.GetSoundPropagation().Update();
        simulation.GetPerception().Update();
        OzeAIMgr::Get()->Update();
        state.SetIterationTime(std::chrono::duration<double>(Clock::now() - start).count());
    }
}
BENCHMARK(ThinkAFrame)->Arg(0)->Arg(1)->UseManualTime()->Unit(benchmark::kMicrosecond);

void FindWay(benchmark::State& state) // from the yard through hall and passage into the store
{
    const TestMission mission("m01.mis");
    const BFSimScene& scene = *BFSimScene::Get();
    const auto getPlace = [&scene](const BFVector3& point) {
        return NMPathFinder::Place{point, scene.FindRoomBelow(point, true, 0.1f)->GetID()};
    };
    NMPathFinder finder(scene.GetNavMesh());
    BehaviorList way;
    for (auto _ : state) {
        benchmark::DoNotOptimize(finder.FindPath(getPlace({2.5f, 9.5f, 0}), getPlace({20, 3, 0}), &way));
    }
}
BENCHMARK(FindWay)->Unit(benchmark::kMicrosecond);

void ChangeBehaviors(benchmark::State& state) // adds a behaviour in front of another and removes it
{
    const TestMission mission("m01.mis");
    BehaviorList list;
    list.PushBack(MakeBehavior<WaitBehavior>());
    for (auto _ : state) {
        list.PushFront(MakeBehavior<WaitBehavior>());
        list.RemoveFront();
    }
}
BENCHMARK(ChangeBehaviors);

} // namespace

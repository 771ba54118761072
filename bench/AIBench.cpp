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

// Ten teams of four who patrol in the yard. Sixteen others, who stand there like players, may be with them.
std::string DescribeCrowd(bool hasOthers)
{
    constexpr int kRows = 8, kMembers = 4;
    std::ostringstream text;
    text << R"(<MissionFile><VersionNumber>2.5</VersionNumber><Shell><Environment>yard.env</Environment>)"
         << R"(<CorvaleTeam><Actor Slot="0" ModelFile="r_tavrek_01.cms" GameFile="mp_default.cgs" )"
         << R"(WeaponFile="r_tavrek_default.wsf"/></CorvaleTeam></Shell><Engine><Units>)";
    int id = 100, place = 0;
    const auto addCompany = [&](int teams, const char* data, const char* plan) {
        text << R"(<Company VeskId=")" << ++id << R"(" Allied="0"><PlatoonList><Platoon VeskId=")" << ++id
             << R"(">)";
        for (int member = 0; member < teams * kMembers; ++member, ++place) {
            if (member % kMembers == 0) {
                text << (member > 0 ? "</Team>" : "") << R"(<Team VeskId=")" << ++id << R"(")" << plan << ">";
            }
            text << R"(<Actor VeskId=")" << ++id << R"("><ActorSpawnData><ActorSpawnData Difficulty="7" )"
                 << data << R"(/></ActorSpawnData><ActorPositions><Position Pos=")"
                 << 1.5f + 1.3f * float(place % kRows) << ";" << 3 + 1.2f * float(place / kRows)
                 << R"(;0;" Facing="0"/></ActorPositions></Actor>)";
        }
        text << "</Team></Platoon></PlatoonList></Company>";
    };
    addCompany(10, R"(ModelFile="e_guard_01.cms" GameFile="guard.cgs" WeaponFile="guard.wsf")",
               R"( Plan="3")");
    if (hasOthers) {
        addCompany(4, R"(ModelFile="r_tavrek_01.cms" GameFile="mp_default.cgs" WeaponFile="guard.wsf")",
                   R"( Plan="4")");
    }
    text
        << R"(</Units><ZoneList><Zone VeskId="1" Type="0" Pos0="12;10;0;" Pos1="13;11;0;" Insertion="1" MPSide="1"/>)"
        << R"(<Zone VeskId="2" Type="0" Pos0="1;2.5;0;" Pos1="12;11;0;"/></ZoneList><PlanList>)"
        << R"(<Plan VeskId="3" Assigned="1"><DefendZone ZoneId="2"/><Patrol/></Plan>)"
        << R"(<Plan VeskId="4" Assigned="1"><ToggleAI Enabled="0"/></Plan></PlanList></Engine></MissionFile>)";
    return text.str();
}

// What forty agents sense and think in a frame. The argument: whether there is somebody to fight.
void ThinkAFrame(benchmark::State& state)
{
    using Clock = std::chrono::steady_clock;
    TestMission mission("crowd.mis", DescribeCrowd(state.range(0) != 0));
    PostToLocalSlot(kMsgSetRuleSwitch0, true); // nobody is hurt
    mission.Live(5);
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    for (auto _ : state) {
        mission.Live(0); // a frame of everything else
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

void ChangeBehaviors(benchmark::State& state) // made, in front of others, and gone again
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

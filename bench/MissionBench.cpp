#include "bench/Crowd.h"
#include "code/main/TestMission.h"
#include "code/shell/MissionLaunch.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"

#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>

// The figures that a player feels. Each benchmark should run in a program of its own, as he starts it:
// --benchmark_filter=StartProgram, and so on.

namespace {

using Clock = std::chrono::steady_clock;

// All sample data, in a folder without options and saved games.
class PlayerFolder {
public:
    PlayerFolder()
    {
        std::filesystem::create_directory("data");
        for (const auto& made : std::filesystem::directory_iterator(GetProgramFolder() + "data")) {
            const std::filesystem::path name = made.path().filename();
            if (name != "save" && name != "options.xml") {
                std::filesystem::create_symlink(made, "data" / name);
            }
        }
    }

private:
    TestFolder mFolder;
};

// The game in its window of 1024 x 768, which draws as fast as it can.
class Player {
public:
    void StartProgram()
    {
        mGame.emplace();
        UpdateUntil([] { return ShellRoot::Get()->GetChild(ShellRoot::kMainMenu)->IsVisible(); });
    }
    void StartMission(const char* file) // as the menu's "Start"
    {
        OzeStateMgr::Get()->SetActiveMission(file);
        OzeSimulationMgr::Get()->FillLoadoutsFromWeaponSets(
            OzeDataMgr::Get()->GetActiveMission().mCorvaleTeam);
        LaunchMission();
        UpdateUntil([] { return BFGameStateMgr::Get()->IsGameType7(); });
        Update(); // draws it
    }
    void Update()
    {
        constexpr std::uint32_t kFrame = 16; // ms, where a benchmark has the time go by frames
        TestFrames::Pass(kFrame);
        mGame->game.Update();
    }
    template <class Test> void UpdateUntil(const Test& test)
    {
        while (!test()) {
            Update();
        }
    }

private:
    PlayerFolder mFolder;
    std::optional<TestGame> mGame;
};

void StartProgram(benchmark::State& state)
{
    Player player;
    for (auto _ : state) {
        player.StartProgram();
    }
}
BENCHMARK(StartProgram)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

void StartMission(benchmark::State& state)
{
    Player player;
    player.StartProgram();
    for (auto _ : state) {
        player.StartMission("m01.mis");
    }
}
BENCHMARK(StartMission)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

// Ten people fight in the yard, and the player looks at them. Each seed is a fight of its own.
void DrawFight(benchmark::State& state)
{
    const auto seed = std::uint32_t(state.range(0));
    setenv("SDL_AUDIODRIVER", "none", 1); // sounds would end by the real clock
    const TestFrames frames;
    Player player;
    player.StartProgram();
    TestFrames::Pass(seed); // what people carry is drawn by the time
    BFRandom::GetShared().Seed(seed);
    player.StartMission("drill.mis");
    PostToLocalSlot(kMsgSetNobodyIsHurt, true); // so that it goes on
    BFRandom::GetShared().Seed(seed);           // the loading screen goes by the real clock
    OzeSimulationMgr::Get()->GetRandom().Seed(seed);
    for (int i = 0; i < 300; ++i) {
        player.Update();
    }
    std::vector<double> times;
    for (auto _ : state) {
        const Clock::time_point frame = Clock::now();
        player.Update();
        times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - frame).count());
    }
    std::ranges::sort(times);
    state.counters["median_ms"] = times[times.size() / 2];
    state.counters["95%_ms"] = times[times.size() * 95 / 100];
}
BENCHMARK(DrawFight) // with an ordinary fight and one in smoke
    ->ArgName("seed")
    ->Arg(1)
    ->Arg(15)
    ->Iterations(1000)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// Sixteen players' people and forty led by the AI, without a picture.
void ServeCrowd(benchmark::State& state)
{
    TestMission mission("crowd.mis", DescribeCrowd(true));
    PostToLocalSlot(kMsgSetNobodyIsHurt, true);
    mission.Live(kUntilCrowdWalks);
    for (auto _ : state) {
        mission.Live(0); // a frame
    }
}
BENCHMARK(ServeCrowd)->Unit(benchmark::kMillisecond);

} // namespace

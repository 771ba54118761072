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

// Times that players notice. Run each benchmark in its own process, as players start the game:
// --benchmark_filter=StartProgram, and so on.

namespace {

using Clock = std::chrono::steady_clock;

// All sample data, but no options or saved games.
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

// The game in a window of 1024 x 768, without a frame rate limit.
class Player {
public:
    void StartProgram()
    {
        mGame.emplace();
        UpdateUntil([] { return ShellRoot::Get()->GetChild(ShellRoot::kMainMenu)->IsVisible(); });
    }
    void StartMission(const char* file) // like "Start" in the menu
    {
        OzeStateMgr::Get()->SetActiveMission(file);
        OzeSimulationMgr::Get()->FillLoadoutsFromWeaponSets(
            OzeDataMgr::Get()->GetActiveMission().mCorvaleTeam);
        LaunchMission();
        UpdateUntil([] { return BFGameStateMgr::Get()->IsGameType7(); });
        Update(); // draws the first frame
    }
    void Update()
    {
        constexpr std::uint32_t kFrame = 16; // ms, for benchmarks with simulated time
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

// Ten people fight in the yard, and the player watches. Each seed gives a different fight.
void DrawFight(benchmark::State& state)
{
    const auto seed = std::uint32_t(state.range(0));
    setenv("SDL_AUDIODRIVER", "none", 1); // sounds would end in real time
    const TestFrames frames;
    Player player;
    player.StartProgram();
    TestFrames::Pass(seed); // the time selects what people carry
    BFRandom::GetShared().Seed(seed);
    player.StartMission("drill.mis");
    PostToLocalSlot(kMsgSetNobodyIsHurt, true); // keeps the fight going
    BFRandom::GetShared().Seed(seed);           // the loading screen runs in real time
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
BENCHMARK(DrawFight) // an ordinary fight and one in smoke
    ->ArgName("seed")
    ->Arg(1)
    ->Arg(15)
    ->Iterations(1000)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// Sixteen players and forty people led by the AI, without drawing.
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

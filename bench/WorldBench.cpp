#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFSimMAPLoader.h"
#include "common/code/simcore/BFSimScene.h"
#include "platform/os/System.h"

#include <benchmark/benchmark.h>
#include <filesystem>

namespace {

// The yard of the sample mission.
class Yard {
public:
    Yard()
    {
        const BFString path = GetProgramFolder() + "data/map/yard.map";
        if (mLoader.LoadMap(path)) {
            BFSimScene::Get()->Build(mLoader, path);
        }
    }
    ~Yard()
    {
        BFSimScene::DestroyInstance();
        BFMapScene::Destroy();
        BFQOBLoader::SetCollisionReader({});
    }
    Yard(const Yard&) = delete;
    Yard& operator=(const Yard&) = delete;
    BFSimScene& operator*() const { return *BFSimScene::Get(); }

private:
    BFSimMAPLoader mLoader;
};

// People make a few hundred of these queries in a frame.
void FindFloor(benchmark::State& state)
{
    const Yard yard;
    BFFloorQueryResult floor;
    for (auto _ : state) {
        benchmark::DoNotOptimize((*yard).FindFloor({2.5f, 9.5f, 2}, floor));
    }
}
BENCHMARK(FindFloor);

void LookAcross(benchmark::State& state)
{
    const Yard yard;
    BFRayCastResult hit;
    for (auto _ : state) {
        benchmark::DoNotOptimize((*yard).CastRay({{2.5f, 5.2f, 1}, {1, 0, 0}}, hit, 100, nullptr, 6));
    }
}
BENCHMARK(LookAcross);

void BuildNavMesh(benchmark::State& state)
{
    // If a file beside the map has the mesh, the map is loaded without its floors.
    std::filesystem::remove(std::string(GetProgramFolder()) + "data/map/yard.sht");
    const Yard yard;
    NavMesh mesh;
    for (auto _ : state) {
        mesh.Build();
    }
}
BENCHMARK(BuildNavMesh)->Unit(benchmark::kMillisecond);

void WalkStraight(benchmark::State& state)
{
    const Yard yard;
    for (auto _ : state) {
        std::int32_t node = kNoNavNode;
        benchmark::DoNotOptimize(
            (*yard).GetNavMesh().IsSegmentBlocked({2.5f, 9.5f, 0}, {9, 9.5f, 0}, node, kAnyRoom));
    }
}
BENCHMARK(WalkStraight);

// A step with 200 boxes on the ground of the yard. The argument is 1 if they are kept awake.
void StepWorld(benchmark::State& state)
{
    constexpr int kRows = 14, kBoxes = 200;
    constexpr float kStep = 1 / 60.0f, kGap = 0.6f;
    const Yard yard;
    const auto shape = BFRef<PhysBox>::Take(new PhysBox({0.15f, 0.15f, 0.15f}));
    for (int i = 0; i < kBoxes; ++i) {
        PhysBodyInfo info;
        info.filterWord = MakeFilterWord(kLooseLayer, kProp);
        info.shape = shape.Get();
        info.motion = PhysMotion::BoxInertia;
        info.mass = 1;
        info.deactivator = state.range(0) != 0 ? 1 : 2;
        info.position = {1 + kGap * float(i / kRows), 2.8f + kGap * float(i % kRows), 0.2f};
        (*yard).AddEntity(BFRef<PhysBody>::Take(new PhysBody(info)).Get());
    }
    for (float time = 0; time < 5; time += kStep) { // lets the bodies come to rest
        (*yard).StepWorld(kStep);
    }
    for (auto _ : state) {
        (*yard).StepWorld(kStep);
    }
}
BENCHMARK(StepWorld)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace

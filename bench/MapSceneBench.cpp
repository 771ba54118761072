#include "common/code/scene/map/TestMap.h"
#include "common/code/scene/view/TestRenderer.h"

#include <benchmark/benchmark.h>

namespace {

// Finds what is in view in a frame: 200 rooms with 5,000 objects. The argument is the width of the doors; at
// 10 there are no walls, so many paths lead to each room.
void BuildSceneImages(benchmark::State& state)
{
    TestRenderer renderer;
    TestMap map(
        20, 10, 25,
        [] {
            auto node = BFRef<BFXformObject>::Take(new BFXformObject);
            node->SetLocalSphere({{}, 0.5f});
            return node;
        },
        float(state.range(0)));
    std::vector<BFSceneCamera> cameras;
    for (int i = 0; i < 100; ++i) {
        cameras.push_back(map.MakeRandomCamera());
    }
    std::size_t next = 0, rooms = 0;
    for (auto _ : state) {
        map.scene.BuildSceneImages(cameras[next++ % cameras.size()]);
        rooms += map.scene.GetImages()[0].entries.size();
    }
    state.counters["rooms"] = double(rooms) / double(state.iterations());
}
BENCHMARK(BuildSceneImages)->Arg(2)->Arg(5)->Arg(10);

} // namespace

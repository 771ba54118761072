/*
 * Measures the scene graph apart from real drawing: traversal of wide and deep trees, transform
 * updates, and the sorted draw queue. World builds a two-level tree whose leaves are Parts with an
 * almost empty Draw, so the time goes to the nodes around them. The benchmarks build their tree,
 * update its transforms once and then repeat one operation. Those that draw also create a test
 * renderer and a camera first.
 */
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/view/BFSortedDrawQueue.h"
#include "common/code/scene/view/TestRenderer.h"

#include <benchmark/benchmark.h>

namespace {

class Part : public BFXformObject { // a node that costs nothing to draw
public:
    // Handing the address to the benchmark library keeps the compiler from dropping the call as
    // having no effect.
    void Draw(BFCamera& camera, int) override { benchmark::DoNotOptimize(&camera); }
};

BFCamera MakeCamera()
{
    BFCamera camera;
    camera.mNear = 0.1f;
    camera.mFar = 1000;
    // Comes after the planes are set, as the matrices are computed from them.
    camera.UpdateMatrices();
    return camera;
}

// Groups of parts in all directions around the camera.
struct World {
    World(int groups, int parts)
    {
        for (int i = 0; i < groups; ++i) {
            auto group = BFRef<BFGroupNode>::Take(new BFGroupNode);
            // Spreads the groups evenly on a circle of radius 100: with 8 groups, i = 2 gives a
            // quarter turn and the position (0, 100, 0).
            const auto [sin, cos] = SinCos(2 * kBFPi * float(i) / float(groups));
            group->SetPosition({100 * cos, 100 * sin, 0});
            root.AddChild(group);
            for (int j = 0; j < parts; ++j) {
                auto part = BFRef<Part>::Take(new Part);
                part->SetPosition({float(j % 8), float(j / 8), 0});
                part->SetLocalSphere({{}, 1});
                group->AddChild(part);
                // Plain pointers for quick access to the leaves. The tree holds the parts, so
                // these are valid only as long as root keeps them.
                all.push_back(part.Get());
            }
        }
        // One call from the root after everything is attached, so that the loops start with
        // current transforms.
        root.UpdateTransform();
    }

    BFGroupNode root;
    std::vector<Part*> all;
};

void DrawScene(benchmark::State& state)
{
    TestRenderer renderer;
    World world(int(state.range(0)), int(state.range(1)));
    BFCamera camera = MakeCamera();
    for (auto _ : state) {
        world.root.Draw(camera, 0);
    }
    state.SetItemsProcessed(state.iterations() * std::int64_t(world.all.size()));
}
// Both runs have 8000 parts, in many small groups or a few large ones, so the difference shows
// what a group costs.
BENCHMARK(DrawScene)->Args({1000, 8})->Args({8, 1000});

void DrawDeepScene(benchmark::State& state)
{
    TestRenderer renderer;
    BFCamera camera = MakeCamera();
    BFGroupNode root;
    BFGroupNode* last = &root;
    for (int i = 0; i < 1000; ++i) {
        auto next = BFRef<BFGroupNode>::Take(new BFGroupNode);
        last->AddChild(next);
        last = next.Get();
        // Offsets add up along the chain: the thousandth group ends at x = 500, inside the far
        // plane distance of 1000.
        last->SetPosition({0.5f, 0, 0});
    }
    auto part = BFRef<Part>::Take(new Part);
    part->SetLocalSphere({{}, 1});
    last->AddChild(part);
    root.UpdateTransform();
    for (auto _ : state) {
        root.Draw(camera, 0);
    }
    // The items are the 1000 nested groups; the single part at the end is not counted.
    state.SetItemsProcessed(state.iterations() * 1000);
}
BENCHMARK(DrawDeepScene);

void MoveEveryNode(benchmark::State& state) // moves each node separately, then queries the bounds
{
    World world(8, 1000);
    for (auto _ : state) {
        for (Part* part : world.all) {
            part->SetPosition(part->GetLocal().position + BFVector3{0, 0, 0.001f});
            part->UpdateTransform();
        }
        // Asking for the root's bounds inside the loop puts whatever work they need into the
        // measured time.
        benchmark::DoNotOptimize(&world.root.GetWorldSphere());
    }
    state.SetItemsProcessed(state.iterations() * std::int64_t(world.all.size()));
}
BENCHMARK(MoveEveryNode);

void MoveTheWholeScene(benchmark::State& state)
{
    World world(8, 1000);
    for (auto _ : state) {
        // A single call at the root, to compare with the 8000 separate calls in MoveEveryNode.
        world.root.UpdateTransform();
    }
    state.SetItemsProcessed(state.iterations() * std::int64_t(world.all.size()));
}
BENCHMARK(MoveTheWholeScene);

void QueueAndSort(benchmark::State& state)
{
    TestRenderer renderer;
    World world(8, 125);
    BFCamera camera = MakeCamera();
    BFSortedDrawQueue queue;
    camera.SetDrawQueue(&queue);
    for (auto _ : state) {
        for (Part* part : world.all) {
            camera.DrawThroughListener(*part, *part, 0);
        }
        // Ends the batch inside the loop, so that its cost is counted along with that of the 8 *
        // 125 = 1000 submissions.
        camera.EndListener();
    }
    state.SetItemsProcessed(state.iterations() * std::int64_t(world.all.size()));
}
BENCHMARK(QueueAndSort);

} // namespace

/*
 * Measures the animation of 56 people in a frame. Each has a MotionManager of their own, while the
 * motion table and the skeleton file are shared. A frame updates the motions, evaluates the pose
 * and then applies the bone overrides, before the skin matrices are taken.
 */
#include "common/code/animation/BFCharacterDataMgr.h"
#include "common/code/animation/MotionManager.h"
#include "common/code/animation/TestPeopleData.h"

#include <benchmark/benchmark.h>

namespace {

// As many people as in the largest games walk, aim and fire, without drawing.
void MoveEverybody(benchmark::State& state)
{
    constexpr int kPeople = 56;
    constexpr std::size_t kLayers = 7, kArms = 4;
    constexpr float kScale = 1.11f, kFrame = 0.016f;
    // Declared before the people, so that the motion table they point to is destroyed after them.
    const TestPeopleData data;
    BFCharacterDataMgr::RegisterSkeletonFile("data/character/character.skl", kScale);
    std::vector<std::unique_ptr<MotionManager>> people;
    for (int i = 0; i < kPeople; ++i) {
        MotionManager& manager = *people.emplace_back(std::make_unique<MotionManager>(kLayers, kScale));
        manager.SetMotionTable(&data.mMotions);
        manager.LoadCharacter("soldier.chr", 0, 0, nullptr);
        const auto play = [&manager](std::uint16_t motion, std::size_t layer) {
            // Looping keeps the motions running however many iterations are measured.
            manager.PlayMotion(motion, {.layer = std::uint8_t(layer), .loops = true, .isImmediate = true});
        };
        play(32, 0);
        // Half of the people play each motion on the arm layer, over motion 32 on layer 0.
        play(i % 2 == 0 ? 129 : 102, kArms);
    }
    for (auto _ : state) {
        for (const auto& manager : people) {
            manager->Update(kFrame, true, nullptr);
            manager->EvaluatePose();
            manager->ApplyBoneOverrides();
            benchmark::DoNotOptimize(manager->GetSkeleton()->GetSkinMatrices().data());
        }
    }
}
BENCHMARK(MoveEverybody)->Unit(benchmark::kMillisecond);

} // namespace

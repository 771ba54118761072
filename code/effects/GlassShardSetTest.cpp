#include "code/effects/GlassShardSet.h"

#include "code/simulation/objects/TestThings.h"

namespace {

TEST(GlassShardSet, ShardsSoonLieStill)
{
    constexpr float kFrame = 1.0f / 30, kLies = 16, kFalls = 3.5f; // seconds
    const TestThings things;
    const BFVector3 middle = {10, 4.6f, 1.7f};
    const GlassShardSet::Pane pane = {
        1, {}, {{10, 4, 1}, {10, 5.2f, 1}, {10, 5.2f, 2.4f}, {10, 4, 2.4f}}, nullptr};
    GlassShardSet shards(pane, {.point = middle, .isBlast = true}, 2);
    shards.BlowOut(middle - BFVector3{1, 0, 0}, 100);
    for (float time = 0; time < kFalls + kLies; time += kFrame) {
        EXPECT_FALSE(shards.IsGone() && time < kLies);
        shards.Update(kFrame);
    }
    EXPECT_TRUE(shards.IsGone());
}

} // namespace

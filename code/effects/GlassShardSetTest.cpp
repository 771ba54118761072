#include "code/effects/GlassShardSet.h"

#include "code/simulation/objects/SimGlass.h"
#include "code/simulation/objects/TestThings.h"

namespace {

TEST(GlassShardSet, ShardsFadeAndLeaveSplintersInTheFrame)
{
    constexpr float kFrame = 1.0f / 30, kLies = 16, kFalls = 3.5f; // seconds
    const TestThings things;
    const BFVector3 middle = {10, 4.6f, 1.7f};
    auto* const window = TestThings::Find<SimGlass>("yard_pane<glass>");
    const GlassShardSet::Pane pane = {
        window->GetObjectID(), {}, {{10, 4, 1}, {10, 5.2f, 1}, {10, 5.2f, 2.4f}, {10, 4, 2.4f}}, nullptr};
    GlassShardSet shards(pane, {.point = middle, .isBlast = true}, 2);
    shards.BlowOut(middle - BFVector3{1, 0, 0}, 100);
    for (float time = 0; time < kFalls + kLies; time += kFrame) {
        EXPECT_FALSE(shards.IsGone() && time < kLies);
        shards.Update(kFrame);
    }
    EXPECT_TRUE(shards.IsGone());
    EXPECT_FALSE(shards.KeepSplinters()) << "an intact window has no splinters";
    window->OnTouched({});
    EXPECT_TRUE(shards.KeepSplinters());
    std::stringstream saved;
    shards.WriteBin(saved);
    GlassShardSet loaded;
    EXPECT_TRUE(loaded.ReadBin(saved) && loaded.IsGone() && loaded.KeepSplinters());
}

TEST(GlassShardSet, ShotShattersASmallPaneButOnlyPiercesALargeOne)
{
    const TestThings things;
    for (const float width : {1.2f, 3.0f}) {
        const BFVector3 corner = {10, 4, 1}, side = width * BFVector3{0.6f, 0.8f, 0}, up = {0, 0, 1.4f};
        const GlassShardSet::Pane pane = {
            1, {}, {corner, corner + side, corner + side + up, corner + up}, nullptr};
        const GlassShardSet::Hit shot = {.point = corner + 0.5f * (side + up), .direction = {0.8f, -0.6f, 0}};
        GlassShardSet shards(pane, shot, 2);
        shards.AddHole(shot);
        for (int i = 0; i < 30; ++i) {
            shards.Update(1.0f / 30);
        }
        EXPECT_EQ(shards.HasStandingShards(), width > 2);
    }
}

} // namespace

#include "common/code/animation/BFAnimatedXform.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/nodes/BFLightNode.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <sstream>

namespace {

constexpr float kEndless = std::numeric_limits<float>::max();

// The first track moves the door from x = 0 to 8 in 4 seconds, the second turns it in 2 seconds.
BFRef<BFAnimatedXform> MakeDoor(LoopMode loop)
{
    std::stringstream stream;
    auto door = BFRef<BFAnimatedXform>::Take(new BFAnimatedXform);
    door->mTiming.loop = loop;
    door->mIsPaused = false;
    door->WriteSettings(stream);
    WriteBytes(stream, std::uint32_t(2));
    const auto writeKeys = [&](std::initializer_list<AnimationKey> keys) {
        WriteBytes(stream, std::uint32_t(keys.size()));
        std::ranges::for_each(keys, [&](const AnimationKey& key) { key.WriteBin(stream); });
    };
    const BFQuaternion turn = BFQuaternion().SetFromAxisAngle({0, 0, 1}, 1);
    writeKeys({{}, {.time = 4, .value = {{8, 0, 0}, {}}}});
    writeKeys({});
    writeKeys({});
    writeKeys({{.type = AnimationKey::kTurn}, {.type = AnimationKey::kTurn, .time = 2, .value = {{}, turn}}});
    EXPECT_TRUE(door->ReadTrack(stream, 2));
    door->SetAnimSetting1(true);
    return door;
}

struct Gate { // a group with two doors
    explicit Gate(LoopMode loop)
    {
        root->AddChild(doors[0]);
        root->AddChild(inner);
        inner->AddChild(doors[1]);
        doors[1]->mTiming.loop = loop;
    }
    std::pair<float, float> GetX() const
    {
        return {doors[0]->GetLocal().position.x, doors[1]->GetLocal().position.x};
    }

    BFRef<BFGroupNode> root = CreateSceneNode(), inner = CreateSceneNode();
    BFRef<BFAnimatedXform> doors[2] = {MakeDoor(LoopMode::Once), MakeDoor(LoopMode::Once)};
};

TEST(OzeDisplayMgrNodes, ReportAnimationLengthsAndTracks)
{
    const struct {
        LoopMode loop;
        std::uint32_t track;
        float length, longest;
    } kCases[] = {{LoopMode::Once, 0, 4, 4},
                  {LoopMode::Once, 1, 2, 2},
                  {LoopMode::Loop, 0, kEndless, 4},
                  {LoopMode::Loop, 2, 0, 0}}; // there is no such track
    for (const auto& c : kCases) {
        const Gate gate(c.loop);
        float length = 0, longest = 0;
        OzeDisplayMgr::GetAnimationLength(*gate.root, length, longest, c.track);
        EXPECT_EQ(std::pair(length, longest), std::pair(c.length, c.longest));
    }
    const Gate gate(LoopMode::Once);
    EXPECT_EQ(OzeDisplayMgr::FindAnimationSet(*gate.root), gate.doors[0]);
    EXPECT_EQ(OzeDisplayMgr::GetAnimationTrackCount(*gate.root), 2u);
    EXPECT_EQ(OzeDisplayMgr::FindAnimationSet(*CreateSceneNode()), nullptr);

    BFQuaternion end;
    EXPECT_FALSE(OzeDisplayMgr::GetLastTrackKey(*gate.doors[0], 0, end)); // this track has no rotations
    EXPECT_FALSE(OzeDisplayMgr::GetLastTrackKey(*gate.root, 1, end));
    EXPECT_TRUE(OzeDisplayMgr::GetLastTrackKey(*gate.doors[0], 1, end));
    EXPECT_NEAR(end.Rotate({1, 0, 0}).x, std::cos(1.0f), 0.001f);
}

TEST(OzeDisplayMgrNodes, HiddenNodesPauseAndLoadedNodesContinue)
{
    const Gate gate(LoopMode::Once), loaded(LoopMode::Once);
    OzeDisplayMgr::AdvanceNodeAnimations(*gate.root, 1, false);
    EXPECT_EQ(gate.GetX(), std::pair(2.0f, 2.0f));
    gate.root->SetHidden(true);
    gate.inner->SetHidden(true);
    OzeDisplayMgr::AdvanceNodeAnimations(*gate.root, 2, false);
    EXPECT_EQ(gate.GetX(), std::pair(2.0f, 2.0f));
    OzeDisplayMgr::AdvanceNodeAnimations(*gate.root, 2, true);
    EXPECT_EQ(gate.GetX(), std::pair(4.0f, 2.0f));

    gate.doors[0]->mTiming.offset = 0.5f;
    std::stringstream stream;
    OzeDisplayMgr::SaveNodeStates(stream, *gate.root);
    EXPECT_EQ(stream.str().size(), 2u * (12 + 36 + 8 + 1 + 4));
    OzeDisplayMgr::SetAnimationTrack(*loaded.root, 1);
    OzeDisplayMgr::LoadNodeStates(stream, *loaded.root);
    EXPECT_EQ(loaded.GetX(), gate.GetX());
    OzeDisplayMgr::AdvanceNodeAnimations(*loaded.root, 3, false);
    EXPECT_EQ(loaded.GetX(), std::pair(7.0f, 6.0f));
}

TEST(OzeDisplayMgrNodes, CallbacksGetOnlyLightsDirectlyBelow)
{
    static std::string calls;
    OzeDisplayMgr& display = *OzeDisplayMgr::Create();
    display.SetNodeCallbacks([](BFXformObject&) { calls += 'a'; }, [](BFXformObject&) { calls += 'b'; });
    const Gate gate(LoopMode::Once);
    gate.inner->AddChild(BFRef<BFLightNode>::Take(new BFLightNode));
    display.CallNodeCallbacks(*gate.root); // the light is further down
    EXPECT_EQ(calls, "");
    display.CallNodeCallbacks(*gate.inner);
    EXPECT_EQ(calls, "ab");
    BFDisplayMgr::Destroy();
}

TEST(OzeDisplayMgrNodes, UnknownSurfaceMaterialsFallBackToTheFirst)
{
    for (const auto& [id, expected] : {std::pair(82, 82u), std::pair(83, 0u), std::pair(-1, 0u)}) {
        EXPECT_EQ(OzeDisplayMgr::GetSurfaceMaterial(std::uint32_t(id)).id, expected);
    }
}

} // namespace

#include "code/main/TestMission.h"
#include "code/shell/hud/HUDMarkers.h"
#include "code/simulation/human/TestSoldier.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

namespace {

TEST(SimPlayerView, MarksDoorsThatThePlayerOrSquadCanUse)
{
    const struct {
        const char* name;
        float before; // metres in front of the door
        bool hasSquad;
        bool isMarked;
    } kCases[] = {{"within his reach", 1.2f, false, true},
                  {"further away", 2.2f, false, false},
                  {"the squad can be sent", 2.2f, true, true}};
    TestMission mission("m01.mis");
    auto& human = const_cast<SimHuman&>(*TestSoldier::GetHuman());
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        human.RequestTeleport({14 - c.before, 9, 0}, true, 0);
        mission.Live(0.5f);
        human.mUse.mPrompt = c.hasSquad ? human.mUse.mPrompt : HumanUse::kNothing;
        TestListener handles({kMsgScreenMarker});
        OzeSimulationMgr::Get()->DrawWorld();
        EXPECT_EQ(handles.Take().size(), c.isMarked ? 1u : 0u);
        EXPECT_EQ(std::ranges::count(gHUDMarkers[0].things, human.mUse.mTarget, &HUDMarkers::Thing::object),
                  c.isMarked ? 1 : 0);
    }
}

TEST(SimPlayerView, FrameSurroundsTheHostageWhoCanBeFreed)
{
    constexpr float kLeast = 100; // pixels
    TestMission mission("m01.mis");
    dynamic_cast<SimHuman&>(*OzeSimulationMgr::Get()->FindControllerByName("Clerk"))
        .SetHostageState(HumanRole::kHeldHostage);
    const_cast<SimHuman&>(*TestSoldier::GetHuman()).RequestTeleport({16, 2.8f, 0}, true, -kBFPi / 2);
    mission.Live(0.5f);
    OzeSimulationMgr::Get()->DrawWorld();
    const HUDMarkers::Thing& hostage = gHUDMarkers[0].things[0];
    ASSERT_TRUE(hostage.isShown);
    EXPECT_GT(hostage.area.bottom - hostage.area.top, kLeast);
}

TEST(SimPlayerView, LeaningPlayerCanOrderTheSquad)
{
    constexpr int kLean = 0x10; // scan code
    TestMission mission("m01.mis");
    const_cast<SimHuman&>(*TestSoldier::GetHuman()).RequestTeleport({11, 9.2f, 0}, true, 0);
    mission.GetInput().Key(kLean, true);
    mission.Live(1);
    TestListener contexts({kMsgSetInputContext});
    mission.GetInput().Key(TestSoldier::kUse, true);
    mission.Live(0.1f);
    mission.GetInput().Key(TestSoldier::kUse, false);
    mission.Live(0.5f); // the player straightens up and briefly looks elsewhere
    EXPECT_EQ(contexts.Take().size(), 1u) << "the menu must stay open";
}

// Screen effects measure the brightness of the frame.
TEST(SimPlayerView, ScreenEffectsWaitUntilTheWorldIsDrawn)
{
    TestMission mission("m01.mis");
    int drawn = 0;
    OzeDisplayMgr::Get()->SetSceneHooks({.drawScreen = [&drawn](BFSceneCamera&) { ++drawn; }});
    for (const bool isWaiting : {true, false}) {
        BFGameStateMgr::Get()->mIsWaiting = isWaiting;
        OzeSimulationMgr::Get()->DrawWorld();
        EXPECT_EQ(drawn, isWaiting ? 0 : 1);
    }
}

} // namespace

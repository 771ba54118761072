#include "code/main/OzeSaveGameHeader.h"
#include "code/main/TestMission.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/ui/OzeUIMgr.h"

namespace {

using enum ShellRoot::Screen;

TEST(InGameMenu, SaveIncludesChangedEquipment)
{
    constexpr std::uint32_t kConfirm = 5;
    TestMission mission("t01.mis"); // a training mission, which allows changing equipment
    const auto getRifle = [] {
        const std::int32_t own = OzeStateMgr::Get()->GetLocalPlayerObjectID();
        return SimQueries::GetSimHumanFromID(own)->mInventory.MakeLoadout().mSlots[0].file;
    };
    ASSERT_NE(getRifle(), "m36c.gun");
    OzeUIMgr::Get()->SetWorldDrawer([] {});
    ShellRoot& root = *ShellRoot::Get();
    PostToLocalSlot(kMsgMenuKey, false);
    OzeSimulationMgr::Get()->GetSquadLoadout(0).mSlots[0].file = "m36c.gun";
    root.GetChild(kInGameMenu)->AsContainer()->FindChildByName("SaveGame")->Click();
    root.GetChild(kSaveGamePanel)->GetChild(kConfirm)->Click();
    const auto& games = OzeDataMgr::Get()->GetSaveHeaders();
    ASSERT_FALSE(games.empty());

    OzeSimulationMgr::Get()->GiveItemToLocalPlayer("as9.gun", 0, 0);
    OzeStateMgr& state = *OzeStateMgr::Get();
    ASSERT_TRUE(state.LoadGame(games.back().mFileName));
    state.SetFlags(BFGameStateMgr::kUnattended, false); // otherwise the mission starts from the beginning
    state.EnterLoadedGame();
    mission.Live(1);
    EXPECT_EQ(getRifle(), "m36c.gun");
}

} // namespace

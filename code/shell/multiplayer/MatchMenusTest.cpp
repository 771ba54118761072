// Tests what the multiplayer menus remember and report.
#include "code/data/ItemData.h"
#include "code/main/TestFrames.h"
#include "code/main/TestGame.h"
#include "code/network/TestMachine.h"
#include "code/shell/ShellPanel.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/HostSettingsPage.h"
#include "code/shell/player/CharacterFiles.h"
#include "code/shell/player/OwnPlayer.h"
#include "code/shell/player/PlayerFiles.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/network/GamePort.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFTextComponent.h"
#include "common/code/ui/BFWidgetMessage.h"
#include "platform/net/Socket.h"

namespace {

using enum ShellRoot::Screen;
using enum ShellRoot::Child;

class MatchMenusTest : public testing::Test {
protected:
    MatchMenusTest() { Machine::WriteOptions(); }

    BFContainer& Get(std::uint16_t screen) { return *ShellRoot::Get()->GetChild(screen)->AsContainer(); }
    void Open(std::uint16_t screen)
    {
        ShellRoot::Get()->CloseAll();
        ShellRoot::Get()->OpenChild(&Get(screen), false);
    }
    void Update()
    {
        TestFrames::Pass();
        mGame->game.Update();
    }
    bool HasToldOfPort()
    {
        const auto* const text = dynamic_cast<BFTextComponent*>(Get(kMessageBox).FindChildByName("Text"));
        return Get(kMessageBox).IsVisible() && text && text->GetText().Contains(std::to_string(kGamePort));
    }

    SampleFolder mFolder;
    TestFrames mFrames;
    std::optional<TestGame> mGame;
};

TEST_F(MatchMenusTest, PortInUseIsReported)
{
    mGame.emplace();
    std::uint32_t address = 0;
    net::Parse(OzeStateMgr::Get()->GetOptions()->mMultiplayer.mLANIPAddress.GetText(), address);
    std::optional<net::Socket> other(std::in_place);
    ASSERT_TRUE(other->Open(false) && other->Bind(address, kGamePort));
    Open(kMultiplayerMenu);
    Get(kMultiplayerMenu).FindChildByName("Lan")->Click();
    Update();
    EXPECT_TRUE(HasToldOfPort());
    Get(kMessageBox).FindChildByName("OK")->Click();
    EXPECT_FALSE(HasToldOfPort());
    OzeStateMgr::Get()->JoinHostByAddress("127.0.0.1"); // as "-client" does
    for (int i = 0; i < 100 && !HasToldOfPort(); ++i) {
        Update();
    }
    EXPECT_TRUE(HasToldOfPort());
    EXPECT_TRUE(Get(kMultiplayerMenu).IsVisible()) << "the other menus need a network";
    Get(kMessageBox).FindChildByName("OK")->Click();
    other.reset();
    Get(kMultiplayerMenu).FindChildByName("Lan")->Click();
    for (int i = 0; i < 100 && !Get(kLanMenu).IsVisible(); ++i) {
        Update();
    }
    EXPECT_TRUE(Get(kLanMenu).IsVisible()) << "the port is free again";
}

TEST_F(MatchMenusTest, LastHostedSettingsAreRestored)
{
    constexpr std::uint32_t kSettingsPage = 2, kMinutes = 7, kScore = 13, kRespawns = 21;
    mGame.emplace();
    const auto get = [this](std::uint32_t child) -> BFComponent& {
        return *Get(kHostSettingsPanel).GetChild(kSettingsPage)->AsContainer()->GetChild(child);
    };
    Open(kLanMenu);
    get(kMinutes).SetUserValue(25);
    get(kScore).SetText("12");
    get(kRespawns).Click();
    ApplyHostSettings(dynamic_cast<ShellPanel&>(Get(kHostSettingsPanel)));
    const OzeGameInfo hosted = OzeStateMgr::Get()->GetGameInfo();
    EXPECT_EQ(hosted.mTimeLimit, 25 * 60);
    EXPECT_EQ(hosted.mScoreLimit, 12);
    OzeStateMgr::Get()->GetGameInfo().Reset();
    Open(kLanMenu);
    ApplyHostSettings(dynamic_cast<ShellPanel&>(Get(kHostSettingsPanel)));
    const OzeGameInfo& next = OzeStateMgr::Get()->GetGameInfo();
    EXPECT_EQ(next.mTimeLimit, hosted.mTimeLimit);
    EXPECT_EQ(next.mScoreLimit, hosted.mScoreLimit);
    EXPECT_EQ(next.mAllowRespawns, hosted.mAllowRespawns);
}

TEST_F(MatchMenusTest, ClearedRotationPlaysRandomMaps)
{
    constexpr std::uint32_t kMapsPage = 3, kFill = 2, kClear = 5;
    mGame.emplace();
    Open(kLanMenu);
    auto& panel = dynamic_cast<ShellPanel&>(Get(kHostSettingsPanel));
    const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    panel.GetChild(kMapsPage)->AsContainer()->ClickComponent(kFill);
    ApplyHostSettings(panel); // as for a start that the online service refuses
    EXPECT_EQ(game.mMapList[0], "mp01.mis");
    panel.GetChild(kMapsPage)->AsContainer()->ClickComponent(kClear);
    ApplyHostSettings(panel);
    EXPECT_EQ(game.mMapList[0], OzeGameInfo::kRandomMission);
}

TEST_F(MatchMenusTest, PlayerChoicesSurviveANewMatch)
{
    constexpr std::uint32_t kClasses = 1, kThings = 7, kCharacters = 2, kEquipment = 3;
    mGame.emplace();
    OzeStateMgr& state = *OzeStateMgr::Get();
    const auto enter = [&] {
        state.ClearPlayerTable();
        state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypeFrontEnd, BFGameStateMgr::kHost));
        state.GetPlayer(0).mIsOccupied = true;
        state.GetGameInfo().SetSlotTeam(OzeGameInfo::kCorvale, 0);
        state.GetGameInfo().mAllowClasses = true;
        Open(kReadyMenu);
        Get(kReadyMenu).GetChild(kEquipment)->Click();
    };
    const auto choose = [this](std::uint16_t panel, std::uint32_t list, std::uint32_t row) {
        BFContainer& rows = *Get(panel).GetChild(list)->AsContainer();
        rows.ClickComponent(rows.GetChild(row)->GetId());
    };
    enter();
    choose(kEquipmentChooser, kThings, 3);
    choose(kCharacterSelectionPanel, kCharacters, 2);
    const BFString gun = GetOwnDetails().mLoadout.mSlots[0].file, look = GetOwnDetails().mLook.mModelSet;
    choose(kClassListPanel, kClasses, 2);
    EXPECT_EQ(GetOwnDetails().mPlayerClass, clsRecon);
    EXPECT_NE(GetOwnDetails().mLoadout.mSlots[0].file, gun);
    choose(kClassListPanel, kClasses, 0);
    EXPECT_EQ(GetOwnDetails().mLoadout.mSlots[0].file, gun);
    enter(); // another match
    EXPECT_EQ(GetOwnDetails().mLoadout.mSlots[0].file, gun);
    EXPECT_EQ(GetOwnDetails().mLook.mModelSet, look);
    EXPECT_NE(look, OzePlayerLook().mModelSet);

    // The mission is already running, so the player joins on its next map.
    state.GetGameInfo().mGameType = OzeGameInfo::kCoOpMission;
    GetOwnDetails().ResetLoadout();
    PostToLocalSlot(kMsgRoundEvent, std::int32_t(BFGameStateMgr::kRoundWatched));
    EXPECT_EQ(GetOwnDetails().mLoadout.mSlots[0].file, gun);
    Update(); // opens the screen for those who wait
    PostToLocalSlot(kMsgAssignTeam, std::uint8_t(0), std::uint32_t(OzeGameInfo::kCorvale));
    EXPECT_EQ(GetOwnDetails().mLoadout.mSlots[0].file, gun);
}

TEST_F(MatchMenusTest, CustomCharacterStaysSelectedWhenOthersAreAdded)
{
    constexpr std::uint16_t kModes = 1;
    mGame.emplace();
    const auto save = [](const char* name, std::uint8_t head) {
        CustomCharacter character;
        character.mName = name;
        character.mIsCorvale = 1;
        character.mFeatures[0] = head;
        EXPECT_TRUE(SaveCharacterFile(character));
    };
    const auto enter = [this] {
        OzeStateMgr& state = *OzeStateMgr::Get();
        state.ClearPlayerTable();
        state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypeFrontEnd, BFGameStateMgr::kHost));
        state.GetPlayer(0).mIsOccupied = true;
        state.GetGameInfo().SetSlotTeam(OzeGameInfo::kCorvale, 0);
        Open(kReadyMenu);
    };
    save("Max", 3);
    enter();
    BFContainer& panel = Get(kCharacterSelectionPanel);
    dynamic_cast<BFDropDown&>(*panel.GetChild(kModes)).SelectByKey(1);
    panel.HandleMessage(*BFGameMessage::Create(kMsgUiSelectionChanged, kModes));
    EXPECT_EQ(GetOwnDetails().mLook.mFeatures[0], 3);
    for (const char* const name : {"Ann", "Bob", "Kim", "Tom", "Zoe"}) { // some are listed before Max
        save(name, 5);
    }
    enter();
    EXPECT_EQ(GetOwnDetails().mLook.mFeatures[0], 3);
    PlayerFiles::Characters().Delete("Max");
    enter();
    EXPECT_EQ(GetOwnDetails().mLook.mIsCustom, 0);
}

} // namespace

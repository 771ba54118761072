#include "code/shell/ShellMenu.h"
#include "code/data/CampaignFile.h"
#include "code/data/CombatModelFile.h"
#include "code/data/UserProfile.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeInputMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeSaveGameHeader.h"
#include "code/main/TestFrames.h"
#include "code/main/TestGame.h"
#include "code/script/OzeScriptMgr.h"
#include "code/shell/BFKeyCapturePanel.h"
#include "code/shell/MainMenu.h"
#include "code/shell/MissionSelectPanel.h"
#include "code/shell/SaveGamePanel.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/options/OptionsMenu.h"
#include "code/shell/player/LoadoutProfile.h"
#include "code/shell/player/PlayerFiles.h"
#include "code/shell/player/SquadMemberBar.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFEnvironmentFile.h"
#include "common/code/framework/BFInputDeviceMgr.h"
#include "common/code/framework/BFKeyCode.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFDropDown.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"

#include <gmock/gmock.h>

namespace {

using enum ShellRoot::Screen;
using enum ShellRoot::Child;

class ShellMenuTest : public testing::Test {
protected:
    ShellMenuTest()
    {
        UpdateUntil([this] { return IsOpen(kMainMenu); });
    }

    BFContainer& Get(std::uint16_t screen) { return *mRoot.GetChild(screen)->AsContainer(); }
    bool IsOpen(std::uint16_t screen)
    {
        return std::ranges::count(mRoot.GetOpenScreens(), screen, &BFContainer::GetId) == 1 &&
               Get(screen).IsVisible();
    }
    void Update()
    {
        TestFrames::Pass();
        mGame.game.Update();
    }
    template <class Condition> void UpdateUntil(Condition condition)
    {
        constexpr int kMostFrames = 600;
        for (int i = 0; i < kMostFrames && !condition(); ++i) {
            Update();
        }
        EXPECT_TRUE(condition());
    }

    SampleFolder mFolder;
    TestFrames mFrames;
    TestGame mGame;
    ShellRoot& mRoot = *ShellRoot::Get();
};

TEST_F(ShellMenuTest, OpensMissionsAndReturns)
{
    EXPECT_TRUE(Get(kWelcomePanel).IsVisible());
    Get(kMainMenu).ClickComponent(1);
    UpdateUntil([this] { return IsOpen(kSinglePlayerMenu); });
    EXPECT_FALSE(IsOpen(kMainMenu) || Get(kWelcomePanel).IsVisible());

    BFContainer& missions = Get(kMissionSelectPanel);
    EXPECT_TRUE(missions.IsVisible());
    EXPECT_EQ(Get(kSinglePlayerMenu).GetChild(2)->GetState(), BFButton::kSelectedState);
    Update();
    EXPECT_GT(missions.GetPosition().x, missions.GetRelativePosition().x); // still sliding in
    UpdateUntil([&] { return missions.GetPosition().x == missions.GetRelativePosition().x; });

    TestListener reset({kMsgStopNetwork, kMsgResetSession}); // only sent when no menu was open before
    Get(kSinglePlayerMenu).HandleMessage(*BFGameMessage::Create(kMsgUiBackKey));
    EXPECT_TRUE(missions.IsVisible()); // it is still sliding out
    UpdateUntil([this] { return IsOpen(kMainMenu); });
    EXPECT_FALSE(missions.IsVisible());
    EXPECT_THAT(reset.Take(), testing::IsEmpty());
}

TEST_F(ShellMenuTest, PanelClosedWhileSlidingReopensNormally)
{
    auto& menu = dynamic_cast<ShellMenu&>(Get(kMainMenu));
    const BFContainer& credits = Get(kCreditsPanel);
    menu.ClickComponent(7);
    Update();
    EXPECT_GT(credits.GetPosition().x, credits.GetRelativePosition().x);
    menu.ClickComponent(1); // leads to another menu
    mRoot.CloseAll();       // all screens close before the other menu opens
    mRoot.OpenChild(&menu, false);
    menu.ShowPanel(kCreditsPanel, false);
    EXPECT_EQ(credits.GetPosition().x, credits.GetRelativePosition().x);
    menu.ClickComponent(8);
    EXPECT_TRUE(Get(kQuestionBox).IsVisible());
}

TEST_F(ShellMenuTest, AsksBeforeQuitting)
{
    BFContainer& menu = Get(kMainMenu);
    menu.ClickComponent(7);
    EXPECT_TRUE(Get(kCreditsPanel).IsVisible());
    EXPECT_FALSE(Get(kWelcomePanel).IsVisible());
    menu.ClickComponent(8);
    EXPECT_EQ(menu.GetChild(7)->GetState(), BFButton::kSelectedState); // unchanged
    BFContainer& question = Get(kQuestionBox);
    ASSERT_TRUE(question.IsVisible());
    EXPECT_EQ(question.GetFocusedChild(), question.FindChildByName("No"));
    TestListener quit({kMsgQuit});
    question.FindChildByName("Yes")->Click();
    EXPECT_EQ(quit.Take().size(), 1u);
}

TEST_F(ShellMenuTest, QuittingKeepsChangedOptions)
{
    constexpr std::uint32_t kOptions = 4, kQuit = 8;
    Get(kMainMenu).ClickComponent(kOptions);
    dynamic_cast<BFKeyBindings&>(*Get(kOptionsMenu).GetChild(OptionsMenu::kControlsTab))
        .AssignKey(kMsgMoveForward, kKeyI);
    Get(kMainMenu).ClickComponent(kQuit);
    Get(kQuestionBox).FindChildByName("Yes")->Click();
    EXPECT_FALSE(mGame.game.IsRunning());
    std::int32_t key1 = 0, key2 = 0;
    OzeInputMgr::Get()->GetCurrentMapping().FindBinding(kMsgMoveForward, key1, key2);
    EXPECT_EQ(key1, kKeyI);
}

TEST_F(ShellMenuTest, UnsavedCharacterIsNotDiscardedWithoutAsking)
{
    enum Child : std::uint32_t { kHost = 2, kCharacters = 5, kName = 1, kNew = 2 };
    mRoot.SetLink(kLanMenu, kMainMenu);
    BFContainer &menu = Get(kLanMenu), &editor = Get(kCharacterEditPanel), &question = Get(kQuestionBox);
    const std::pair<const char*, std::function<void()>> kWays[] = {
        {"new", [&] { Get(kCustomCharacterPanel).ClickComponent(kNew); }},
        {"another page", [&] { menu.ClickComponent(kHost); }},
        {"escape", [] { PostToLocalSlot(kMsgMenuKey, false); }},
        {"back", [&] { menu.FindChildByName("MenuTop")->Click(); }}};
    for (const auto& [name, leave] : kWays) {
        SCOPED_TRACE(name);
        mRoot.CloseAll();
        mRoot.OpenChild(&menu, false);
        menu.ClickComponent(kCharacters);
        menu.ClickComponent(kCharacters); // already open
        EXPECT_FALSE(question.IsVisible());
        editor.GetChild(kName)->SetText("Rook");
        for (const char* const answer : {"No", "Yes"}) {
            EXPECT_TRUE(editor.IsVisible());
            EXPECT_EQ(menu.GetChild(kCharacters)->GetState(), BFButton::kSelectedState);
            EXPECT_EQ(dynamic_cast<BFTextComponent*>(editor.GetChild(kName))->GetText(), "Rook");
            leave();
            ASSERT_TRUE(question.IsVisible());
            question.FindChildByName(answer)->Click();
        }
    }
    PostToLocalSlot(kMsgMenuKey, false); // once more, while the page slides out
    EXPECT_FALSE(question.IsVisible());
    UpdateUntil([this] { return IsOpen(kMainMenu); });
}

TEST_F(ShellMenuTest, ChangedKeyIsAppliedFromAnyTab)
{
    constexpr std::uint32_t kOptions = 4, kSoundTab = 1, kKeysTab = 3;
    Get(kMainMenu).ClickComponent(kOptions);
    BFContainer& options = Get(kOptionsMenu);
    options.ClickComponent(kKeysTab);
    dynamic_cast<BFKeyBindings&>(*options.GetChild(OptionsMenu::kControlsTab))
        .AssignKey(kMsgMoveForward, kKeyI);
    options.ClickComponent(kSoundTab);
    options.ClickComponent(kKeysTab);
    options.ClickComponent(OptionsMenu::kApplyButton);
    std::int32_t key1 = 0, key2 = 0;
    OzeInputMgr::Get()->GetCurrentMapping().FindBinding(kMsgMoveForward, key1, key2);
    EXPECT_EQ(key1, kKeyI);
}

TEST_F(ShellMenuTest, EmptyNameKeepsOtherOptions)
{
    constexpr std::uint32_t kOptions = 4, kCredits = 7, kNetworkTab = 4, kName = 3;
    Get(kMainMenu).ClickComponent(kOptions);
    BFContainer& options = Get(kOptionsMenu);
    dynamic_cast<BFKeyBindings&>(*options.GetChild(OptionsMenu::kControlsTab))
        .AssignKey(kMsgMoveForward, kKeyI);
    options.ClickComponent(kNetworkTab);
    options.GetChild(OptionsMenu::kMultiplayerTab)->GetChild(kName)->SetText(" ");
    Update();
    EXPECT_FALSE(options.GetChild(OptionsMenu::kApplyButton)->IsEnabled());
    Get(kMainMenu).ClickComponent(kCredits);
    std::int32_t key1 = 0, key2 = 0;
    OzeInputMgr::Get()->GetCurrentMapping().FindBinding(kMsgMoveForward, key1, key2);
    EXPECT_EQ(key1, kKeyI);
}

TEST_F(ShellMenuTest, ReasonForReturningToMenusIsShownOnce)
{
    class NetworkMenu final : public ShellMenu {
    public:
        NetworkMenu() : ShellMenu({}) {}
        void OnButton(std::uint16_t) override {}
    };
    const struct {
        std::uint16_t menu;
        std::int16_t reason; // 0: none
        bool showsMessage, showsList;
    } kCases[] = {{21, 3, false, false}, {22, 0, true, false}, {24, 0, false, false}, {23, 16, false, true}};
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.menu);
        if (c.reason != 0) {
            PostToLocalSlot(kMsgConnectionLost, c.reason);
        }
        const BFRef<NetworkMenu> menu = BFRef<NetworkMenu>::Take(new NetworkMenu);
        menu->JoinTree(&mRoot, c.menu);
        menu->SetVisible(true);
        EXPECT_EQ(Get(kMessageBox).IsVisible(), c.showsMessage);
        EXPECT_EQ(Get(kMissingModsBox).IsVisible(), c.showsList);
        PostToLocalSlot(kMsgMenuKey, false); // escape closes either box
        EXPECT_FALSE(mRoot.GetModalScreen());
    }
    mRoot.SetQuitNotice();
    for (const bool isTold : {true, false}) {
        mRoot.CloseAll();
        mRoot.OpenChild(&Get(kMainMenu), false);
        EXPECT_EQ(Get(kMessageBox).IsVisible(), isTold);
    }
}

TEST_F(ShellMenuTest, FailureToSaveOptionsIsReportedOnce)
{
    std::filesystem::remove("data/options.xml");
    std::filesystem::create_directory("data/options.xml");
    mRoot.OpenChild(&Get(kLoadingScreen), false);
    OzeStateMgr::Get()->SaveOptions();
    Update();
    EXPECT_FALSE(Get(kMessageBox).IsVisible()); // it would close together with the loading screen
    mRoot.CloseAll();
    for (const bool isTold : {true, false}) {
        OzeStateMgr::Get()->SaveOptions();
        Update();
        EXPECT_EQ(Get(kMessageBox).IsVisible(), isTold);
        mRoot.CloseAll();
        mRoot.OpenChild(&Get(kMainMenu), false);
    }
}

TEST_F(ShellMenuTest, EscapeClosesOnlyTheMessage)
{
    constexpr std::uint32_t kSquad = 4, kSave = 0, kName = 4, kOk = 17;
    Get(kMainMenu).ClickComponent(1);
    UpdateUntil([this] { return IsOpen(kSinglePlayerMenu); });
    Get(kSinglePlayerMenu).ClickComponent(kSquad);
    Get(kLoadoutActionBar).ClickComponent(kSave);
    BFContainer& list = Get(kLoadoutListPanel);
    list.GetChild(kName)->SetText(" ");
    Update();
    list.ClickComponent(kOk); // the name is empty
    EXPECT_TRUE(Get(kMessageBox).IsVisible());
    PostToLocalSlot(kMsgMenuKey, false);
    EXPECT_FALSE(Get(kMessageBox).IsVisible());
    EXPECT_TRUE(list.IsVisible());
    PostToLocalSlot(kMsgMenuKey, false);
    EXPECT_TRUE(Get(kLoadoutView).IsVisible());
}

TEST_F(ShellMenuTest, PanelsStayClosedWhileMenuCloses)
{
    constexpr std::uint32_t kSquad = 4, kLoad = 1, kCancel = 19;
    Get(kMainMenu).ClickComponent(1);
    UpdateUntil([this] { return IsOpen(kSinglePlayerMenu); });
    auto& menu = dynamic_cast<ShellMenu&>(Get(kSinglePlayerMenu));
    menu.ClickComponent(kSquad);
    Get(kLoadoutActionBar).ClickComponent(kLoad);
    menu.GoTo(kMainMenu, false);
    Get(kLoadoutListPanel).ClickComponent(kCancel); // usually restores the panels that it replaced
    UpdateUntil([this] { return IsOpen(kMainMenu); });
}

TEST_F(ShellMenuTest, DoubleClickDeletesOnlyOneLoadout)
{
    constexpr std::uint32_t kSquad = 4, kLoad = 1, kDelete = 18;
    Get(kMainMenu).ClickComponent(1);
    UpdateUntil([this] { return IsOpen(kSinglePlayerMenu); });
    Get(kSinglePlayerMenu).ClickComponent(kSquad);
    for (const char* const name : {"one", "two", "three"}) {
        LoadoutProfile::Write(name, OzeSimulationMgr::Get()->GetSquadLoadout(0), -1, 0);
    }
    Get(kLoadoutActionBar).ClickComponent(kLoad);
    Get(kLoadoutListPanel).ClickComponent(kDelete);
    Get(kLoadoutListPanel).ClickComponent(kDelete);
    EXPECT_EQ(PlayerFiles::Loadouts().GetNames().size(), 2u);
}

TEST_F(ShellMenuTest, EscapeClosesTheChatLineFirst)
{
    constexpr std::uint32_t kLine = 1;
    mRoot.CloseAll();
    mRoot.OpenChild(&Get(kReadyMenu), false);
    BFContainer& chat = Get(kChatPanel);
    chat.HandleMessage(*BFGameMessage::Create(kMsgUiActivate));
    for (const bool isWriting : {true, false}) {
        EXPECT_EQ(chat.GetChild(kLine)->IsVisible(), isWriting);
        EXPECT_FALSE(Get(kQuestionBox).IsVisible());
        PostToLocalSlot(kMsgMenuKey, false);
    }
    EXPECT_TRUE(Get(kQuestionBox).IsVisible());
}

TEST_F(ShellMenuTest, MessagesBeforeTheMenuOpensAreKept)
{
    constexpr std::uint32_t kLog = 2;
    auto& log = dynamic_cast<BFLabel&>(*Get(kChatPanel).GetChild(kLog));
    mRoot.CloseAll();
    log.SetText("Ann: hello` "); // before the menu opens
    mRoot.OpenChild(&Get(kReadyMenu), false);
    EXPECT_EQ(log.GetText().View(), "Ann: hello` ");
    mRoot.CloseAll();
    EXPECT_TRUE(log.GetText().IsEmpty()); // otherwise the next match would start with it
}

TEST_F(ShellMenuTest, LosingFocusPausesTheMission)
{
    const auto go = [](bool away) { PostToLocalSlot(kMsgWindowActivation, !away); };
    go(true); // during loading
    OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kAlone));
    PostToLocalSlot(kMsgStartPlay);
    EXPECT_FALSE(IsOpen(kInGameMenu)); // not before the first frame
    Update();
    for (int times = 0; times < 2; ++times) {
        EXPECT_TRUE(IsOpen(kInGameMenu));
        EXPECT_TRUE(OzeStateMgr::Get()->IsHeld());
        go(false);
        go(true);
    }
    PostToLocalSlot(kMsgMenuKey, false);
    PostToLocalSlot(kMsgToggleConsole, true);
    go(true);
    EXPECT_TRUE(IsOpen(kInGameMenu));
    EXPECT_FALSE(IsOpen(kConsole));
}

TEST_F(ShellMenuTest, MenuReceivesKeysIfFocusReturnsAsPlayBegins)
{
    constexpr int kUp = 0xC8; // scan code
    PostToLocalSlot(kMsgWindowActivation, false);
    OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kAlone));
    PostToLocalSlot(kMsgStartPlay);
    PostToLocalSlot(kMsgWindowActivation, true);
    Update();
    EXPECT_TRUE(IsOpen(kInGameMenu));
    TestListener keys({kMsgUiKey});
    mGame.input.Key(kUp, true);
    Update();
    EXPECT_EQ(keys.Take().size(), 1u);
}

TEST_F(ShellMenuTest, ModTakesEffectFromTheNextMission)
{
    enum Child : std::uint32_t { kAvailable, kActivate, kActive, kDeactivate, kMods = 5, kCredits = 7 };
    TestFolder::Write("mods/a/map/yard.env", "<EnvironmentFile><FarPlane>33</FarPlane></EnvironmentFile>");
    TestFolder::Write("mods/a/mission/cmbtmodl.xml", "<CombatModelFile/>");
    TestFolder::Write("mods/a/shell/english/strings.txt", "forward Onwards\nnewGun Pump");
    TestFolder::Write("mods/a/audio/quarro_evt.xml",
                      R"(<Project><SoundBanks><Bank Name="Mod"><Event Name="mod" ID="458752">
                         <Resource Index="0"/></Event></Bank></SoundBanks></Project>)");
    TestFolder::Write("mods/a/effects/effectdb.edb",
                      TestFolder::Read("data/effects/effectdb.edb").substr(0, 4) + std::string(40, '\0'));
    TestFolder::Write("mods/a/shell/art/hud.bfb", TestFolder::Read("data/shell/art/arrow.bfb"));
    SampleFolder::Scan();
    const BFRef<BFSurface> hud =
        BFRenderer::Get()->GetSurfaceManager().GetTexture("hud.bfb", BFPerformanceType::Interface);
    BFContainer& mods = Get(kModsPanel);
    for (const bool hasMod : {true, false}) {
        Get(kMainMenu).ClickComponent(kMods);
        dynamic_cast<BFTable&>(*mods.GetChild(hasMod ? kAvailable : kActive)).SelectIndex(0);
        mods.ClickComponent(hasMod ? kActivate : kDeactivate);
        EXPECT_EQ(dynamic_cast<BFTextComponent*>(Get(kModInfoPanel).GetChild(1))->GetText(), "a");
        Get(kMainMenu).ClickComponent(kCredits);
        PostToLocalSlot(kMsgGameStateChanged, BFGameStateMgr::MakeState(5, BFGameStateMgr::kAlone), 0u);
        EXPECT_EQ(OzeDataMgr::Get()->GetEnvironmentFile("yard.env").mFarPlane == 33, hasMod);
        EXPECT_EQ(OzeDataMgr::Get()->GetCombatModel().mWounds.mDamage.mValue == 0, hasMod);
        EXPECT_EQ(BFStrMgr::Get()->GetKeyedString("forward") == "Onwards", hasMod);
        EXPECT_EQ(BFStrMgr::Get()->HasKey("newGun"), hasMod);
        EXPECT_TRUE(BFStrMgr::Get()->HasKey("backward")); // the game's own texts stay
        EXPECT_EQ(SndMgr::Get()->FindSoundEventByName("mod") != nullptr, hasMod);
        EXPECT_EQ(OzeEffectsMgr::Get()->FindEffectIndex("C4") < 0, hasMod);
        EXPECT_EQ(hud->GetWidth() == 32, hasMod) << "a picture that stays in use";
    }
}

TEST_F(ShellMenuTest, ActivatingAModSelectsTheNextOne)
{
    constexpr std::uint32_t kMods = 5, kAvailable = 0, kActivate = 1;
    for (const std::string name : {"a", "b", "c"}) {
        TestFolder::Write("mods/" + name + "/actor/x.cgs");
    }
    SampleFolder::Scan();
    Get(kMainMenu).ClickComponent(kMods);
    auto& available = dynamic_cast<BFTable&>(*Get(kModsPanel).GetChild(kAvailable));
    available.SelectIndex(1);
    for (const char* const next : {"c", "a"}) {
        Get(kModsPanel).ClickComponent(kActivate);
        ASSERT_GE(available.GetSelectedItem(), 0);
        EXPECT_EQ(available.GetRow(available.GetSelectedItem())->cells[0], next);
    }
}

TEST_F(ShellMenuTest, MenuPausesTheMission)
{
    BFComponent& hud = *mRoot.GetChild(kHud);
    OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kAlone));
    for (const bool hasHud : {true, false}) { // hidden during cut-scenes
        hud.SetVisible(hasHud);
        PostToLocalSlot(kMsgMenuKey, false);
        EXPECT_TRUE(IsOpen(kInGameMenu));
        EXPECT_TRUE(OzeStateMgr::Get()->IsGamePaused());
        EXPECT_FALSE(hud.IsVisible());
        const float time = BFClockMgr::Get()->GetTime();
        Update();
        const BFContainer& panel = Get(kObjectivesPanel); // still slides in
        UpdateUntil([&panel] { return panel.GetPosition().x == panel.GetRelativePosition().x; });
        EXPECT_EQ(BFClockMgr::Get()->GetTime(), time);
        PostToLocalSlot(kMsgMenuKey, false);
        EXPECT_FALSE(IsOpen(kInGameMenu));
        EXPECT_FALSE(OzeStateMgr::Get()->IsGamePaused());
        EXPECT_EQ(hud.IsVisible(), hasHud);
    }
    for (const bool isScene : {false, true}) { // in a match, a cut-scene ends or starts below the menu
        PostToLocalSlot(kMsgMenuKey, false);
        PostToLocalSlot(kMsgFreezeWorld, isScene);
        EXPECT_FALSE(hud.IsVisible() || Get(kLetterbox).IsVisible());
        PostToLocalSlot(kMsgMenuKey, false);
        EXPECT_EQ(Get(kLetterbox).IsVisible(), isScene);
        EXPECT_EQ(hud.IsVisible(), !isScene);
    }

    PostToLocalSlot(kMsgMenuKey, false);
    BFContainer& menu = Get(kInGameMenu);
    menu.FindChildByName("MenuTop")->Click(); // asks whether to leave the mission
    Get(kQuestionBox).FindChildByName("No")->Click();
    EXPECT_TRUE(menu.IsVisible());
    TestListener listener({kMsgSetInputContext});
    menu.FindChildByName("Resume")->Click();
    EXPECT_EQ(listener.Take().size(), 1u); // the player's input is active again
    EXPECT_FALSE(OzeStateMgr::Get()->IsGamePaused());
    PostToLocalSlot(kMsgMenuKey, false);
    menu.FindChildByName("MenuTop")->Click();
    Get(kQuestionBox).FindChildByName("Yes")->Click();
    UpdateUntil([this] { return IsOpen(kMainMenu); });
    EXPECT_FALSE(menu.IsVisible() || hud.IsVisible());
}

TEST_F(ShellMenuTest, NoticesStayApartAfterAMenuWithAnotherResolution)
{
    BFGraphicsOptions& options = OzeStateMgr::Get()->GetOptions()->mGraphics;
    options.mDisplayWidth = 1280;
    options.mDisplayHeight = 960;
    OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kAlone));
    PostToLocalSlot(kMsgShowHudText, BFComponent::kNoString, BFString("Done"), 20.0f);
    PostToLocalSlot(kMsgGameSaved, true);
    for (const bool opens : {true, false}) {
        PostToLocalSlot(kMsgMenuKey, false);
        Update();
        EXPECT_EQ(IsOpen(kInGameMenu), opens);
    }
    const BFComponent &first = *mRoot.GetChild(kHint), &second = *mRoot.GetChild(kTimedText);
    EXPECT_GE(second.GetPosition().y, first.GetPosition().y + first.GetHeight());
}

TEST_F(ShellMenuTest, MenuShowsCompletedObjectives)
{
    constexpr std::int32_t kFreeClerk = 1, kBringHim = 2;
    OzeStateMgr::Get()->SetActiveMission("m01.mis");
    PostToLocalSlot(kMsgMissionReady);
    PostToLocalSlot(kMsgCompleteObjective, kFreeClerk);
    PostToLocalSlot(kMsgAddObjective, kBringHim);
    OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kAlone));
    PostToLocalSlot(kMsgMenuKey, false);
    auto& list = dynamic_cast<BFTable&>(*Get(kObjectivesPanel).FindChildByName("Objectives"));
    EXPECT_EQ(list.GetRow(0)->cells.at(1), "Done");
    EXPECT_EQ(list.GetRow(1)->cells.size(), 1u) << "an open objective's text may fill the row";
}

TEST_F(ShellMenuTest, MatchMenuKeepsReceivingKeysAfterDeath)
{
    constexpr int kUp = 0xC8; // scan code
    OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kHost));
    PostToLocalSlot(kMsgMenuKey, false);
    EXPECT_TRUE(IsOpen(kMatchMenu));
    SendLocalNotification(kInputRespawn); // the player has died
    TestListener keys({kMsgUiKey});
    mGame.input.Key(kUp, true);
    Update();
    EXPECT_EQ(keys.Take().size(), 1u);
}

TEST_F(ShellMenuTest, ConsoleOpensOverMatchMenus)
{
    constexpr int kGrave = 0x29, kUp = 0xC8; // scan codes
    const auto press = [this](int key) {
        for (const bool isDown : {true, false}) {
            mGame.input.Key(key, isDown);
            Update();
        }
    };
    press(kGrave);
    EXPECT_FALSE(IsOpen(kConsole)); // in the main menu
    OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(3, BFGameStateMgr::kClient));
    mRoot.CloseAll();
    mRoot.OpenChild(&Get(kReadyMenu), false);
    Get(kChatPanel).ClickComponent(0);
    press(kGrave);
    EXPECT_FALSE(IsOpen(kConsole)); // the player is typing
    PostToLocalSlot(kMsgMenuKey, false);
    press(kGrave);
    EXPECT_TRUE(IsOpen(kConsole));
    TestListener keys({kMsgUiKey});
    press(kUp);
    EXPECT_THAT(keys.Take(), testing::IsEmpty());
    PostToLocalSlot(kMsgToggleConsole, false);
    Update();
    press(kUp);
    EXPECT_EQ(keys.Take().size(), 1u);
}

TEST_F(ShellMenuTest, ConsoleStaysUsableAfterARespawn)
{
    const auto getContext = [] { return BFInputDeviceMgr::Instance().GetContext(); };
    OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kClient));
    mRoot.CloseAll();
    PostToLocalSlot(kMsgToggleConsole, true);
    SendLocalNotification(kInputOnFoot);
    EXPECT_EQ(getContext(), kInputConsole);
    PostToLocalSlot(kMsgToggleConsole, false);
    EXPECT_EQ(getContext(), kInputOnFoot);
}

TEST_F(ShellMenuTest, WaitingPlayersSeeWhatTheyWaitFor)
{
    const struct {
        std::uint8_t state;
        std::int32_t gameType;
        bool hostPlays;
        std::uint32_t text; // 0: none
    } kCases[] = {
        {3, OzeGameInfo::kCoOpMission, true, TextId(104, 150)}, // joined late
        {3, OzeGameInfo::kTeamAdversarial, true, TextId(104, 151)},
        {9, OzeGameInfo::kTeamAdversarial, true, TextId(104, 152)},
        {9, OzeGameInfo::kTeamAdversarial, false, 0}, // a dedicated server continues automatically
    };
    OzeStateMgr& state = *OzeStateMgr::Get();
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.text);
        state.SetState(BFGameStateMgr::MakeState(c.state, BFGameStateMgr::kClient));
        state.GetGameInfo().mGameType = c.gameType;
        state.GetPlayer(0).mIsOccupied = c.hostPlays;
        mRoot.CloseAll();
        mRoot.OpenChild(&Get(kRoundEndMenu), false);
        const auto& line = dynamic_cast<BFTextComponent&>(*Get(kRoundEndMenu).FindChildByName("Waiting"));
        EXPECT_EQ(line.IsVisible(), c.text != 0);
        EXPECT_TRUE(c.text == 0 || line.GetText() == BFStrMgr::Get()->GetString(c.text));
    }
}

TEST_F(ShellMenuTest, MenuOverAMissionUsesAReadableResolution)
{
    constexpr int kEscape = 1; // scan code
    OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kAlone));
    BFGraphicsOptions& options = OzeStateMgr::Get()->GetOptions()->mGraphics;
    options.mDisplayWidth = 800;
    options.mDisplayHeight = 500;
    OzeDisplayMgr& display = *OzeDisplayMgr::Get();
    display.SetMissionMode();
    EXPECT_EQ(display.GetWidth(), 800);
    EXPECT_EQ(display.GetHeight(), 600); // keeps the monitor's aspect ratio to avoid distortion
    SendLocalNotification(kInputOnFoot);
    Update();
    for (const bool isDown : {true, false}) {
        mGame.input.Key(kEscape, isDown);
        Update();
    }
    EXPECT_GE(display.GetWidth(), 1024);
    float x = 0, y = 0;
    BFInputDeviceMgr::Instance().GetCursorPosition(x, y);
    EXPECT_NEAR(x, 0.5f, 0.01f); // the pointer stays in the middle
    PostToLocalSlot(kMsgMenuKey, false);
    EXPECT_EQ(display.GetWidth(), 800);
    options.mDisplayWidth = 3 * 1024; // chosen on a larger monitor
    display.SetMissionMode();
    PostToLocalSlot(kMsgMenuKey, false);
    EXPECT_EQ(display.GetWidth(), 1024);
    PostToLocalSlot(kMsgMenuKey, false);
    EXPECT_EQ(display.GetWidth(), 3 * 1024);
    PostToLocalSlot(kMsgRoundEvent, std::int32_t(BFGameStateMgr::kRoundWatched)); // opens the results
    EXPECT_GE(display.GetWidth(), 1024);
}

TEST_F(ShellMenuTest, ModeDeterminesTheAvailableOptions)
{
    struct Case {
        const char* name;
        std::uint32_t item; // index in the list
        bool hasOptions, hasBriefing, hasLevels;
        std::uint32_t squadSize;
    };
    constexpr Case kCases[] = {
        {"hunt", 2, true, false, true, 3},
        {"training", 5, false, false, false, 4},
        {"alone", 4, false, true, true, 1},
        {"campaign", 1, false, true, true, 4},
    };
    Get(kMainMenu).ClickComponent(1);
    UpdateUntil([this] { return IsOpen(kSinglePlayerMenu); });
    auto& panel = dynamic_cast<MissionSelectPanel&>(Get(kMissionSelectPanel));
    panel.GetChild(8)->Click();
    auto& squad = dynamic_cast<ShellPanel&>(Get(kSquadPanel));
    EXPECT_TRUE(squad.TakeRebuild()); // for the initially selected mission
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        panel.GetChild(10)->SetUserValue(3);
        panel.GetChild(1)->AsContainer()->ClickComponent(c.item);
        for (const std::uint32_t option : {9u, 10u, 11u, 12u}) {
            EXPECT_EQ(panel.GetChild(option)->IsVisible(), c.hasOptions);
        }
        EXPECT_EQ(Get(kSinglePlayerMenu).GetChild(3)->IsEnabled(), c.hasBriefing);
        EXPECT_EQ(panel.GetChild(7)->IsEnabled(), c.hasLevels);
        EXPECT_EQ(panel.GetChild(8)->IsEnabled(), c.hasLevels);
        EXPECT_EQ(panel.GetSquadSize(), c.squadSize);
        EXPECT_EQ(dynamic_cast<BFTable*>(panel.GetChild(2))->GetSelectedItem(), 0);
        EXPECT_TRUE(panel.GetChild(3)->IsVisible()); // the mission's picture
        EXPECT_FALSE(panel.FindChildByName("Empty")->IsVisible());
    }
    EXPECT_TRUE(squad.TakeRebuild());
    panel.GetChild(10)->AsContainer()->ClickComponent(2); // a larger squad
    EXPECT_TRUE(squad.TakeRebuild());
    EXPECT_EQ(panel.GetChild(8)->GetState(), BFButton::kSelectedState); // selected again after training
    EXPECT_EQ(dynamic_cast<BFTextComponent*>(panel.GetChild(4))->GetText(), "Old brickworks, Brimwall");

    panel.GetChild(1)->AsContainer()->ClickComponent(4);
    OzeDisplayMgr::Get()->SetDisplayMode(1280, 720);
    Update();
    EXPECT_EQ(panel.GetSquadSize(), 1u); // a new display size keeps the selection
}

TEST_F(ShellMenuTest, LastDifficultyIsPreselected)
{
    OzeDataMgr::Get()->GetUserProfile().mDifficultyLevel = UserProfile::kChallenge;
    Get(kMainMenu).ClickComponent(1);
    UpdateUntil([this] { return IsOpen(kSinglePlayerMenu); });
    auto& panel = dynamic_cast<MissionSelectPanel&>(Get(kMissionSelectPanel));
    EXPECT_EQ(panel.GetDifficulty(), UserProfile::kChallenge);
    panel.ClickComponent(7);
    EXPECT_EQ(OzeDataMgr::Get()->GetUserProfile().mDifficultyLevel, UserProfile::kNormal);
}

TEST_F(ShellMenuTest, NewestMissionIsPreselectedUntilThePlayerChoosesAnother)
{
    OzeDataMgr& data = *OzeDataMgr::Get();
    TestFolder::Write("data/campaignfile.xml", R"(<CampaignFile>
        <Campaign missionNumber="1" filename="m01.mis"/>
        <Campaign missionNumber="2" filename="m01.mis"/>
        <Campaign missionNumber="3" filename="m01.mis"/></CampaignFile>)");
    ASSERT_TRUE(data.LoadCampaignFile("campaignfile.xml"));
    OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(7, BFGameStateMgr::kAlone));
    constexpr int kCampaign = 0, kHunt = 1, kNoRow = -1;
    const struct {
        const char* name;
        int chosen, mode, clicked, won; // rows; `won` is a mission number
    } kVisits[] = {{"the first one", 0, kCampaign, kNoRow, 1},
                   {"after a win", 1, kCampaign, 1, 0},
                   {"after the newest was lost", 1, kHunt, 0, 0},
                   {"after a hunt", 1, kCampaign, 0, 1},
                   {"after an old one was won again", 0, kCampaign, kNoRow, 2},
                   {"after a win in a saved game", 2, kCampaign, kNoRow, 0}};
    for (const auto& visit : kVisits) {
        SCOPED_TRACE(visit.name);
        auto& panel = dynamic_cast<MissionSelectPanel&>(Get(kMissionSelectPanel));
        auto& list = dynamic_cast<BFTable&>(*panel.GetChild(2));
        const auto selectMode = [&panel](int mode) {
            dynamic_cast<BFDropDown&>(*panel.GetChild(1)).Select(std::size_t(mode));
            panel.HandleMessage(*BFGameMessage::Create(kMsgUiSelectionChanged, std::uint16_t(1)));
        };
        panel.Enter();
        selectMode(kCampaign); // as the hunt is still selected
        EXPECT_EQ(list.GetSelectedItem(), visit.chosen);
        EXPECT_EQ(panel.GetChoice().mNumber, visit.chosen + 1);
        selectMode(visit.mode);
        if (visit.clicked != kNoRow) {
            list.ClickComponent(std::uint32_t(visit.clicked));
        }
        SinglePlayerChoice& played = OzeRulesMgr::Get()->mChoice = panel.GetChoice();
        mRoot.UnloadShellScreens(); // as when the first mission starts
        if (visit.won != 0) {
            played.mNumber = visit.won;
            OzeScriptMgr::Get()->LoadScriptFromText({}); // resets the outcome
            OzeScriptMgr::Get()->DeclareOutcome(OzeScriptMgr::kComplete);
        }
    }
}

TEST_F(ShellMenuTest, BriefingOfAModsMissionMayLackPicturesAndTexts)
{
    constexpr std::uint32_t kBriefingPage = 2, kMapPage = 3, kPicture = 0;
    TestFolder::Write("data/campaignfile.xml", R"(<CampaignFile>
        <Campaign missionNumber="1" filename="m01.mis"/>
        <Campaign missionNumber="2" filename="patrols.mis"/></CampaignFile>)");
    ASSERT_TRUE(OzeDataMgr::Get()->LoadCampaignFile("campaignfile.xml"));
    for (const bool isOwn : {true, false}) {
        SCOPED_TRACE(isOwn);
        auto& missions = dynamic_cast<MissionSelectPanel&>(Get(kMissionSelectPanel));
        missions.Enter();
        EXPECT_EQ(missions.GetChoice().mNumber, isOwn ? 1 : 2);
        EXPECT_EQ(missions.GetChild(3)->IsVisible(), isOwn);
        for (const std::uint32_t page : {kBriefingPage, kMapPage}) {
            auto& shown = *Get(kBriefingPanel).GetChild(page)->AsContainer();
            shown.SetVisible(true);
            EXPECT_EQ(shown.GetChild(kPicture)->IsVisible(), isOwn);
            for (std::uint32_t line = 0; line < 5; ++line) {
                const BFComponent* const text = shown.GetChild(page == kMapPage ? line + 3 : line + 1);
                EXPECT_NE(dynamic_cast<const BFTextComponent*>(text)->GetText().IsEmpty(), isOwn);
            }
            shown.SetVisible(false);
        }
        missions.Leave();
        OzeDataMgr::Get()->GetUserProfile().SetMissionCompleted(0, 1); // unlocks the next one
    }
}

TEST_F(ShellMenuTest, CreditsReplaceTheWelcomeAfterTheLastMission)
{
    dynamic_cast<MainMenu&>(Get(kMainMenu)).ShowCreditsNext();
    mRoot.CloseAll();
    mRoot.OpenChild(&Get(kMainMenu), false);
    EXPECT_TRUE(Get(kCreditsPanel).IsVisible());
    EXPECT_FALSE(Get(kWelcomePanel).IsVisible());
}

TEST_F(ShellMenuTest, SavedGameThatCannotBeDeletedStaysListed)
{
    constexpr std::uint32_t kLoadGame = 3, kDelete = 6;
    OzeDataMgr& data = *OzeDataMgr::Get();
    OzeSaveGameHeader game;
    game.mFileName = "one.sav";
    data.AddSaveHeader(game);
    const std::string path = OzeStateMgr::Get()->GetSavePath("one.sav").GetText();
    std::filesystem::create_directories(path); // a folder, which isn't deleted as a file
    Get(kMainMenu).ClickComponent(kLoadGame);
    const auto tryToDelete = [this] {
        Get(kSaveGamePanel).ClickComponent(kDelete);
        Get(kQuestionBox).FindChildByName("Yes")->Click();
    };
    tryToDelete();
    EXPECT_EQ(data.GetSaveHeaders().size(), 1u);
    EXPECT_TRUE(Get(kMessageBox).IsVisible());
    std::filesystem::remove(path); // as another copy of the game might
    tryToDelete();
    EXPECT_TRUE(data.GetSaveHeaders().empty());
}

TEST_F(ShellMenuTest, DeletingSavedGamesSparesTheNewest)
{
    constexpr std::uint32_t kLoadGame = 3, kList = 0, kDelete = 6;
    OzeDataMgr& data = *OzeDataMgr::Get();
    for (const char* const file : {"1.sav", "2.sav", "3.sav", "4.sav"}) {
        OzeSaveGameHeader game;
        game.mFileName = file;
        data.AddSaveHeader(game);
    }
    Get(kMainMenu).ClickComponent(kLoadGame);
    Get(kSaveGamePanel).GetChild(kList)->AsContainer()->ClickComponent(0);
    for (int times = 0; times < 3; ++times) {
        Get(kSaveGamePanel).ClickComponent(kDelete);
        Get(kQuestionBox).FindChildByName("Yes")->Click();
    }
    ASSERT_EQ(data.GetSaveHeaders().size(), 1u);
    EXPECT_EQ(data.GetSaveHeaders()[0].mFileName, "4.sav");
}

TEST_F(ShellMenuTest, LongNamesSurviveSavingTheOptions)
{
    constexpr std::uint16_t kHostPanel = 47;
    constexpr std::uint32_t kSettings = 2, kGameName = 1, kPlayerName = 3;
    BFBaseOptions& options = *OzeStateMgr::Get()->GetOptions();
    const std::pair<BFComponent*, BFString*> kFields[] = {
        {Get(kHostPanel).GetChild(kSettings)->GetChild(kGameName), &options.mMultiplayer.mGameName},
        {Get(kOptionsMenu).GetChild(OptionsMenu::kMultiplayerTab)->GetChild(kPlayerName),
         &options.mMultiplayer.mPlayerName}};
    for (const auto& [field, option] : kFields) {
        field->SetText({});
        for (char letter = 'a'; letter <= 'z'; ++letter) {
            field->HandleMessage(*BFGameMessage::Create(kMsgUiCharacter, std::int32_t(letter), false));
        }
        const BFString typed = dynamic_cast<BFTextComponent*>(field)->GetText();
        EXPECT_GE(typed.GetLength(), 15);
        *option = typed;
        options.Save("data/options.xml");
        options.LoadAndValidate("data/options.xml");
        EXPECT_EQ(*option, typed);
    }
}

TEST_F(ShellMenuTest, EnterInATextFieldConfirmsThePage)
{
    constexpr std::uint32_t kTitle = 2, kPassword = 4;
    const auto type = [this](std::uint16_t screen, std::uint32_t field, std::int32_t character) {
        Update(); // enables the panel's buttons
        Get(screen).GetChild(field)->HandleMessage(*BFGameMessage::Create(kMsgUiCharacter, character, false));
    };
    auto& games = dynamic_cast<SaveGamePanel&>(Get(kSaveGamePanel));
    games.SetMode(SaveGamePanel::kSave);
    mRoot.OpenChild(&games, false);
    type(kSaveGamePanel, kTitle, 'a'); // replaces the suggested title
    EXPECT_EQ(dynamic_cast<BFTextComponent*>(games.GetChild(kTitle))->GetText(), "a");
    TestListener saved({kMsgGameSaved});
    type(kSaveGamePanel, kTitle, 13);
    EXPECT_EQ(saved.Take().size(), 1u);

    mRoot.OpenChild(&Get(kAccountPanel), false);
    Get(kAccountPanel).GetChild(kPassword)->SetText("secret");
    type(kAccountPanel, kPassword, 13);
    EXPECT_TRUE(Get(kQuestionBox).IsVisible()); // asks whether to accept the rules
}

TEST_F(ShellMenuTest, BrowsingAllMissionsKeepsTheSelection)
{
    constexpr std::uint32_t kAllMissions = 8, kBack = 3, kModes = 1, kReversedHunt = 3;
    Get(kMainMenu).ClickComponent(1);
    UpdateUntil([this] { return IsOpen(kSinglePlayerMenu); });
    auto& squad = dynamic_cast<SquadMemberBar&>(Get(kSquadPanel));
    auto& missions = dynamic_cast<MissionSelectPanel&>(Get(kMissionSelectPanel));
    missions.GetChild(kModes)->AsContainer()->ClickComponent(kReversedHunt);
    squad.FillFromMission();
    BFString& weapon = OzeSimulationMgr::Get()->GetSquadLoadout(1).mSlots[0].file;
    weapon = "um9.gun";
    Get(kSinglePlayerMenu).ClickComponent(kAllMissions);
    UpdateUntil([this] { return IsOpen(kMissionBrowser); });
    Get(kMissionBrowser).ClickComponent(kBack);
    UpdateUntil([this] { return IsOpen(kSinglePlayerMenu); });
    squad.FillFromMission();
    EXPECT_EQ(missions.GetChoice().mMission, "m01_th_rev.mis");
    EXPECT_EQ(weapon, "um9.gun");
}

TEST_F(ShellMenuTest, BrowserStartsTheSelectedMission)
{
    constexpr std::uint32_t kMaps = 0, kVariants = 1, kOthers = 2, kStart = 4, kFirstRow = 2;
    TestFolder::Write("data/mission/night.mis",
                      R"(<MissionFile><Shell SinglePlayerMissionType="Terrorist Hunt">
        <Name>Night Watch</Name></Shell></MissionFile>)");
    SampleFolder::Scan();
    OzeDataMgr::Get()->LoadUIMissionData();
    PostToLocalSlot(kMsgShowScreen, kMissionBrowser);
    UpdateUntil([this] { return IsOpen(kMissionBrowser); });
    BFContainer& browser = Get(kMissionBrowser);
    const auto getRow = [&](std::uint32_t list, std::uint32_t row) {
        return dynamic_cast<BFTextComponent*>(browser.GetChild(list)->GetChild(kFirstRow + row));
    };
    EXPECT_EQ(getRow(kMaps, 0)->GetText(), "The Yard");
    EXPECT_EQ(getRow(kMaps, 1)->GetText(), " "); // multiplayer maps aren't listed
    EXPECT_EQ(getRow(kVariants, 0)->GetText(), "Walled In");
    EXPECT_EQ(getRow(kVariants, 1)->GetText(), "Hunt");
    EXPECT_EQ(getRow(kOthers, 0)->GetText(), "Night Watch"); // listed here although it is a hunt
    const auto getLit = [&] {
        std::vector<std::string> lit;
        for (const std::uint32_t list : {kMaps, kVariants, kOthers}) {
            for (const std::uint32_t row : {0, 1}) {
                if (getRow(list, row)->GetState() == BFButton::kHighlightedState) {
                    lit.emplace_back(getRow(list, row)->GetText().View());
                }
            }
        }
        return lit; // a mission and its map
    };
    EXPECT_THAT(getLit(), testing::ElementsAre("The Yard", "Walled In"));
    getRow(kOthers, 0)->Click();
    EXPECT_THAT(getLit(), testing::ElementsAre("Night Watch"));
    getRow(kVariants, 1)->Click();
    EXPECT_THAT(getLit(), testing::ElementsAre("The Yard", "Hunt"));
    browser.GetChild(kStart)->Click();
    EXPECT_EQ(OzeRulesMgr::Get()->mChoice.mMission, "m01_th_nor.mis");
    EXPECT_EQ(OzeRulesMgr::Get()->mChoice.mNumber, 1);
    EXPECT_EQ(OzeDataMgr::Get()->GetCampaign().FindNumber("mod.mis"), 0);
}

} // namespace

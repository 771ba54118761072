#include "code/main/OzeInputMgr.h"

#include "code/main/TestFrames.h"
#include "code/main/TestGame.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/framework/BFInputDeviceMgr.h"
#include "common/code/framework/display/BFScreenRegion.h"
#include "platform/input/GamePadProbe.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

constexpr const char* kFile = "data/keys.xml";

struct FileCase {
    const char* name;
    const char* text; // null: no file
    int forwardKey;
    bool isKept; // the old file is kept as "keys.xml.damaged"
};

constexpr FileCase kFileCases[] = {
    {"missing", nullptr, kKeyW, false},
    {"incomplete", R"(<KeyMapping><Actions><bind action="forward" key1="key_i"/></Actions></KeyMapping>)",
     kKeyI, false},
    {"damaged", R"(<KeyMapping><Actions><bind action="forward" key1="key_i"/>)", kKeyW, true},
};

TEST(OzeInputMgr, EveryActionHasKeysDespiteABadFile)
{
    for (const FileCase& c : kFileCases) {
        SCOPED_TRACE(c.name);
        const SampleFolder folder;
        if (c.text) {
            TestFolder::Write(kFile, c.text);
        }
        const TestLog log;
        const TestGame game;
        EXPECT_EQ(TestLog::Take().find("couldn't load file keys.xml") != std::string::npos, c.isKept);
        KeyMapping saved;
        ASSERT_TRUE(saved.Load(kFile));
        for (const KeyMapping& mapping : {saved, OzeInputMgr::Get()->GetCurrentMapping()}) {
            std::int32_t key1 = 0, key2 = 0;
            EXPECT_TRUE(mapping.FindBinding(kMsgMoveForward, key1, key2));
            EXPECT_EQ(key1, c.forwardKey);
            EXPECT_TRUE(mapping.FindBinding(kMsgPerformAction, key1, key2));
            EXPECT_EQ(std::pair(key1, key2), std::pair(std::int32_t(kKeySpace), -1));
        }
        EXPECT_EQ(TestFolder::Read("data/keys.xml.damaged"), c.isKept ? c.text : "");
    }
}

// Keeps the last message with a given id.
class Ear {
public:
    explicit Ear(std::uint16_t id) : mId(id)
    {
        OzeMessageMgr::Get()->RegisterHandler(id, {this, &Ear::Hear});
    }
    ~Ear() { OzeMessageMgr::Get()->UnregisterHandler(mId, this); }
    Ear(const Ear&) = delete;
    Ear& operator=(const Ear&) = delete;

    std::int32_t GetInt(std::size_t index) const // -1 without a message
    {
        std::int32_t value = -1;
        if (mHeard) {
            mHeard->GetInt(index, value);
        }
        return value;
    }
    BFRef<BFGameMessage> mHeard;

private:
    void Hear(const BFGameMessage& message)
    {
        mHeard = BFGameMessage::Create(mId);
        mHeard->CopyPayloads(message);
    }
    std::uint16_t mId;
};

class OzeInputMgrTest : public testing::Test {
protected:
    OzeInputMgrTest()
    {
        SetMode(BFGameStateMgr::kAlone);
        OzeStateMgr::Get()->GetPlayer(0).mObjectID = kHuman;
        OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo(); // a match without players would end at once
        game.SetSlotTeam(OzeGameInfo::kCorvale, 0);
        game.mAllowRespawns = 1;
    }
    void SetMode(std::uint8_t mode) { OzeStateMgr::Get()->SetState(BFGameStateMgr::MakeState(7, mode)); }
    void Tap(int scanCode)
    {
        for (const bool down : {true, false}) {
            mGame.input.Key(scanCode, down);
            mGame.game.Update();
        }
    }

    void StartSplitScreen() const
    {
        OzeStateMgr::Get()->SetFlags(BFGameStateMgr::kSplitScreen, true);
        OzeStateMgr::Get()->GetPlayer(1).mObjectID = kSecond;
        SendLocalNotification(kInputOnFoot, 1);
    }

    static constexpr std::int32_t kHuman = 17, kSecond = 18;
    SampleFolder mFolder;
    TestFrames mFrames; // time stands still
    TestGame mGame;
};

constexpr int kEscape = 0x01, kT = 0x14, kY = 0x15, kW = 0x11, kG = 0x22, kSpace = 0x39; // scan codes

struct KeyCase {
    const char* name;
    std::uint8_t mode;
    std::int8_t context;
    int scanCode;
    std::vector<std::uint16_t> messages;
};

TEST_F(OzeInputMgrTest, KeyBindingsDependOnTheContext)
{
    constexpr std::uint8_t kAlone = BFGameStateMgr::kAlone, kClient = BFGameStateMgr::kClient;
    const KeyCase kCases[] = {
        {"walks while held", kAlone, kInputOnFoot, kW, {kMsgMoveForward, kMsgMoveForward}},
        {"nobody to chat with", kAlone, kInputOnFoot, kY, {}},
        {"chats", kClient, kInputOnFoot, kY, {kMsgChatToAll}},
        {"gives orders", kAlone, kInputOnFoot, kT, {kMsgOpenAdvancedOrders}},
        {"the squad holds while no go code is due",
         kAlone,
         kInputOnFoot,
         kG,
         {kMsgToggleSquadHold, kMsgToggleSquadHold}},
        {"no squad on the network", kClient, kInputOnFoot, kT, {}},
        {"holds the breath", kAlone, kInputScoped, kSpace, {kMsgHoldBreath, kMsgHoldBreath}},
        {"closes the order menu", kAlone, kInputOrderMenu, kSpace, {kMsgCloseOrderMenu}},
        {"captures a key", kAlone, kInputKeyCapture, kW, {kMsgCaptureKey}},
        {"gives up capturing", kAlone, kInputKeyCapture, kEscape, {kMsgUiKey}},
        {"types into the console", kAlone, kInputConsole, kW, {}},
        {"the dead can leave", kAlone, kInputDeathView, kEscape, {kMsgMenuKey, kMsgMenuKey}},
    };
    TestListener listener({kMsgMoveForward, kMsgChatToAll, kMsgOpenAdvancedOrders, kMsgHoldBreath,
                           kMsgPerformAction, kMsgCloseOrderMenu, kMsgCaptureKey, kMsgUiKey, kMsgGoCode,
                           kMsgToggleSquadHold, kMsgMenuKey});
    for (const KeyCase& c : kCases) {
        SCOPED_TRACE(c.name);
        SetMode(c.mode);
        SendLocalNotification(c.context);
        Tap(c.scanCode);
        EXPECT_EQ(listener.Take(), c.messages);
    }
}

TEST_F(OzeInputMgrTest, ObjectMessagesNeedAPlayerAndARunningGame)
{
    SendLocalNotification(kInputOnFoot);
    Ear ear(kMsgMoveForward);
    Tap(kW);
    EXPECT_EQ(ear.GetInt(0), kHuman);

    ear.mHeard = {};
    OzeStateMgr::Get()->PauseGame();
    Tap(kW);
    OzeStateMgr::Get()->ResumeGame();
    OzeStateMgr::Get()->GetPlayer(0).mObjectID = -1;
    Tap(kW);
    EXPECT_FALSE(ear.mHeard);
}

TEST_F(OzeInputMgrTest, ReleasedKeyEndsItsActionInAnyContext)
{
    constexpr int kShift = 0x2A;
    SendLocalNotification(kInputOnFoot);
    const Ear run(kMsgRun), breath(kMsgHoldBreath);
    const auto press = [this](int scanCode, bool down) {
        mGame.input.Key(scanCode, down);
        mGame.game.Update();
    };
    const auto isHeld = [](const Ear& ear) {
        bool isPressed = false;
        return ear.mHeard && ear.mHeard->Get(1, isPressed) && isPressed;
    };
    press(kShift, true);
    SendLocalNotification(kInputScoped); // this context has no key for running
    press(kSpace, true);
    EXPECT_TRUE(isHeld(run) && isHeld(breath));
    press(kShift, false);
    EXPECT_FALSE(isHeld(run));
    SendLocalNotification(kInputOnFoot);
    EXPECT_TRUE(isHeld(breath));
    press(kSpace, false);
    EXPECT_FALSE(isHeld(breath));
}

TEST_F(OzeInputMgrTest, ReleasingADirectionResumesTheOpposite)
{
    constexpr int kA = 0x1E, kD = 0x20;
    SendLocalNotification(kInputOnFoot);
    mGame.input.Key(kA, true);
    mGame.game.Update();
    for (const std::int8_t context : {kInputOnFoot, kInputOrderMenu}) { // the menu stops the player
        mGame.input.Key(kD, true);
        mGame.game.Update();
        SendLocalNotification(context);
        Ear left(kMsgStepLeft);
        mGame.input.Key(kD, false);
        mGame.game.Update();
        bool isPressed = false;
        EXPECT_EQ(left.mHeard && left.mHeard->Get(1, isPressed) && isPressed, context == kInputOnFoot);
    }
}

TEST_F(OzeInputMgrTest, KeysHeldInAMenuMoveThePlayerOnceItCloses)
{
    constexpr int kShift = 0x2A;
    SendLocalNotification(kInputOnFoot);
    mGame.input.Key(kW, true);
    mGame.game.Update();
    SendLocalNotification(kInputOrderMenu); // stops the player
    mGame.input.Key(kShift, true);
    mGame.game.Update();
    TestListener listener({kMsgMoveForward, kMsgRun});
    SendLocalNotification(kInputOnFoot);
    mGame.game.Update();
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgMoveForward, kMsgRun));
}

TEST_F(OzeInputMgrTest, KeyHeldBeforeTheMissionMovesThePlayerAtItsStart)
{
    PostToLocalSlot(kMsgBlockGameInput, true);
    mGame.input.Key(kW, true);
    mGame.game.Update();
    SendLocalNotification(kInputOnFoot);
    PostToLocalSlot(kMsgBlockGameInput, false);
    TestListener listener({kMsgMoveForward});
    mGame.game.Update(); // reads which keys are held
    mGame.game.Update();
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgMoveForward));
}

TEST_F(OzeInputMgrTest, ButtonHeldWhenAMenuOpensClicksNothing)
{
    SendLocalNotification(kInputOnFoot);
    const Ear click(kMsgUiPrimaryUp);
    for (const bool isInMenu : {false, true}) {
        mGame.input.Button(SDL_BUTTON_LEFT, true);
        mGame.game.Update();
        SendLocalNotification(kInputOrderMenu);
        mGame.input.Button(SDL_BUTTON_LEFT, false);
        mGame.game.Update();
        EXPECT_EQ(bool(click.mHeard), isInMenu);
    }
}

TEST_F(OzeInputMgrTest, OnlyAKeyPressedDuringAMovieSkipsIt)
{
    const Ear skip(kMsgSkipMovie);
    SendLocalNotification(kInputOnFoot);
    mGame.input.Key(kSpace, true);
    mGame.game.Update();
    SendLocalNotification(kInputMovie);
    mGame.game.Update();
    mGame.input.Key(kSpace, false);
    mGame.game.Update();
    EXPECT_FALSE(skip.mHeard);
    Tap(kSpace);
    EXPECT_TRUE(skip.mHeard);
}

TEST_F(OzeInputMgrTest, SpaceOpensTheOrderMenuWhileItsPromptIsShown)
{
    SendLocalNotification(kInputOnFoot);
    TestListener listener({kMsgPerformAction, kMsgOpenOrderMenu});
    PostToLocalSlot(kMsgShowOrderPrompt);
    Tap(kSpace);
    EXPECT_EQ(listener.Take(), std::vector<std::uint16_t>{kMsgOpenOrderMenu});
    PostToLocalSlot(kMsgClearOrderPrompt);
    Tap(kSpace);
    EXPECT_EQ(listener.Take().size(), 2u);

    mGame.input.Key(kSpace, true);
    mGame.game.Update();
    PostToLocalSlot(kMsgShowOrderPrompt); // the opening door has moved out of reach
    mGame.input.Key(kSpace, false);
    mGame.game.Update();
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgPerformAction, kMsgPerformAction));
}

TEST_F(OzeInputMgrTest, SecondPlayerOfASplitScreenHasAGamePad)
{
    const GamePadProbe pad;
    const auto tap = [&](SDL_GameControllerButton button) {
        for (const bool down : {true, false}) {
            pad.Button(button, down);
            mGame.game.Update();
        }
    };
    StartSplitScreen();
    SendLocalNotification(kInputScoped); // only affects the first player
    const Ear action(kMsgPerformAction), side(kMsgStickSide), orders(kMsgOpenOrderMenu);
    tap(SDL_CONTROLLER_BUTTON_A);
    EXPECT_EQ(action.GetInt(0), kSecond);
    pad.Stick(SDL_CONTROLLER_AXIS_LEFTX, -1);
    mGame.game.Update();
    EXPECT_EQ(std::pair(side.GetInt(0), side.GetInt(1)), std::pair(kSecond, -1000));
    pad.Stick(SDL_CONTROLLER_AXIS_LEFTX, 0);
    mGame.game.Update();
    EXPECT_EQ(side.GetInt(1), 0);

    for (const bool types : {true, false}) { // whether the first player types into the console
        PostToLocalSlot(kMsgBlockGameInput, types);
        SendLocalNotification(types ? kInputConsole : kInputOnFoot);
        pad.Stick(SDL_CONTROLLER_AXIS_LEFTX, types ? 1 : 0);
        mGame.game.Update();
        EXPECT_EQ(side.GetInt(1), types ? 1000 : 0);
    }
    PostToLocalSlot(kMsgShowOrderPrompt, 1, 1u, 1);
    tap(SDL_CONTROLLER_BUTTON_A);
    EXPECT_EQ(orders.GetInt(0), 1);
    SendLocalNotification(kInputOrderMenu, 1);
    tap(SDL_CONTROLLER_BUTTON_DPAD_DOWN);
    tap(SDL_CONTROLLER_BUTTON_A);
    EXPECT_THAT(OzeInputMgr::Get()->GetPad().TakeMenuSteps(), ElementsAre(1, 0));
}

struct PushCase {
    float side, ahead;
    bool runs;
};

constexpr PushCase kPushCases[] = {
    {0, 0.8f, false}, {0, 0.9f, true},    {0, 0.8f, true}, // hysteresis
    {0, 0.6f, false}, {0.7f, 0.7f, true}, {0.2f, 0.2f, false},
};

TEST_F(OzeInputMgrTest, GamePadPlayerRunsWhileTheStickIsPushedFar)
{
    const GamePadProbe pad;
    StartSplitScreen();
    for (const bool alwaysRuns : {false, true}) { // the first player's option, which must not matter
        OzeStateMgr::Get()->mIsRunToggled = alwaysRuns;
        for (const auto& [side, ahead, runs] : kPushCases) {
            const Ear run(kMsgRun);
            pad.Stick(SDL_CONTROLLER_AXIS_LEFTX, side);
            pad.Stick(SDL_CONTROLLER_AXIS_LEFTY, -ahead);
            mGame.game.Update();
            bool isPressed = false;
            EXPECT_TRUE(run.mHeard && run.mHeard->Get(1, isPressed));
            EXPECT_EQ(isPressed != alwaysRuns, runs) << side << ", " << ahead;
        }
    }
}

TEST_F(OzeInputMgrTest, GamePadOnlyGivesSquadOrdersOutsideMatches)
{
    const GamePadProbe pad;
    StartSplitScreen();
    TestListener listener({kMsgToggleSquadHold, kMsgOpenAdvancedOrders});
    for (const std::uint8_t mode : {BFGameStateMgr::kAlone, BFGameStateMgr::kHost}) {
        SetMode(mode);
        for (const bool down : {true, false}) {
            pad.Button(SDL_CONTROLLER_BUTTON_BACK, down);
            pad.Button(SDL_CONTROLLER_BUTTON_LEFTSTICK, down);
            mGame.game.Update();
        }
        EXPECT_EQ(listener.Take().size(), mode == BFGameStateMgr::kAlone ? 3u : 0u);
    }
}

TEST_F(OzeInputMgrTest, PadTurnRateDoesNotDependOnTheFrameRate)
{
    const GamePadProbe pad;
    StartSplitScreen();
    const Ear look(kMsgMouseLookX);
    pad.Stick(SDL_CONTROLLER_AXIS_RIGHTX, 0.35f);
    std::int32_t turns[2] = {};
    constexpr std::uint32_t kFrames[] = {7, 49};
    for (int i = 0; i < 2; ++i) {
        for (std::uint32_t time = 0; time < 980; time += kFrames[i]) {
            TestFrames::Pass(kFrames[i]);
            mGame.game.Update();
            turns[i] += look.GetInt(1);
        }
    }
    EXPECT_GT(turns[0], 20);
    EXPECT_NEAR(turns[0], turns[1], 2);
}

TEST_F(OzeInputMgrTest, TremblingFingerOnTheTriggerFiresOnce)
{
    const GamePadProbe pad;
    StartSplitScreen();
    TestListener shots({kMsgFireWeapon});
    for (const float pull : {-1.0f, -0.3f, -0.4f, -0.3f}) { // a third of the way is -0.33
        pad.Stick(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, pull);
        mGame.game.Update();
    }
    EXPECT_THAT(shots.Take(), ElementsAre(kMsgFireWeapon));
}

TEST_F(OzeInputMgrTest, GamePadPlayerLeansAgainAfterAMenu)
{
    const GamePadProbe pad;
    StartSplitScreen();
    SendLocalNotification(kInputOnFoot);
    pad.Button(SDL_CONTROLLER_BUTTON_DPAD_LEFT, true);
    mGame.game.Update();
    TestListener listener({kMsgPeekLeft});
    mGame.game.Update();
    EXPECT_TRUE(listener.Take().empty());
    for (const bool isOwn : {false, true}) { // the first player's pause, then the second one's order menu
        SendLocalNotification(isOwn ? kInputAdvancedOrders : kInputMenu, isOwn);
        mGame.game.Update();
        SendLocalNotification(kInputOnFoot, isOwn);
        mGame.game.Update();
        EXPECT_THAT(listener.Take(), ElementsAre(kMsgPeekLeft));
    }
    PostToLocalSlot(kMsgStopControlledObjects, std::int32_t(-1)); // e.g. the first player's menu in a match
    mGame.game.Update();
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgPeekLeft));
}

TEST_F(OzeInputMgrTest, GamePadButtonReleasedDuringAPauseEndsItsActionAfterwards)
{
    const GamePadProbe pad;
    StartSplitScreen();
    pad.Button(SDL_CONTROLLER_BUTTON_A, true);
    mGame.game.Update();
    TestListener listener({kMsgPerformAction});
    OzeStateMgr::Get()->PauseGame();
    pad.Button(SDL_CONTROLLER_BUTTON_A, false);
    mGame.game.Update();
    EXPECT_TRUE(listener.Take().empty());
    OzeStateMgr::Get()->ResumeGame();
    mGame.game.Update();
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgPerformAction));
}

TEST_F(OzeInputMgrTest, GamePadOnlyFiresDuringTheMission)
{
    const GamePadProbe pad;
    StartSplitScreen();
    TestListener shots({kMsgFireWeapon});
    for (const bool hasEnded : {false, true}) {
        if (hasEnded) {
            PostToLocalSlot(kMsgSetGameState,
                            BFGameStateMgr::MakeState(BFGameStateMgr::kTypeEnded, BFGameStateMgr::kAlone));
        }
        for (const float pull : {-1.0f, 1.0f, -1.0f}) {
            pad.Stick(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, pull);
            mGame.game.Update();
        }
        EXPECT_EQ(shots.Take().empty(), hasEnded);
    }
}

TEST_F(OzeInputMgrTest, ClicksCarryThePointersPositionInItsRegion)
{
    SendLocalNotification(kInputMenu);
    BFScreenRegion::Set(100, 100, 300, 200);
    mGame.input.Move(5000, -5000);
    mGame.game.Update();
    mGame.input.Move(-10, 5);
    mGame.game.Update();
    const Ear ear(kMsgUiPrimaryDown);
    mGame.input.Button(SDL_BUTTON_LEFT, true);
    mGame.game.Update();
    mGame.input.Button(SDL_BUTTON_LEFT, false);
    EXPECT_EQ(std::pair(ear.GetInt(0), ear.GetInt(1)), std::pair(290, 105));
}

TEST_F(OzeInputMgrTest, SticksHaveADeadZone)
{
    SendLocalNotification(kInputOnFoot);
    OzeInputMgr::Get()->RebindAction(kMsgMoveForward, kMsgMouseLookX,
                                     kBindStick | kBindSendValue | kBindPressOnly);
    const Ear ear(kMsgMouseLookX);
    Tap(kW);
    EXPECT_EQ(ear.GetInt(0), 128 - 50);
}

TEST_F(OzeInputMgrTest, KeysAreIgnoredWhileAnotherProgramHasTheFocus)
{
    SetMode(BFGameStateMgr::kClient); // a match continues without the focus
    SendLocalNotification(kInputOnFoot);
    TestListener listener({kMsgMoveForward, kMsgStopPlayerInput, kMsgMenuKey});
    const auto activate = [](bool on) { PostToLocalSlot(kMsgWindowActivation, on); };
    activate(false);
    Tap(kW);
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgStopPlayerInput));
    for (const int key : {kW, kEscape}) { // keys already held when the window returns aren't new presses
        mGame.input.Key(key, true);
    }
    activate(true);
    mGame.game.Update();
    SendLocalNotification(kInputMenu); // releasing Escape here opens a menu
    mGame.input.Key(kEscape, false);
    mGame.game.Update();
    SendLocalNotification(kInputOnFoot);
    mGame.input.Key(kW, false);
    mGame.game.Update();
    EXPECT_THAT(listener.Take(), ElementsAre(kMsgMoveForward, kMsgMoveForward)); // walked on, then stopped
    Tap(kW);
    EXPECT_EQ(listener.Take().size(), 2u);

    SetMode(BFGameStateMgr::kAlone);
    PostToLocalSlot(kMsgStartPlay);
    activate(false);
    EXPECT_THAT(listener.Take(), testing::Contains(kMsgMenuKey)) << "single player is paused";
}

} // namespace

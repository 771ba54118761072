#include "common/code/ui/HUDConsolePanel.h"

#include "code/main/MainLoop.h"
#include "code/main/TestGame.h"
#include "code/shell/ShellRoot.h"
#include "common/code/core/BFConsole.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/ui/BFEditField.h"
#include "common/code/ui/TestInterface.h"

#include <gmock/gmock.h>

namespace {

class HUDConsolePanelTest : public testing::Test {
protected:
    HUDConsolePanelTest()
    {
        OzeStateMgr::Create();
        BFConsole::Get().Initialize();
        mPanel->AddChild(BFRef<BFComponent>::Take(new BFComponent));
        mPanel->AddChild(BFRef<BFComponent>::Take(mInput));
        for (BFLabel*& line : mLines) {
            line = new BFLabel;
            mPanel->AddChild(BFRef<BFComponent>::Take(line));
        }
    }
    ~HUDConsolePanelTest() override
    {
        BFConsole::Get().Shutdown();
        OzeStateMgr::Destroy();
    }
    void Send(std::uint16_t id, int code) { mPanel->HandleMessage(*BFGameMessage::Create(id, code, true)); }
    void Enter(const char* line)
    {
        mInput->SetText(line);
        Send(kMsgUiKey, kReturn);
    }
    BFString GetNewestLine()
    {
        mPanel->UpdateScreenRect();
        return mLines.back()->GetText();
    }

    static constexpr int kReturn = 13, kPageUp = 33, kPageDown = 34, kUp = 38, kDown = 40;

    TestInterface mTest;
    BFScreen mRoot;
    BFRef<HUDConsolePanel> mPanel = BFRef<HUDConsolePanel>::Take(new HUDConsolePanel);
    BFEditField* mInput = new BFEditField;
    std::array<BFLabel*, 5> mLines = {};
};

TEST_F(HUDConsolePanelTest, RunsCommandsAndKeepsAHistory)
{
    Enter("echo first");
    EXPECT_EQ(GetNewestLine(), "> first");
    Enter("echo second");
    Enter("");
    EXPECT_EQ(GetNewestLine(), "> second");
    Send(kMsgUiKey, kPageUp);
    int oldest = 1; // there may be fewer lines than a page has
    while (oldest < 5 && BFConsole::Get().GetLine(oldest + 1)) {
        ++oldest;
    }
    EXPECT_EQ(GetNewestLine(), BFString("> ") + BFConsole::Get().GetLine(oldest));

    const std::pair<int, const char*> kSteps[] = {{kUp, "echo second"}, {kUp, "echo first"},
                                                  {kUp, "echo first"},  {kDown, "echo second"},
                                                  {kDown, ""},          {kDown, "echo first"}};
    for (const auto& [key, line] : kSteps) {
        Send(kMsgUiKey, key);
        EXPECT_EQ(mInput->GetText(), line);
    }

    for (int i = 0; i < 30; ++i) {
        Send(kMsgUiKey, kPageUp);
    }
    for (int i = 0; i < 30 && GetNewestLine() != "> second"; ++i) {
        Send(kMsgUiKey, kPageDown);
    }
    EXPECT_EQ(GetNewestLine(), "> second") << "page down must lead back to the end";
    Send(kMsgUiKey, kPageUp);
    Enter("echo third");
    EXPECT_EQ(GetNewestLine(), "> third");
    for (int i = 0; i < 23; ++i) {
        Enter("echo more");
    }
    EXPECT_STREQ(BFConsole::Get().GetLine(1), "Command History Reset");
    Send(kMsgUiKey, kUp);
    Send(kMsgUiKey, kUp);
    EXPECT_EQ(mInput->GetText(), "echo more");
}

TEST_F(HUDConsolePanelTest, ToggleKeyClosesItOnEveryKeyboardLayout)
{
    constexpr int kToggleKey = 192, kKeyA = 'A';
    TestListener listener({kMsgToggleConsole});
    for (const int written : {'`', '^', '\\'}) {
        mPanel->SetVisible(true);
        for (const int event : {kMsgUiKeyDown, kMsgUiKeyDown, kMsgUiKey}) { // held briefly
            Send(std::uint16_t(event), kToggleKey);
            Send(kMsgUiCharacter, written);
        }
        Send(kMsgUiKeyDown, kKeyA);
        Send(kMsgUiCharacter, 'a');
        EXPECT_EQ(mInput->GetText(), "a");
        EXPECT_TRUE(listener.Take().empty());
        Send(kMsgUiKeyDown, kToggleKey);
        EXPECT_EQ(listener.Take().size(), 1u);
    }
}

TEST(Console, BlocksPlayerInputWhileOpen)
{
    constexpr int kBackquote = 0x29, kEnter = 0x1C, kEscape = 0x01, kW = 0x11; // scan codes
    const SampleFolder folder;
    const TestGame game;
    const auto draw = [&game] {
        game.game.Update();
        win::Event event;
        while (win::PeekMessage(event)) {
            MainWndProc(event);
        }
    };
    const auto press = [&](int key, const char* character = "") {
        game.input.Key(key, true);
        game.input.Write(character);
        draw();
        game.input.Key(key, false);
        draw();
    };
    OzeStateMgr::Get()->SetState(
        BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kAlone));
    OzeStateMgr::Get()->GetPlayer(0).mObjectID = 17;
    SendLocalNotification(kInputOnFoot);
    const BFComponent& console = *ShellRoot::Get()->GetChild(ShellRoot::kConsole);
    TestListener listener({kMsgStopPlayerInput, kMsgMoveForward});

    press(kBackquote, "`");
    EXPECT_TRUE(console.IsVisible());
    EXPECT_THAT(listener.Take(), testing::ElementsAre(kMsgStopPlayerInput));
    press(kW, "echo a line as long as ");
    press(kW, "those that lead a server");
    press(kEnter);
    EXPECT_STREQ(BFConsole::Get().GetLine(0), "a line as long as those that lead a server");
    press(kBackquote, "`");
    EXPECT_FALSE(console.IsVisible());
    press(kBackquote, "`");
    EXPECT_TRUE(console.IsVisible());
    press(kEscape);
    EXPECT_FALSE(console.IsVisible());
    listener.Take();
    draw();
    press(kW);
    EXPECT_EQ(listener.Take().size(), 2u);
}

} // namespace

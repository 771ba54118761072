#include "code/main/MainLoop.h"

#include "code/main/TestGame.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/player/CharacterEditPanel.h"
#include "common/code/framework/BFKeyCode.h"

#include <csignal>

namespace {

class MainLoopTest : public testing::Test {
protected:
    SampleFolder mFolder;
    TestGame mGame;
};

// Quits when a key message arrives.
class KeyListener {
public:
    KeyListener() { OzeMessageMgr::Get()->RegisterHandler(kMsgUiKey, {this, &KeyListener::HandleKey}); }

    std::int32_t mKey = 0;

private:
    void HandleKey(const BFGameMessage& message)
    {
        message.Read(mKey);
        PostToLocalSlot(kMsgQuit, true);
    }
};

TEST_F(MainLoopTest, PostsKeysAndEndsAtAQuitMessage)
{
    KeyListener listener;
    mGame.input.Key(0xC8, true);
    RunMainLoop(mGame.game);
    EXPECT_EQ(listener.mKey, kKeyUp);
    mGame.input.Key(0xC8, false);
}

TEST_F(MainLoopTest, ClosingTheWindowLeavesTheMissionAndQuits)
{
    TestListener listener({kMsgReturnToShell, kMsgQuit});
    mGame.input.Window(SDL_WINDOWEVENT_CLOSE);
    RunMainLoop(mGame.game);
    EXPECT_EQ(listener.Take(), (std::vector<std::uint16_t>{kMsgReturnToShell, kMsgQuit}));
    EXPECT_FALSE(mGame.game.IsRunning());
}

TEST_F(MainLoopTest, ClosingTheWindowOverAnUnsavedCharacterAsksOnce)
{
    constexpr std::uint32_t kName = 1;
    auto& editor =
        dynamic_cast<CharacterEditPanel&>(*ShellRoot::Get()->GetChild(ShellRoot::kCharacterEditPanel));
    ShellRoot::Get()->OpenChild(&editor, false);
    editor.NewCharacter();
    editor.GetChild(kName)->SetText("Rook");
    for (const bool isQuitting : {false, true}) {
        mGame.input.Window(SDL_WINDOWEVENT_CLOSE);
        bool quits = false;
        for (win::Event event; win::PeekMessage(event);) {
            MainWndProc(event);
            quits |= event.message == win::WM_QUIT;
        }
        EXPECT_EQ(quits, isQuitting);
    }
}

TEST_F(MainLoopTest, TerminationSignalEndsTheLoop)
{
    std::raise(SIGTERM);
    RunMainLoop(mGame.game);
    EXPECT_FALSE(mGame.game.IsRunning());
}

TEST_F(MainLoopTest, WindowMessagesReachTheRunningGame)
{
    TestListener listener({kMsgWindowFocus, kMsgWindowActivation, kMsgUiCharacterTyped});
    const auto send = [] {
        for (const win::Message message : {win::WM_KILLFOCUS, win::WM_ACTIVATEAPP, win::WM_CHAR}) {
            MainWndProc({nullptr, message, 'a', 1});
        }
    };
    send();
    EXPECT_EQ(listener.Take(),
              (std::vector<std::uint16_t>{kMsgWindowFocus, kMsgWindowActivation, kMsgUiCharacterTyped}));
    mGame.game.Stop();
    send();
    EXPECT_TRUE(listener.Take().empty());
}

} // namespace

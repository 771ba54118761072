#include "code/main/MainLoop.h"

#include "code/main/OzeGameMgr.h"
#include "code/shell/ShellHelpers.h"
#include "code/shell/ShellPanel.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/OzeUIMgr.h"
#include "platform/window/Window.h"

namespace {

void Quit(OzeGameMgr& game)
{
    PostToLocalSlot(kMsgReturnToShell, std::uint16_t(ShellRoot::kMainMenu)); // leaves the mission first
    PostToLocalSlot(kMsgQuit, true);
    game.Stop();
}

// Asks before an unsaved character is lost. Closing the window again quits.
bool AsksToLoseChanges()
{
    ShellRoot* const root = ShellRoot::Get(); // null on a server
    const auto* const editor =
        root ? dynamic_cast<ShellPanel*>(root->GetChild(ShellRoot::kCharacterEditPanel)) : nullptr;
    const BFComponent* const question = editor ? root->FindChildByName("QuestionBox") : nullptr;
    if (!question || question->IsVisible() || !editor->IsVisible() || !editor->IsChanged()) {
        return false;
    }
    AskToLoseChanges(editor->GetId(), &win::PostQuitMessage);
    return true;
}

} // namespace

void RunMainLoop(OzeGameMgr& game)
{
    while (game.IsRunning()) {
        game.Update();
        win::Event event;
        while (win::PeekMessage(event)) {
            MainWndProc(event);
            if (event.message == win::WM_QUIT) {
                Quit(game);
                break;
            }
        }
    }
}

void MainWndProc(const win::Event& event)
{
    const bool isOfPlayer = event.window != nullptr; // null if the system ends the program
    if (event.message == win::WM_DESTROY && !(isOfPlayer && AsksToLoseChanges())) {
        win::PostQuitMessage();
    }
    if (!OzeGameMgr::Instance()->IsRunning()) {
        return;
    }
    OzeUIMgr::Get()->HandleWindowMessage(event);
    switch (event.message) {
    case win::WM_SETFOCUS:
        PostToLocalSlot(kMsgWindowFocus, true);
        break;
    case win::WM_KILLFOCUS:
        PostToLocalSlot(kMsgWindowFocus, false);
        break;
    case win::WM_ACTIVATEAPP:
        PostToLocalSlot(kMsgWindowActivation, event.wParam != 0);
        break;
    case win::WM_CHAR:
        PostToLocalSlot(kMsgUiCharacterTyped, std::int8_t(event.wParam));
        break;
    default:
        break;
    }
}

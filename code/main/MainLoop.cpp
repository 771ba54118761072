#include "code/main/MainLoop.h"

#include "code/main/OzeGameMgr.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/OzeUIMgr.h"
#include "platform/window/Window.h"

namespace {

void Quit(OzeGameMgr& game)
{
    PostToLocalSlot(kMsgReturnToShell, std::uint16_t(ShellRoot::kMainMenu)); // out of a mission
    PostToLocalSlot(kMsgQuit, true);
    game.Stop();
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
    if (event.message == win::WM_DESTROY) {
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

#include "code/shell/multiplayer/LeaveMatch.h"

#include "code/network/OzeNetworkMgr.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

void AskToLeaveMatch(std::uint16_t owner, void (*leave)())
{
    constexpr std::uint32_t kQuestion = TextId(104, 103);
    ShellRoot::Get()->ShowQuestionBox({.text = BFStrMgr::Get()->GetString(kQuestion),
                                       .owner = owner,
                                       .onYes = [leave](BFDialogBox&) { leave(); }});
}

void LeaveMultiplayerGame()
{
    constexpr std::int16_t kPlayerLeaves = 15;
    if (BFGameStateMgr::Get()->IsClient()) {
        PostToLocalSlot(kMsgDropMachine, std::int8_t(GetLocalMachine()), kPlayerLeaves);
    }
    DispatchMessageToLocal(kMsgReturnToShell, OzeNetworkMgr::Get()->GetReturnScreen());
}

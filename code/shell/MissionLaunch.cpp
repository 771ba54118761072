#include "code/shell/MissionLaunch.h"

#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

void LaunchMission()
{
    using State = BFGameStateMgr;
    constexpr std::uint32_t kStart = State::MakeState(State::kTypeSynchronizing, State::kAlone),
                            kDetails = 0xFFFF;
    BFClockMgr::Get()->Notify(0); // the menus may have been open for days, and late times are less precise
    State::Get()->PushState();
    DispatchMessageToLocal(kMsgSetGameState, kStart | (State::Get()->GetStateValue() & kDetails));
}

void LoadSavedGame(BFString file, std::uint16_t owner)
{
    if (OzeStateMgr::Get()->LoadGame(file)) {
        OzeStateMgr::Get()->EnterLoadedGame();
    } else {
        ShellRoot::Get()->ShowMessageBox(OzeStateMgr::Get()->TakeLoadFailure(), owner);
    }
}

#include "code/shell/MissionLaunch.h"

#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

void LaunchMission()
{
    using State = BFGameStateMgr;
    constexpr std::uint32_t kStart = State::MakeState(State::kTypeSynchronizing, State::kAlone),
                            kDetails = 0xFFFF;
    State::Get()->PushState();
    DispatchMessageToLocal(kMsgSetGameState, kStart | (State::Get()->GetStateValue() & kDetails));
}

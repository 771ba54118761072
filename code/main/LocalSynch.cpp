#include "code/main/LocalSynch.h"

#include "common/code/framework/OzeMessageMgr.h"

int LocalSynch::InitHandlers()
{
    static constexpr BFHandlerRow<LocalSynch> kRows[] = {{kMsgStartMasterSynch, &LocalSynch::HandleStart}};
    return RegisterHandlers(*this, kRows);
}

void LocalSynch::HandleStart(const BFGameMessage& message)
{
    std::uint8_t team = 0, mask = 0;
    std::uint32_t cookie = 0;
    if (message.Get(0, team) && message.Get(1, mask) && message.Get(2, cookie)) {
        DispatchMessageToLocal(kMsgMasterSynchDone, std::int32_t(team), cookie, std::int64_t(0));
    }
}

#include "code/shell/hud/HUDCounterLine.h"

#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

const BFHandlerRow<HUDCounterLine> HUDCounterLine::kRows[] = {
    {kMsgSetCounter, &HUDCounterLine::HandleCounter},
    {kMsgResetMission, &HUDCounterLine::HandleResetMission},
};

void HUDCounterLine::Subscribe()
{
    HUDPanel::Subscribe();
    RegisterHandlers(*this, kRows);
}

void HUDCounterLine::Unsubscribe()
{
    HUDPanel::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void HUDCounterLine::HandleCounter(const BFGameMessage& message)
{
    if (std::int32_t kind = 0, value = 0; message.Read(kind, value)) {
        mCount = value < 0 ? mCount - 1 : value; // a negative value subtracts one
    }
}

void HUDCounterLine::Refresh()
{
    constexpr std::uint32_t kOpponents = TextId(103, 194);
    ShowText(0, BFStrMgr::Get()->GetString(kOpponents) + " : " + std::to_string(mCount));
}

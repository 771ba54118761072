#include "code/shell/hud/HUDStatusLine.h"

#include "common/code/ui/BFStrMgr.h"

void HUDStatusLine::Refresh()
{
    constexpr std::uint32_t kOnLadder = TextId(103, 232);
    ShowText(0, BFStrMgr::Get()->GetString(kOnLadder));
}

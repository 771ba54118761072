#include "code/shell/hud/HUDItemDisplay.h"

#include "code/shell/ClockText.h"

void HUDItemDisplay::Refresh()
{
    const auto& item = GetStatus().item;
    ChangeTexture(item.picture, true);
    if (!GetStatus().human) {
        ShowText(0, " ");
    } else if (item.fuse >= 0) {
        ShowText(0, GetClockText(int(item.fuse), 1));
    } else {
        ShowText(0, std::to_string(item.count));
    }
}

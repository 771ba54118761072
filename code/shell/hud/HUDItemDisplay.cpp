#include "code/shell/hud/HUDItemDisplay.h"

void HUDItemDisplay::Refresh()
{
    const auto& item = GetStatus().item;
    ChangeTexture(item.picture, true);
    if (!GetStatus().human) {
        ShowText(0, " ");
    } else if (item.fuse >= 0) {
        const int seconds = int(item.fuse);
        ShowText(0,
                 BFString(std::to_string(seconds / 60)) + ":" + BFString::FormatZeroPadded(seconds % 60, 2));
    } else {
        ShowText(0, std::to_string(item.count));
    }
}

#pragma once

#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFEquipIcon.h"

// Shows the equipment in the four slots of a load-out. Its screen links the icons to it.
class BFSlotButton : public BFButton {
public:
    void LinkIcon(std::size_t slot, BFComponent* icon) { mIcons[slot] = icon; }
    void SetIcon(std::size_t slot, const BFString& item)
    {
        if (mIcons[slot]) {
            ShowEquipIcon(*mIcons[slot], slot, item);
        }
    }

private:
    std::array<BFRef<BFComponent>, 4> mIcons;
};

#pragma once

#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFEquipIcon.h"

// Shows one piece of equipment, and something about it on top, on icons that its screen links to it.
class BFEquipButton : public BFButton {
public:
    void LinkIcons(BFComponent* icon, BFComponent* overlay) { mIcon = icon, mOverlay = overlay; }
    void SetIcon(const BFString& item, std::size_t slot) // the slot that it is for
    {
        if (mIcon) {
            ShowEquipIcon(*mIcon, slot, item);
        }
    }
    void SetOverlay(const BFString& item) // hidden when it has no picture
    {
        if (mOverlay) {
            const bool isKnown = HasEquipIcon(item);
            mOverlay->SetVisible(isKnown);
            if (isKnown) {
                mOverlay->ChangeTexture(item, true);
            }
        }
    }

private:
    BFRef<BFComponent> mIcon, mOverlay;
};

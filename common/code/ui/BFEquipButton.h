#pragma once

#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFEquipIcon.h"

// Shows a piece of equipment on one icon and an overlay on a second one. Its screen links the icons to it.
class BFEquipButton : public BFButton {
public:
    void LinkIcons(BFComponent* icon, BFComponent* overlay) { mIcon = icon, mOverlay = overlay; }
    void SetIcon(const BFString& item, std::size_t slot) // the slot selects the placeholder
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

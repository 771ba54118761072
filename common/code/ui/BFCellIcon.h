#pragma once

#include "common/code/ui/BFLabel.h"

// A table row that also shows a picture of its item.
class BFCellIcon : public BFLabel {
public:
    void UpdateScreenRect() override;

    // An attachment's key is its number, plus 256 for a secondary gun. Null if there is no picture.
    static const char* GetAttachmentPicture(std::uint32_t key);
};

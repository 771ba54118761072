#pragma once

#include "common/code/ui/BFLabel.h"

// A row of a table that shows the picture of its item too.
class BFCellIcon : public BFLabel {
public:
    void UpdateScreenRect() override;

    // By the key of its row: the attachment, and 256 for a secondary gun. Null when there is none.
    static const char* GetAttachmentPicture(std::uint32_t key);
};

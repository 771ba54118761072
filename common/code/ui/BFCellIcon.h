#pragma once

#include "common/code/ui/BFLabel.h"

// A row of a table that shows the picture of its item too.
class BFCellIcon : public BFLabel {
public:
    void UpdateScreenRect() override;
};

#pragma once

#include "common/code/ui/BFContainer.h"

// A picture with clickable children that aren't drawn.
class BFStaticPanel : public BFContainer {
public:
    void UpdateChildren() override {}
};

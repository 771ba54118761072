#pragma once

#include "common/code/ui/BFContainer.h"

// A picture whose children are only there to be clicked.
class BFStaticPanel : public BFContainer {
public:
    void UpdateChildren() override {}
};

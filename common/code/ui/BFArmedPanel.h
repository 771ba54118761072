#pragma once

#include "common/code/ui/BFContainer.h"

// Shows nothing but its children.
class BFArmedPanel : public BFContainer {
public:
    void Render() override {}
};

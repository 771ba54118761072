#pragma once

#include "common/code/ui/BFContainer.h"

#include <vector>

// A dialog that lists names, which must be set before it is shown.
class BFListPanel : public BFContainer {
public:
    void SetNames(std::vector<BFString> names) { mNames = std::move(names); }

    bool HandleMessage(const BFGameMessage& message) override;
    void SetVisible(bool on) override;
    void UpdateScreenRect() override;

private:
    std::vector<BFString> mNames;
};

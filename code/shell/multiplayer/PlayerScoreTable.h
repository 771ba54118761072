#pragma once

#include "code/shell/ShellPanel.h"

// All players of a match with what they have done. There is one for teams, one for a single team, one for
// everybody.
class PlayerScoreTable final : public ShellPanel {
public:
    void SetVisible(bool on) override;
    void Update() override;

private:
    void Refresh();

    std::vector<BFString> mShown; // as last time, row by row
};

#pragma once

#include "code/shell/ShellPanel.h"

#include <optional>

// All players of a match with what they have done. There is one for teams, one for a single team, one for
// everybody. Buttons with "Col" in their names sort it, by the column that is their user value.
class PlayerScoreTable final : public ShellPanel {
public:
    void SetVisible(bool on) override;
    void Update() override;
    bool HandleMessage(const BFGameMessage& message) override;

private:
    void Refresh();
    void Sort(std::vector<std::uint8_t>& players) const;
    void MarkHeads();

    std::vector<BFString> mShown;             // as last time, row by row
    std::optional<std::uint32_t> mSortColumn; // else as the game ranks them
    bool mIsAscending = false;
};

#pragma once

#include "code/shell/ShellPanel.h"

#include <optional>

// The scores of all players in a match. There are separate panels for two teams, a single team and
// free-for-all. Buttons with "Col" in their names sort by the column in their user value.
class PlayerScoreTable final : public ShellPanel {
public:
    void SetVisible(bool on) override;
    void Update() override;
    bool HandleMessage(const BFGameMessage& message) override;

private:
    void Refresh();
    void Sort(std::vector<std::uint8_t>& players) const;
    void MarkHeads();

    std::vector<BFString> mShown;             // text of each child at the last refresh
    std::optional<std::uint32_t> mSortColumn; // without one, the game's own ranking applies
    bool mIsAscending = false;
};

#pragma once

#include "code/main/OzeStateMgr.h"
#include "code/shell/hud/HUDPanel.h"

// The scores of both teams.
class HUDTeamScores : public HUDPanel {
public:
    HUDTeamScores() : HUDPanel(4) {}

protected:
    void Refresh() override
    {
        const auto& teams = OzeStateMgr::Get()->GetGameInfo().mTeams;
        ShowText(0, std::to_string(teams[OzeGameInfo::kCorvale].score));
        ShowText(1, std::to_string(teams[OzeGameInfo::kMercenaries].score));
    }
    void DrawPieces() override
    {
        constexpr std::size_t kFrame = 0, kFirstIcon = 1;
        for (std::size_t side = 0; side < 2; ++side) {
            const float left = side == 0 ? 0 : 72;
            PutPiece(kFrame, {left, 0, 68, 36}, GetBackgroundColor());
            PutPiece(kFirstIcon + side, {left, 0, 36, 36}, GetForegroundColor());
        }
    }
};

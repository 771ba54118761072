#pragma once

#include "code/shell/hud/HUDPanel.h"

class FireTeamAI;

const FireTeamAI* FindSquadAI(); // of the player's; null while he is alone

// What the player's squad was told last.
class TeamOrdersPanel : public HUDPanel {
protected:
    void Refresh() override;
    void DrawPieces() override {}
};

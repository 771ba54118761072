#pragma once

#include "code/shell/ShellPanel.h"

class BFTable;
class SimHuman;

// Kills, hits and accuracy of the player's squad in this mission.
class SquadStatisticsPanel final : public ShellPanel {
public:
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void Leave() override;

private:
    void Fill();
    void AddRow(const SimHuman& human);

    BFTable* mList = nullptr; // child component
};

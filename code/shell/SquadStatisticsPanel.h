#pragma once

#include "code/shell/ShellPanel.h"

class BFTable;
class SimHuman;

// What the player's squad has hit in this mission.
class SquadStatisticsPanel final : public ShellPanel {
public:
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void Leave() override;

private:
    void Fill();
    void AddRow(const SimHuman& human);

    BFTable* mList = nullptr; // a child
};

#pragma once

#include "code/shell/hud/HUDPanel.h"

// The time left in the round, or the time at which the timer was frozen.
class HUDRoundTimer : public HUDPanel {
public:
    void Subscribe() override;
    void Unsubscribe() override;
    bool IsWanted() const override;

protected:
    void Refresh() override;
    void DrawPieces() override { PutTextPlate(); }

private:
    static const BFHandlerRow<HUDRoundTimer> kRows[2];
    void HandleFreeze(const BFGameMessage& message);
    void HandleResetMission(const BFGameMessage&) { mFrozenTime = -1; }

    float mFrozenTime = -1; // below 0: not frozen
};

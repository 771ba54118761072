#pragma once

#include "code/shell/hud/HUDPanel.h"

// The number of opponents left in a terrorist hunt.
class HUDCounterLine : public HUDPanel {
public:
    void Subscribe() override;
    void Unsubscribe() override;

protected:
    void Refresh() override;
    void DrawPieces() override { PutTextPlate(); }

private:
    static const BFHandlerRow<HUDCounterLine> kRows[2];
    void HandleCounter(const BFGameMessage& message);
    void HandleResetMission(const BFGameMessage&) { mCount = 0; }

    std::int32_t mCount = 0;
};

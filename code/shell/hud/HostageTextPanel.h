#pragma once

#include "code/shell/hud/HUDPanel.h"

// Whether the hostages who are with the player follow him or wait.
class HostageTextPanel : public HUDPanel {
public:
    void Subscribe() override;
    void Unsubscribe() override;
    bool IsWanted() const override { return GetTextId() != kNoString; }

protected:
    void Refresh() override;
    void DrawPieces() override { PutTextPlate(); }

private:
    static const BFHandlerRow<HostageTextPanel> kRows[4];
    std::uint32_t GetTextId() const; // kNoString: there are none
    void HandleAttached(const BFGameMessage& message) { ReadOwn(message, mHasHostage); }
    void HandleHoldState(const BFGameMessage& message) { ReadOwn(message, mFollows); }
    void HandleDeath(const BFGameMessage& message);
    void HandleResetMission(const BFGameMessage&) { Forget(); }
    void Forget() { mHasHostage = false, mFollows = true; }
    void ReadOwn(const BFGameMessage& message, bool& value) const; // of this machine's player

    bool mHasHostage = false, mFollows = true; // in a match, as the host says
};

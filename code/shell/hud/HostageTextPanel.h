#pragma once

#include "code/shell/hud/HUDPanel.h"

// Shows whether the hostages led by the player follow or wait.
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
    std::uint32_t GetTextId() const; // kNoString: no hostages
    void HandleAttached(const BFGameMessage& message) { ReadOwn(message, mHasHostage); }
    void HandleHoldState(const BFGameMessage& message) { ReadOwn(message, mFollows); }
    void HandleDeath(const BFGameMessage& message);
    void HandleResetMission(const BFGameMessage&) { Forget(); }
    void Forget() { mHasHostage = false, mFollows = true; }
    void ReadOwn(const BFGameMessage& message, bool& value) const; // ignores other players' messages

    bool mHasHostage = false, mFollows = true; // used in matches, where the host sends them
};

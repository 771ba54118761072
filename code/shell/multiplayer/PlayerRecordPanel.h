#pragma once

#include "code/online/OzeLadderEntry.h"
#include "code/shell/ShellPanel.h"

// A player's statistics in a group of game types.
class PlayerRecordPanel final : public ShellPanel {
public:
    void ShowRecord(const OzeLadderEntry& entry, int group); // call before opening the panel
    void SetVisible(bool on) override;
    bool HandleMessage(const BFGameMessage& message) override;

private:
    OzeLadderEntry mEntry;
    int mGroup = 0;
};

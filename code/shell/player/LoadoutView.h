#pragma once

#include "code/shell/player/EquipmentPage.h"

class Loadout;

// The four slots of a load-out. A click on one opens the page from which it is filled.
class LoadoutView final : public EquipmentPage {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void Leave() override;
    bool HandleMessage(const BFGameMessage& message) override;

    // Of one of the squad, or -1 for the player's own soldier in a match.
    void ShowLoadout(int member, Loadout& loadout, bool clicksFirst);
    void Refresh();
    Loadout* GetLoadout() const { return mLoadout; } // null while there is none
    int GetMember() const { return mMember; }
    int GetSelectedSlot() const { return mSelectedSlot; } // -1: none

    void RememberItems();     // of the player in a running mission,
    void ApplyChangedItems(); // who then gets what is new

private:
    static constexpr std::size_t kSlotCount = 4;

    void ShowSlot(std::size_t slot);
    void SelectSlot(std::size_t slot, bool isAttachment);

    Loadout* mLoadout = nullptr; // belongs to the simulation or the table of players
    int mMember = -1;
    int mSelectedSlot = -1;
    std::array<BFString, kSlotCount> mOldItems;
};

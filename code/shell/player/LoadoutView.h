#pragma once

#include "code/shell/player/EquipmentPage.h"

class Loadout;

// The four slots of a load-out. A click on one opens the page with the items for it.
class LoadoutView final : public EquipmentPage {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void Leave() override;
    bool HandleMessage(const BFGameMessage& message) override;

    // The member is an index into the squad, or -1 for the player's own soldier in a match.
    void ShowLoadout(int member, Loadout& loadout, bool clicksFirst);
    void Refresh();
    Loadout* GetLoadout() const { return mLoadout; } // null if there is none
    int GetMember() const { return mMember; }
    int GetSelectedSlot() const { return mSelectedSlot; } // -1: none

    void RememberItems();     // before the player changes them during a mission
    void ApplyChangedItems(); // gives the player the new items

private:
    static constexpr std::size_t kSlotCount = 4;

    void ShowSlot(std::size_t slot);
    void SelectSlot(std::size_t slot, bool isAttachment);

    Loadout* mLoadout = nullptr; // belongs to the simulation or the table of players
    int mMember = -1;
    int mSelectedSlot = -1;
    std::array<BFString, kSlotCount> mOldItems;
};

#pragma once

#include "common/code/framework/BFMessageIds.h"
#include "common/code/ui/BFContainer.h"

class BFButton;

// A small menu over the running game: four choices and "Cancel", which unfold one after the other.
class HUDPopupMenu : public BFContainer {
public:
    explicit HUDPopupMenu(std::uint16_t closeMessage = kMsgCloseOrderMenu) : mCloseMessage(closeMessage) {}

    void SetVisible(bool on) override;
    void Update() override;
    bool HandleMessage(const BFGameMessage& message) override;
    bool IsOpen() const { return mIsOpen; }                             // false while it folds up
    std::size_t GetView() const { return GetUserValue() == 1 ? 1 : 0; } // view of the player using the menu
    void Steer(int step); // for players without a pointer: 1 moves down, -1 up, 0 confirms

protected:
    static constexpr std::uint32_t kChoices = 4, kCancel = kChoices;

    virtual void OnOpen() {}
    virtual bool Choose(std::uint32_t /*choice*/) { return true; } // false keeps the menu open

    BFButton* GetButton(std::uint32_t index) const;
    void Offer(std::uint32_t choice, bool on);
    void Offer(std::uint32_t choice, std::uint32_t text, bool on = true);
    void OfferOnly(std::uint32_t text);    // a single choice
    void MarkChosen(std::uint32_t choice); // while the menu that it opened is shown
    void TakePointer();                    // moves the pointer to the first available choice

private:
    std::uint16_t mCloseMessage; // asks the HUD to close the menu
    bool mIsOpen = false;
    std::uint32_t mChoice = 0; // current row for players without a pointer
};

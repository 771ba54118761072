#pragma once

#include "common/code/framework/BFMessageIds.h"
#include "common/code/ui/BFContainer.h"

class BFButton;

// A small menu over the running game: four choices and "Cancel". They unfold one after the other.
class HUDPopupMenu : public BFContainer {
public:
    explicit HUDPopupMenu(std::uint16_t closeMessage = kMsgCloseOrderMenu) : mCloseMessage(closeMessage) {}

    void SetVisible(bool on) override;
    void Update() override;
    bool HandleMessage(const BFGameMessage& message) override;
    bool IsOpen() const { return mIsOpen; }                             // not while it folds up
    std::size_t GetView() const { return GetUserValue() == 1 ? 1 : 0; } // of the player whose menu it is
    void Steer(int step); // by a player without a pointer: to the next choice, or back; 0 takes it

protected:
    static constexpr std::uint32_t kChoices = 4, kCancel = kChoices;

    virtual void OnOpen() {}
    virtual bool Choose(std::uint32_t /*choice*/) { return true; } // false: it stays open

    BFButton* GetButton(std::uint32_t index) const;
    void Offer(std::uint32_t choice, bool on);
    void Offer(std::uint32_t choice, std::uint32_t text, bool on = true);
    void OfferOnly(std::uint32_t text);    // one choice
    void MarkChosen(std::uint32_t choice); // which leads on to another menu
    void TakePointer();                    // to the first choice that there is

private:
    std::uint16_t mCloseMessage; // the display closes it
    bool mIsOpen = false;
    std::uint32_t mChoice = 0; // while it is steered
};

#pragma once

#include "code/shell/ShellMenu.h"

#include <vector>

// A page of a menu. It slides in from the edge of the screen that its record names, and out again. It may
// have tabs: children named "Tab...", each with the number of its tab page as user value.
class ShellPanel : public BFContainer {
public:
    ShellPanel() = default;
    explicit ShellPanel(std::vector<std::uint16_t> tabPages) : mTabPages(std::move(tabPages)) {} // children

    void Read(std::istream& in) override;
    bool HandleMessage(const BFGameMessage& message) override;
    void SetVisible(bool on) override; // and hides all tab pages: opening clicks the first tab
    void Update() override;
    void Open() override;
    void SlideOut(); // and closes it, which takes a moment unless it has no animation
    void End();      // the same, and the menu's button is no longer selected
    void SetSlidesIn(bool on) { mSlidesIn = on; } // for the next time that it opens
    Cursor GetCursor() const override { return mIsBusy ? kBusyCursor : BFContainer::GetCursor(); }

    // Its menu has come or gone, whether the page itself shows or not.
    virtual void Enter() { EnterOnce(); }
    virtual void Leave() { LeaveOnce(); }
    void SetOwner(ShellMenu* menu) { mOwner = menu; }
    ShellMenu* GetOwner() const { return mOwner.Get(); } // null while its menu is hidden
    virtual bool IsChanged() const { return false; }     // and only a button of its own would save it
    void MarkForRebuild() { mNeedsRebuild = true; } // it shows what belongs to the mission, which has changed
    bool TakeRebuild() { return std::exchange(mNeedsRebuild, false); }

    void ShowTabPage(std::uint32_t page);

protected:
    // These two answer whether it was entered before.
    bool EnterOnce() { return std::exchange(mIsEntered, true); }
    bool LeaveOnce() { return std::exchange(mIsEntered, false); }

private:
    enum Edge : std::uint16_t { kLeftEdge = 1, kRightEdge, kTopEdge, kBottomEdge }; // the auxiliary value

    static void FinishClose(BFComponent& panel);
    void Slide(bool in);
    Point GetSlidePlace(float part) const;
    void HideTabPages();
    void ClickFirstTab();

    std::vector<std::uint16_t> mTabPages;
    BFRef<ShellMenu> mOwner;
    bool mSlidesIn = true;
    bool mIsEntered = false;
    bool mNeedsRebuild = false;
    bool mIsBusy = false; // while it shows
};

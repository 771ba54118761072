#pragma once

#include "code/shell/ShellMenu.h"

#include <vector>

// A panel of a menu. It slides in from the screen edge named in its record, and out again. It may have tabs:
// children named "Tab...", whose user value is the index of their tab page.
class ShellPanel : public BFContainer {
public:
    ShellPanel() = default;
    explicit ShellPanel(std::vector<std::uint16_t> tabPages) : mTabPages(std::move(tabPages)) {} // children

    void Read(std::istream& in) override;
    bool HandleMessage(const BFGameMessage& message) override;
    void SetVisible(bool on) override; // also hides all tab pages; Open clicks the first tab
    void Update() override;
    void Open() override;
    void SlideOut(); // closes it after the animation, or at once if there is none
    void End();      // slides out and deselects the menu's button
    void SetSlidesIn(bool on) { mSlidesIn = on; } // only for the next opening
    Cursor GetCursor() const override { return mIsBusy ? kBusyCursor : BFContainer::GetCursor(); }

    // Called when its menu opens or closes, whether the panel itself is visible or not.
    virtual void Enter() { EnterOnce(); }
    virtual void Leave() { LeaveOnce(); }
    void SetOwner(ShellMenu* menu) { mOwner = menu; }
    ShellMenu* GetOwner() const { return mOwner.Get(); } // null while its menu is hidden
    virtual bool IsChanged() const { return false; }     // has changes that only its own save button keeps
    void MarkForRebuild() { mNeedsRebuild = true; } // its content depends on the mission, which has changed
    bool TakeRebuild() { return std::exchange(mNeedsRebuild, false); }

    void ShowTabPage(std::uint32_t page);

protected:
    // These return whether the panel was entered before.
    bool EnterOnce() { return std::exchange(mIsEntered, true); }
    bool LeaveOnce() { return std::exchange(mIsEntered, false); }

private:
    enum Edge : std::uint16_t { kLeftEdge = 1, kRightEdge, kTopEdge, kBottomEdge }; // values of GetAuxValue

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
    bool mIsBusy = false; // shows the busy cursor
};

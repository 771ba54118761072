#pragma once

#include "common/code/ui/BFContainer.h"

#include <functional>
#include <span>

class ShellPanel;

// A full-screen menu. Its buttons open panels, which are screens of their own; one button at a time is
// selected. The child "MenuTop" leads back, "MenuTitle" is the title.
class ShellMenu : public BFContainer {
public:
    static constexpr std::uint16_t kNoScreen = kNone; // for GoTo: leaves the menus for the game

    explicit ShellMenu(std::span<const std::uint16_t> panels) : mPanels(panels) {} // children of the root

    bool HandleMessage(const BFGameMessage& message) override;
    void SetVisible(bool on) override;
    void Update() override;
    void Close() override;
    void ReturnToLinked() override; // returns to the menu that it was opened from, if any

    // Leaves once all panels have slid out. With `remember`, the next menu leads back to this one.
    void GoTo(std::uint16_t screen, bool remember);
    void LeaveNow();

    // The button stays disabled if the shell file lacks the screen that it leads to.
    void EnableButton(std::uint32_t child, std::uint16_t screen, bool on = true);
    void SelectButton(std::uint32_t child);
    void ClearSelection();
    void RevertSelection(); // selects the previous button, as after a click that only opened a question
    void SetTitleText(std::uint32_t text) { SetTextOf("MenuTitle", text); }
    void SetMenuTopText(std::uint32_t text) { SetTextOf("MenuTop", text); }

    ShellPanel* FindPanel(std::uint16_t screen) const; // null if it isn't one of this menu's panels
    void ShowPanel(std::uint16_t screen, bool slides);
    void DeactivatePanelsExcept(std::int32_t screen); // -1 closes all
    void ShowModalMessage(const BFString& text);

protected:
    virtual void OnButton(std::uint16_t child) = 0; // one of its own children was clicked
    virtual void OnLeave(std::uint16_t /*next*/) {}
    void ShowSavedGames(bool saves); // for saving, or else for loading
    void AskToQuit();
    static bool IsChangingMenus(); // whether this menu opens in place of another

private:
    template <class Action> void ForEachPanel(Action action) const;
    void IfPagesMayClose(const std::function<void(ShellMenu&)>& action);
    void FollowButton(const BFComponent& clicked);
    void SetTextOf(std::string_view child, std::uint32_t text);
    void SetPanelOwners(ShellMenu* owner);
    void ShowPendingReason();
    void ShowMissingMods();
    void FinishLeaving();

    std::span<const std::uint16_t> mPanels;
    BFRef<BFComponent> mSelected, mPrevious; // buttons
    bool mIsLeaving = false;
};

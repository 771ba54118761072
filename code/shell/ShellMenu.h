#pragma once

#include "common/code/ui/BFContainer.h"

#include <functional>
#include <span>

class ShellPanel;

// A menu that fills the screen: buttons, and the panels that they bring up, which are screens of their own.
// One button at a time is selected. "MenuTop" leads back, "MenuTitle" is the title.
class ShellMenu : public BFContainer {
public:
    static constexpr std::uint16_t kNoScreen = kNone; // to go to: the game itself follows

    explicit ShellMenu(std::span<const std::uint16_t> panels) : mPanels(panels) {} // children of the root

    bool HandleMessage(const BFGameMessage& message) override;
    void SetVisible(bool on) override;
    void Update() override;
    void Close() override;
    void ReturnToLinked() override; // to the menu that it was opened from, if any

    // Leaves once all panels have slid out. To remember is to let the next menu lead back to this one.
    void GoTo(std::uint16_t screen, bool remember);
    void LeaveNow();

    // Unless the shell file has nothing on the screen that it leads to.
    void EnableButton(std::uint32_t child, std::uint16_t screen, bool on = true);
    void SelectButton(std::uint32_t child);
    void ClearSelection();
    void RevertSelection(); // to the button before, as when a question was all that the click brought
    void SetTitleText(std::uint32_t text) { SetTextOf("MenuTitle", text); }
    void SetMenuTopText(std::uint32_t text) { SetTextOf("MenuTop", text); }

    ShellPanel* FindPanel(std::uint16_t screen) const; // null when it is none of this menu's
    void ShowPanel(std::uint16_t screen, bool slides);
    void DeactivatePanelsExcept(std::int32_t screen); // -1: all
    void ShowModalMessage(const BFString& text);

protected:
    virtual void OnButton(std::uint16_t child) = 0; // one of its own was clicked and is selected now
    virtual void OnLeave(std::uint16_t /*next*/) {}
    void ShowSavedGames(bool saves); // else they are to be loaded
    void AskToQuit();
    static bool IsChangingMenus(); // one opens because the player has left another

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

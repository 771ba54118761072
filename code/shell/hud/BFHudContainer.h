#pragma once

#include "code/shell/hud/HUDCountdown.h"
#include "common/code/ui/BFContainer.h"

class HUDPopupMenu;
struct HUDStatus;
template <class T> struct BFHandlerRow;

// The head-up display: a body with all panels for each view, and the elements above them. Once per frame, it
// updates HUDStatus and decides which panels are visible.
class BFHudContainer : public BFContainer {
public:
    enum Child : std::uint32_t {
        kBody,
        kCountdown,
        kOrderMenu,
        kClearRoomMenu,
        kPlaceMenu,
        kGrenadeMenu,
        kSecondBody,      // the lower half of a split screen
        kSecondOrderMenu, // followed by the other menus, in the same order
        kSecondStatus = kSecondOrderMenu + 4,
        kSecondNotice
    };
    enum Panel : std::uint32_t { // children of a body
        kReticule,
        kNightVision,
        kAimOverlay,
        kScreenMarkers,
        kUseGauge,
        kActionText,
        kHostageText,
        kCounter,
        kMicrophone,
        kMates,
        kTeamOrders,
        kTeamMode,
        kHealth,
        kRounds,
        kWeapon,
        kItem,
        kSensor,
        kFireMode,
        kSpectator,
        kGas,
        kTeamScores,
        kRoundTimer,
        kIronMan, // awards, side by side
        kSharpShooter,
        kPurpleHeart,
        kInnerPanel, // visible while the weapon in the player's hands is drawn
        kStance,
        kDevice
    };
    enum Line : std::uint16_t { // children of the root, shown and hidden with the HUD
        kSpectatorLine = 5,
        kChat,
        kPlaceLine
    };

    void Subscribe() override;
    void Unsubscribe() override;
    void SetVisible(bool on) override;
    void Align(std::uint16_t areaWidth, std::uint16_t areaHeight) override;
    void Update() override;
    static std::uint32_t GetMenuChild(Child menu, std::size_t view)
    {
        return menu + (view == 0 ? 0 : kSecondOrderMenu - kOrderMenu);
    }

private:
    struct Rule;
    static const Rule kRules[];
    static const BFHandlerRow<BFHudContainer> kRows[12], kOrderRows[10];

    void UpdateLayout(BFComponent& body, const HUDStatus& status);
    void ShowBodies(bool on);
    void UpdateLines();
    void HandleSetHudVisible(const BFGameMessage& message);
    void HandleStartPlay(const BFGameMessage& message);
    void HandleToggleDisplay(const BFGameMessage& message);
    void HandleScopeOverlay(const BFGameMessage& message);
    void HandleTimer(const BFGameMessage& message);
    void HandleSynchTimer(const BFGameMessage&) { mCountdown.Start(5, HUDCountdown::Caption::kWords); }
    void HandleTimeWarning(const BFGameMessage& message);
    void HandleCancelTimer(const BFGameMessage&) { mCountdown.Stop(); }
    void HandleNotice(const BFGameMessage& message);
    void HandleReset(const BFGameMessage& message);

    // Orders to the squad and to the hostages following it, in BFHudContainerOrders.cpp.
    HUDPopupMenu* GetMenu(Child menu, std::size_t view) const;
    void CloseMenus();
    void CloseMenus(std::size_t view);
    void SteerMenus();
    void HandleOrderPrompt(const BFGameMessage& message);
    void HandlePromptGone(const BFGameMessage& message);
    void HandleOpenOrders(const BFGameMessage& message);
    void HandleOpenPlaceOrders(const BFGameMessage& message);
    void HandleCloseOrders(const BFGameMessage& message);
    void HandleSquadHold(const BFGameMessage& message);
    void HandleAssaultRecon(const BFGameMessage& message);
    void HandleHostageHold(const BFGameMessage& message);
    void HandleAllHold(const BFGameMessage& message);

    HUDCountdown mCountdown;
    bool mIsBodyShown = false;              // true from the start of play
    std::array<bool, 2> mIsViewHidden = {}; // set by kMsgSetHudVisible
    std::array<bool, 2> mHasOrder = {};     // the object in view accepts an order
};

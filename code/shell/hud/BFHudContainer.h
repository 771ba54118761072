#pragma once

#include "code/shell/hud/HUDCountdown.h"
#include "common/code/ui/BFContainer.h"

struct HUDStatus;
template <class T> struct BFHandlerRow;

// The head-up display: a body with all panels for each view, and what lies over them. In each frame it looks
// once at what there is to show, and decides which panels are seen.
class BFHudContainer : public BFContainer {
public:
    enum Child : std::uint32_t { kBody, kCountdown, kSecondBody = 6 };
    enum Panel : std::uint32_t { // of a body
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
        kInnerPanel = 25, // says whether the weapon in the player's hands is drawn
        kStance,
        kDevice
    };

    void Subscribe() override;
    void Unsubscribe() override;
    void SetVisible(bool on) override;
    void Update() override;

private:
    struct Rule;
    static const Rule kRules[];
    static const BFHandlerRow<BFHudContainer> kRows[9];

    void UpdateLayout(BFComponent& body, const HUDStatus& status);
    void ShowBodies(bool on);
    void UpdateLadderLine(); // a child of the root
    void HandleStartPlay(const BFGameMessage& message);
    void HandleScopeOverlay(const BFGameMessage& message);
    void HandleTimer(const BFGameMessage& message);
    void HandleSynchTimer(const BFGameMessage&) { mCountdown.Start(5, HUDCountdown::Caption::kWords); }
    void HandleTimeWarning(const BFGameMessage& message);
    void HandleCancelTimer(const BFGameMessage&) { mCountdown.Stop(); }
    void HandleReset(const BFGameMessage& message);

    HUDCountdown mCountdown;
    bool mIsBodyShown = false; // since play began
};

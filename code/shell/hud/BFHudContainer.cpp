#include "code/shell/hud/BFHudContainer.h"

#include "code/shell/ShellRoot.h"
#include "code/shell/hud/HUDPanel.h"
#include "code/shell/hud/HUDPopupMenu.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFLabel.h"

const BFHandlerRow<BFHudContainer> BFHudContainer::kRows[] = {
    {kMsgStartPlay, &BFHudContainer::HandleStartPlay, -1},
    {kMsgSetHudVisible, &BFHudContainer::HandleSetHudVisible},
    {kMsgScopeOverlay, &BFHudContainer::HandleScopeOverlay, -2},
    {kMsgToggleViewPanel, &BFHudContainer::HandleToggleDisplay},
    {kMsgStartHudTimer, &BFHudContainer::HandleTimer},
    {kMsgStartSynchTimer, &BFHudContainer::HandleSynchTimer},
    {kMsgRoundTimeWarning, &BFHudContainer::HandleTimeWarning},
    {kMsgCancelSynchTimer, &BFHudContainer::HandleCancelTimer},
    {kMsgShowTimedText, &BFHudContainer::HandleNotice},
    {kMsgResetMission, &BFHudContainer::HandleReset},
    {kMsgResetSession, &BFHudContainer::HandleReset},
    {kMsgResetHud, &BFHudContainer::HandleReset},
};

void BFHudContainer::Subscribe()
{
    RegisterHandlers(*this, kRows);
    RegisterHandlers(*this, kOrderRows);
}

void BFHudContainer::Unsubscribe()
{
    BFContainer::Unsubscribe();
    UnregisterHandlers(*this, kRows);
    UnregisterHandlers(*this, kOrderRows);
}

void BFHudContainer::SetVisible(bool on)
{
    BFContainer::SetVisible(on);
    if (!on) {
        CloseMenus();
    }
    ShowBodies(mIsBodyShown);
    UpdateLines();
}

// On a split screen, each player's elements are placed in their half, and shared ones between the halves.
void BFHudContainer::Align(std::uint16_t areaWidth, std::uint16_t areaHeight)
{
    BFContainer::Align(areaWidth, areaHeight);
    if (!HUDPanel::IsScreenSplit()) {
        return;
    }
    // In a view of half the height, some panels need other positions, such as below a teammate's name.
    struct Move {
        Panel panel;
        std::int16_t x, y;
    };
    static constexpr Move kMoves[] = {
        {kActionText, 0, 17},    {kHostageText, 0, 19},  {kUseGauge, 0, 22},
        {kGas, -124, -74},       {kCounter, 0, -16},     {kIronMan, 0, -12},
        {kSharpShooter, 0, -12}, {kPurpleHeart, 0, -12}, {kSensor, -192, 0},
    };
    constexpr int kMenusHigher = 13;
    for (const std::uint32_t child : {kBody, kSecondBody}) {
        BFComponent* const body = GetChild(child);
        for (const Move& move : kMoves) {
            if (BFComponent* const panel = body ? body->GetChild(move.panel) : nullptr) {
                panel->MoveRelativeBy(move.x, move.y);
            }
        }
    }
    const auto half = std::uint16_t(areaHeight / 2);
    const auto moveTo = [](BFComponent& part, int y) {
        part.SetRelativePosition({part.GetRelativePosition().x, std::int16_t(y)});
        part.UpdateAbsolutePosition();
    };
    for (std::uint32_t i = kOrderMenu; i < GetChildCount(); ++i) {
        if (BFComponent* const part = GetChild(i); part && i != kSecondBody && i != kSecondStatus) {
            part->Align(areaWidth, half);
            const int higher = dynamic_cast<const HUDPopupMenu*>(part) ? kMenusHigher : 0;
            moveTo(*part, part->GetRelativePosition().y - higher + int(part->GetUserValue()) * half);
        }
    }
    if (BFComponent* const countdown = GetChild(kCountdown)) {
        moveTo(*countdown, half - countdown->GetHeight() / 2);
    }
}

// Chat and status lines. Those of the first player are children of the root.
void BFHudContainer::UpdateLines()
{
    BFScreen& root = *BFScreen::Get();
    for (BFComponent* const child : {root.GetChild(kSpectatorLine), root.GetChild(kChat),
                                     root.GetChild(kPlaceLine), GetChild(kSecondStatus)}) {
        if (auto* const line = dynamic_cast<HUDPanel*>(child)) {
            const bool isSeen = IsVisible() && mIsBodyShown && line->IsWanted();
            if (isSeen) {
                line->CreateResources(); // released when all screens are closed
            }
            if (line->IsVisible() != isSeen) {
                line->SetVisible(isSeen);
                ShellRoot::Get()->LayoutTopBars(); // the top bars are below the chat
            }
        }
    }
}

void BFHudContainer::ShowBodies(bool on)
{
    mIsBodyShown = on;
    for (const std::uint32_t child : {kBody, kSecondBody}) {
        if (BFComponent* const body = GetChild(child)) {
            const bool hasView = child == kBody || HUDPanel::IsScreenSplit();
            body->SetVisible(on && hasView && !mIsViewHidden[child == kSecondBody]);
        }
    }
}

void BFHudContainer::HandleSetHudVisible(const BFGameMessage& message)
{
    constexpr std::uint8_t kWholeDisplay = 2;
    std::uint8_t view = 0;
    std::optional<bool> isShown;
    if (!message.Read(view, isShown)) {
        return;
    }
    if (view < mIsViewHidden.size()) {
        mIsViewHidden[view] = !isShown.value_or(mIsViewHidden[view]);
        ShowBodies(mIsBodyShown);
    } else if (view == kWholeDisplay) {
        SetVisible(!IsVisible());
    }
}

void BFHudContainer::HandleStartPlay(const BFGameMessage&)
{
    if (mIsBodyShown) {
        return;
    }
    ShellRoot::Get()->RefreshHUDThemeColors();
    ShowBodies(true);
    constexpr std::uint8_t kUncover = 1;
    constexpr float kFadeTime = 0.05f;
    const BFComponent* const fader = ShellRoot::Get()->GetChild(ShellRoot::kFader);
    if (!fader || !fader->IsVisible()) { // a script may have started its own fade
        PostToLocalSlot(kMsgFadeScreen, kUncover, kFadeTime, 0.0f, 0.0f, 0.0f);
    }
}

void BFHudContainer::HandleToggleDisplay(const BFGameMessage& message)
{
    if (bool isPressed = false; message.Read(isPressed) && isPressed) {
        SetVisible(!IsVisible());
    }
}

void BFHudContainer::HandleScopeOverlay(const BFGameMessage& message)
{
    std::int32_t human = -1;
    bool isScoped = false;
    if (message.Read(human, isScoped) && human == BFGameStateMgr::Get()->GetLocalPlayerObjectID()) {
        ShellRoot::Get()->SetHUDInnerPanelVisible(!isScoped);
    }
}

void BFHudContainer::HandleTimer(const BFGameMessage& message)
{
    if (float seconds = 0; message.Read(seconds)) {
        mCountdown.Start(seconds, HUDCountdown::Caption::kClock);
    }
}

void BFHudContainer::HandleTimeWarning(const BFGameMessage& message)
{
    if (float seconds = 0; message.Read(seconds)) {
        mCountdown.Start(seconds, HUDCountdown::Caption::kWords);
    }
}

// Handles notices for the second player only; the root shows all others.
void BFHudContainer::HandleNotice(const BFGameMessage& message)
{
    std::int32_t player = 0;
    BFComponent* const notice = GetChild(kSecondNotice);
    if (notice && message.Get(4, player) && player == 1) {
        notice->HandleMessage(message);
    }
}

void BFHudContainer::HandleReset(const BFGameMessage&)
{
    for (std::size_t view = 0; view < mIsViewHidden.size(); ++view) {
        HUDStatus::Set({}, view); // drops pointers to deleted humans
    }
    mCountdown.Stop();
    mHasOrder = {};
    mIsViewHidden = {};
    if (ShellRoot* const root = ShellRoot::Get()) { // death hides the weapon; the next life shows it
        root->SetHUDInnerPanelVisible(true);
    }
    CloseMenus();
    ShowBodies(false);
}

void BFHudContainer::Update()
{
    HUDStatus::Refresh();
    if (BFGameStateMgr::Get()->IsGameType7()) {
        for (const std::uint32_t child : {kBody, kSecondBody}) {
            BFComponent* const body = GetChild(child);
            if (body && body->IsVisible()) {
                UpdateLayout(*body, HUDStatus::Get(child == kSecondBody ? 1 : 0));
            }
        }
    }
    UpdateLines();
    SteerMenus();
    if (auto* const countdown = dynamic_cast<BFLabel*>(GetChild(kCountdown))) {
        mCountdown.Update(*countdown);
    }
    BFContainer::Update();
}

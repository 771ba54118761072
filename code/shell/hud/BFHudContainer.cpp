#include "code/shell/hud/BFHudContainer.h"

#include "code/shell/hud/HUDPanel.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFRootContainer.h"
#include "common/code/ui/BFScreenMetrics.h"

const BFHandlerRow<BFHudContainer> BFHudContainer::kRows[] = {
    {kMsgStartPlay, &BFHudContainer::HandleStartPlay, -1},
    {kMsgScopeOverlay, &BFHudContainer::HandleScopeOverlay, -2},
    {kMsgStartHudTimer, &BFHudContainer::HandleTimer},
    {kMsgStartSynchTimer, &BFHudContainer::HandleSynchTimer},
    {kMsgRoundTimeWarning, &BFHudContainer::HandleTimeWarning},
    {kMsgCancelSynchTimer, &BFHudContainer::HandleCancelTimer},
    {kMsgResetMission, &BFHudContainer::HandleReset},
    {kMsgResetSession, &BFHudContainer::HandleReset},
    {kMsgResetHud, &BFHudContainer::HandleReset},
};

void BFHudContainer::Subscribe()
{
    RegisterHandlers(*this, kRows);
}

void BFHudContainer::Unsubscribe()
{
    BFContainer::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void BFHudContainer::SetVisible(bool on)
{
    BFContainer::SetVisible(on);
    ShowBodies(mIsBodyShown);
    UpdateLadderLine();
}

void BFHudContainer::UpdateLadderLine()
{
    constexpr std::uint32_t kLadderLine = 7;
    if (auto* const line = dynamic_cast<HUDPanel*>(BFScreen::Get()->GetChild(kLadderLine))) {
        line->SetVisible(IsVisible() && mIsBodyShown && line->IsWanted());
    }
}

void BFHudContainer::ShowBodies(bool on)
{
    mIsBodyShown = on;
    for (const std::uint32_t child : {kBody, kSecondBody}) {
        if (BFComponent* const body = GetChild(child)) {
            body->SetVisible(on);
        }
    }
}

void BFHudContainer::HandleStartPlay(const BFGameMessage&)
{
    if (mIsBodyShown) {
        return;
    }
    const BFScreenMetrics& screen = BFScreenMetrics::Get();
    if (BFComponent* const body = GetChild(kBody)) {
        body->SetSize(std::uint16_t(screen.displayWidth), std::uint16_t(screen.displayHeight));
    }
    BFRootContainer::Get()->RefreshHUDThemeColors();
    ShowBodies(true);
}

void BFHudContainer::HandleScopeOverlay(const BFGameMessage& message)
{
    std::int32_t human = -1;
    bool isScoped = false;
    if (message.Read(human, isScoped) && human == BFGameStateMgr::Get()->GetLocalPlayerObjectID()) {
        BFRootContainer::Get()->SetHUDInnerPanelVisible(!isScoped);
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

void BFHudContainer::HandleReset(const BFGameMessage&)
{
    mCountdown.Stop();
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
    UpdateLadderLine();
    if (auto* const countdown = dynamic_cast<BFLabel*>(GetChild(kCountdown))) {
        mCountdown.Update(*countdown);
    }
    BFContainer::Update();
}

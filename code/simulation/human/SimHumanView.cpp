// Zoom, scope and held breath.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/sound/GameSounds.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/framework/ReplayMachines.h"

#include <algorithm>
#include <cmath>

namespace {

float GetFieldOfView(float zoom)
{
    return 2 * std::atan(std::tan(OzeGameConstants::kFieldOfView / 2) / zoom);
}

// Zoom levels of the gun in hand, the weakest first.
std::span<const float> GetZoomLevels(const SimHuman& human)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    if (!gun) {
        return {};
    }
    const ItemConstants::ZoomLevels& zoom = gun->GetConfiguration().mRender.mZoom;
    return {zoom.mLevels.data(), std::min<std::size_t>(zoom.mCount, zoom.mLevels.size())};
}

void SetZoom(SimHuman& human, float zoom)
{
    human.mView.mZoom = zoom;
    human.mState.mLife.mTargetFieldOfView = GetFieldOfView(zoom);
}

bool HasScope(const SimHuman& human)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    return gun && AttachmentSlot(gun->GetConfigurationIndex()) == AttachmentSlot::SniperScope;
}

void TellZoom(SimHuman& human, bool isZoomed)
{
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    human.Tell(kMsgZoomChanged, isZoomed);
    PlayOwnSound(human, gun && gun->GetGun().IsPistol() ? OwnSound::PistolScope : OwnSound::Scope);
}

// In sniper missions, players can only use the scope.
bool MayChangeZoom(const SimHuman& human)
{
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    return !human.IsLocalPlayerControlled() || !rules || !rules->TestSwitch(OzeRulesMgr::kRestrictedPlayer) ||
           (human.mView.mIsScoped && human.mAccuracy.GetActionFraction() <= 0);
}

void Zoom(SimHuman& human, const BFGameMessage& message)
{
    if (!IsPressed(message) || !human.CanZoom()) {
        return;
    }
    if (HasScope(human)) {
        human.Tell(kMsgPressScope, true);
        return;
    }
    bool& isZoomed = human.mView.mIsZoomed;
    isZoomed = message.GetID() == kMsgZoomIn || (message.GetID() == kMsgToggleWeaponZoom && !isZoomed);
    isZoomed ? human.ZoomIn() : human.ZoomOut();
}

void ZoomScope(SimHuman& human, const BFGameMessage& message)
{
    const std::span<const float> levels = GetZoomLevels(human);
    if (levels.empty() || !human.IsActiveAndFlagged() || !IsPressed(message) ||
        human.IsDoing(HumanMotionSlot::kReload)) {
        return;
    }
    const float step = BFGameStateMgr::Get()->GetOptions()->mInput.mSniperZoomMultiplier;
    const float zoom = human.mView.mZoom + (message.GetID() == kMsgAnalogZoomIn ? step : -step);
    SetZoom(human, std::clamp(zoom, levels.front(), std::max(levels.front(), levels.back())));
}

void PressScope(SimHuman& human, const BFGameMessage& message)
{
    if (IsPressed(message) && human.CanZoom() && !(human.mView.mIsScoped && human.mSeat.mIsPlayerSeated)) {
        human.ToggleScope();
    }
}

void Toggle(SimHuman& human, const BFGameMessage&)
{
    human.ToggleScope();
}

void TakeScope(SimHuman& human, const BFGameMessage& message) // only applies to remote players
{
    if (!human.IsLocallyOwned()) {
        message.Get(1, human.mView.mIsScoped);
    }
}

void Breathe(SimHuman& human, const BFGameMessage& message)
{
    if (human.IsActiveAndFlagged()) {
        human.SetAimHold(IsPressed(message));
    }
}

// A point on a figure of eight, for a phase from 0 to 1. Each half starts at the centre of the figure. No
// point is more than 2.6 away from there.
BFVector2 GetSwayPoint(float phase)
{
    constexpr float kHeight = 1.6320508f, kNeck = 0.63205075f;
    static const BFSinCos tilt = SinCos(2 * std::atan(kHeight));
    const bool isLower = phase > 0.5f;
    const float angle = 4 * kBFPi * (isLower ? 1 - phase : phase);
    const float side = angle > kBFPi ? -1.0f : 1.0f;
    BFVector2 point = {std::sin(angle), 1 - std::cos(angle) + kNeck};
    if (std::cos(angle) > 0) { // the straight parts between both arcs
        const float along = 1 - std::cos(angle), aside = kHeight * std::abs(std::sin(angle));
        point = {side * (along * tilt.cos + aside * tilt.sin), along * tilt.sin - aside * tilt.cos};
    }
    return isLower ? -1 * point : point;
}

// Restores the recorded view in a replay.
void TakeView(SimHuman& human, const BFGameMessage& message)
{
    constexpr float kMostZoom = 100;
    std::int32_t id = -1;
    HumanReplica::View view;
    if (human.IsLocallyOwned() || !human.IsPlayerOfThisMachine() ||
        !message.Read(id, view.mZoom, view.mIsZoomed, view.mIsScoped, view.mVision, view.mOrder,
                      view.mManner)) {
        return;
    }
    if (view.mIsScoped != human.mView.mIsScoped) {
        human.ToggleScope();
    }
    if (std::exchange(human.mView.mIsZoomed, view.mIsZoomed) != view.mIsZoomed) {
        TellZoom(human, view.mIsZoomed);
    }
    SetZoom(human, std::clamp(view.mZoom, 1.0f, kMostZoom));
    if (view.mVision != human.mVision.mMode) {
        human.Tell(kMsgSetVisionMode, view.mVision);
    }
    if (FireTeamAI* const squad = OzeAIMgr::Get()->GetLocalFireTeam()) {
        squad->mPrimaryOrderMode = view.mOrder;
        squad->mSecondaryOrderMode = view.mManner;
    }
}

void FollowByCamera(SimHuman& human, const BFGameMessage& message)
{
    human.mView.mIsFollowedByCamera = message.GetID() == kMsgCameraFollowsHuman;
}

constexpr HumanMessageRow kRows[] = {
    {kMsgZoomIn, Zoom, true},
    {kMsgZoomOut, Zoom, true},
    {kMsgToggleWeaponZoom, Zoom, true},
    {kMsgAnalogZoomIn, ZoomScope, true},
    {kMsgAnalogZoomOut, ZoomScope, true},
    {kMsgHoldBreath, Breathe, true},
    {kMsgPressScope, PressScope, true},
    {kMsgToggleScope, Toggle, true},
    {kMsgScopeOverlay, TakeScope},
    {kMsgPlayerView, TakeView},
    {kMsgCameraFollowsHuman, FollowByCamera},
    {kMsgCameraLeavesHuman, FollowByCamera},
};

void StopWalking(SimHuman& human)
{
    human.Request(kMsgSetSpeed, std::uint32_t(kSpeedNormal));
    human.Request(kMsgSetForwardAxis, 0.0f);
    human.Request(kMsgSetSideAxis, 0.0f);
    for (const std::uint16_t id :
         {kMsgRequestForward, kMsgRequestBackward, kMsgRequestLeft, kMsgRequestRight}) {
        human.Request(id, false);
    }
}

void ShowScope(const SimHuman& human)
{
    const bool isScoped = human.mView.mIsScoped;
    const std::uint8_t player = GetPlayerOfSlot(human.GetControllerSlot());
    if (ShellRoot* const interface = ShellRoot::Get(); interface && player == 0) {
        interface->SetHUDInnerPanelVisible(!isScoped);
    }
    if (!OzeSimulationMgr::IsInScene()) { // scenes control the keys themselves
        SendLocalNotification(isScoped ? kInputScoped : kInputOnFoot, player);
    }
}

} // namespace

std::span<const HumanMessageRow> GetHumanViewMessages()
{
    return kRows;
}

bool SimHuman::CanZoom() const
{
    using enum HumanMotionSlot;
    return !IsDead() && !IsHeld() && !IsUsingCurrentItem() && !mState.mControls.IsClimbing() &&
           !IsDoing({kUseItem, kReload, kHolster, kDraw, kManipulate, kRaise});
}

void SimHuman::ZoomIn()
{
    if (!MayChangeZoom(*this)) {
        return;
    }
    const std::span<const float> levels = GetZoomLevels(*this);
    const auto next = std::ranges::find_if(levels, [this](float level) { return level > mView.mZoom; });
    if (next != levels.end()) {
        SetZoom(*this, *next);
    }
    TellZoom(*this, true);
}

void SimHuman::ZoomOut()
{
    if (!MayChangeZoom(*this)) {
        return;
    }
    const std::span<const float> levels = GetZoomLevels(*this);
    const auto next =
        std::find_if(levels.rbegin(), levels.rend(), [this](float level) { return level < mView.mZoom; });
    if (next != levels.rend()) {
        SetZoom(*this, *next);
    }
    TellZoom(*this, false);
}

void SimHuman::ResetZoom()
{
    const std::span<const float> levels = GetZoomLevels(*this);
    SetZoom(*this, levels.empty() || HasScope(*this) ? 1 : levels.front());
}

void SimHuman::ToggleScope()
{
    if (IsDoing(HumanMotionSlot::kUseItem) || mView.mIsZoomed) {
        return;
    }
    mView.mIsScoped = !mView.mIsScoped;
    if (mView.mIsScoped) {
        if (mState.mControls.IsMoving()) {
            StopWalking(*this);
        }
        if (mVision.mMode == HumanVision::kSpecial) {
            Tell(kMsgToggleSpecialVision, true);
        }
        if (IsLocalPlayerControlled()) {
            ZoomIn();
        }
    } else {
        SetAimHold(false);
        if (IsLocalPlayerControlled()) {
            SetZoom(*this, 1);
        }
    }
    if (IsPlayerOfThisMachine()) {
        ShowScope(*this);
        if (!IsAuthority(kPlayersTeam)) { // the authority decides which hits are fatal
            PostMessageToTeamMask2(kPlayersTeam, kMsgScopeOverlay, GetObjectID(), mView.mIsScoped);
        }
    }
    if (mView.mIsScoped) {
        Tell(kMsgZoomChanged, true); // ZoomIn has played the sound
    } else {
        TellZoom(*this, false);
    }
}

void SimHuman::LeaveZoomAndScope()
{
    if (std::exchange(mView.mIsZoomed, false)) {
        ResetZoom();
        TellZoom(*this, false);
    } else if (IsActiveAndFlagged()) {
        ToggleScope();
    }
}

// After holding the breath, people have to breathe for the same time before they can hold it again.
void SimHuman::SetAimHold(bool on)
{
    const float now = BFClockMgr::Get()->GetTime();
    if (on && !mView.mHoldsBreath && now >= mView.mBreathTime) {
        mView.mHoldsBreath = true;
        mView.mBreathTime = now;
    } else if (!on && mView.mHoldsBreath) {
        mView.mHoldsBreath = false;
        mView.mBreathTime = now + (now - mView.mBreathTime);
    }
}

void SimHuman::RecordView()
{
    if (!BFGameStateMgr::Get()->GetJournalOutputStream()) {
        mReplica.mRecorded = {};
        return;
    }
    HumanReplica::View view = {mView.mZoom, mView.mIsZoomed, mView.mIsScoped, mVision.mMode};
    if (const FireTeamAI* const squad = OzeAIMgr::Get()->GetLocalFireTeam()) {
        view.mOrder = squad->mPrimaryOrderMode;
        view.mManner = squad->mSecondaryOrderMode;
    }
    if (std::exchange(mReplica.mRecorded, view) != view) {
        TellRecorder(kMsgPlayerView, GetObjectID(), view.mZoom, view.mIsZoomed, view.mIsScoped, view.mVision,
                     view.mOrder, view.mManner);
    }
}

void SimHuman::UpdateFieldOfView(float dt)
{
    HumanLife& life = mState.mLife;
    const float step = OzeGameConstants::kZoomRate * dt;
    const float target = IsDoing(HumanMotionSlot::kReload) ? OzeGameConstants::kFieldOfView // sight lowered
                                                           : life.mTargetFieldOfView;
    const float now = std::tan(life.mFieldOfView / 2), wanted = std::tan(target / 2);
    life.mFieldOfView = 2 * std::atan(std::clamp(wanted, now - step, now + step));
}

// A scoped view sways in a figure of eight unless the breath is held. Recoil and the like reduce the
// magnification for a moment.
void SimHuman::UpdateAimSway()
{
    constexpr float kPeriod = 5, kSize = 4;
    const float now = BFClockMgr::Get()->GetTime();
    if (mView.mHoldsBreath && now - mView.mBreathTime >= OzeGameConstants::kHoldBreathTime) {
        SetAimHold(false);
    }
    const float shaken = mAccuracy.GetActionFraction();
    const float zoom = std::max(mView.mZoom * (1 - std::max(shaken, 0.0f) / 2), 1.0f);
    mState.mLife.mTargetFieldOfView = GetFieldOfView(zoom);
    if (shaken > 0) {
        mState.mLife.mFieldOfView = mState.mLife.mTargetFieldOfView;
    }
    const BFVector2 way =
        mView.mHoldsBreath ? BFVector2() : GetSwayPoint(std::fmod(now, kPeriod) / kPeriod) * kSize;
    SetAimYaw(mView.mYaw - std::atan(way.x / OzeGameConstants::kSwayDistance));
    SetAimPitch(mView.mPitch - std::atan(way.y / OzeGameConstants::kSwayDistance));
}

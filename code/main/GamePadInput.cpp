#include "code/main/GamePadInput.h"

#include "code/main/OzeInputMgr.h"
#include "code/main/OzeStateMgr.h"
#include "common/code/framework/BFMessageIds.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr std::int32_t kSecondPlayer = 1;
constexpr std::uint32_t kHuman = kBindSendPressed | kBindForObject;
constexpr std::uint32_t kTap = kBindReleaseOnly | kBindSendPressed;
constexpr std::uint32_t kOwnTap = kTap | kBindSendPlayer;
constexpr std::uint32_t kChoice = kOwnTap | kBindSendKey;
constexpr std::uint32_t kMove = kBindForObject | kBindSendValue;
constexpr std::uint32_t kLook = kMove | kBindStick | kBindScale | kBindAdd | kBindSlowly;

} // namespace

std::span<const GamePadInput::Row> GamePadInput::GetRows(std::int8_t context)
{
    using P = GamePad;
    static constexpr Row kOnFoot[] = {
        {P::kSouth, {kMsgPerformAction, kHuman}},
        {P::kEast, {kMsgToggleStance, kHuman}},
        {P::kWest, {kMsgReload, kHuman}},
        {P::kNorth, {kMsgToggleWeapon, kHuman}},
        {P::kBack, {kMsgOpenAdvancedOrders, kOwnTap}, true},
        {P::kStart, {kMsgMenuKey, kTap}},
        {P::kLeftStick, {kMsgGoCode, kHuman}, true},
        {P::kRightStick, {kMsgSwitchFireMode, kHuman}},
        {P::kLeftShoulder, {kMsgUseItem, kHuman}},
        {P::kRightShoulder, {kMsgToggleItem, kHuman}},
        {P::kUp, {kMsgToggleNightVision, kHuman}},
        {P::kDown, {kMsgToggleSpecialVision, kHuman}},
        {P::kLeft, {kMsgPeekLeft, kHuman}},
        {P::kRight, {kMsgPeekRight, kHuman}},
        {P::kLeftTrigger, {kMsgToggleWeaponZoom, kHuman}},
        {P::kRightTrigger, {kMsgFireWeapon, kHuman}},
    };
    static constexpr Row kScoped[] = {
        {P::kSouth, {kMsgHoldBreath, kHuman}},
        {P::kEast, {kMsgToggleStance, kHuman}},
        {P::kWest, {kMsgReload, kHuman}},
        {P::kStart, {kMsgMenuKey, kTap}},
        {P::kUp, {kMsgAnalogZoomIn, kHuman}},
        {P::kDown, {kMsgAnalogZoomOut, kHuman}},
        {P::kLeft, {kMsgPeekLeft, kHuman}},
        {P::kRight, {kMsgPeekRight, kHuman}},
        {P::kLeftTrigger, {kMsgToggleWeaponZoom, kHuman}},
        {P::kRightTrigger, {kMsgFireWeapon, kHuman}},
    };
    static constexpr Row kOrders[] = {
        {P::kEast, {kMsgCloseOrderMenu, kOwnTap}},
        {P::kBack, {kMsgCloseOrderMenu, kOwnTap}},
        {P::kStart, {kMsgMenuKey, kTap}},
    };
    static constexpr Row kSecurityCamera[] = {
        {P::kSouth, {kMsgOperateSecurityCamera, kHuman}},
        {P::kStart, {kMsgMenuKey, kTap}},
        {P::kLeftShoulder, {kMsgUseItem, kHuman}},
        {P::kUp, {kMsgToggleNightVision, kHuman}},
        {P::kDown, {kMsgToggleSpecialVision, kHuman}},
        {P::kLeft, {kMsgPreviousSecurityCamera, kTap | kBindForObject}},
        {P::kRight, {kMsgNextSecurityCamera, kTap | kBindForObject}},
    };
    static constexpr Row kRespawn[] = {
        {P::kSouth, {kMsgConfirmRespawn, kChoice}},
        {P::kStart, {kMsgMenuKey, kTap}},
        {P::kLeft, {kMsgPreviousInsertionZone, kChoice}},
        {P::kRight, {kMsgNextInsertionZone, kChoice}},
    };
    static constexpr Row kSpectating[] = {
        {P::kStart, {kMsgMenuKey, kTap}},
        {P::kLeft, {kMsgSpectatePrevious, kChoice}},
        {P::kRight, {kMsgSpectateNext, kChoice}},
    };
    static constexpr Row kOthers[] = {{P::kStart, {kMsgMenuKey, kTap}}};
    switch (context) {
    case kInputOnFoot:
        return kOnFoot;
    case kInputScoped:
        return kScoped;
    case kInputOrderMenu:
    case kInputAdvancedOrders:
        return kOrders;
    case kInputSecurityCamera:
        return kSecurityCamera;
    case kInputRespawn:
        return kRespawn;
    case kInputSpectating:
        return kSpectating;
    default:
        return kOthers;
    }
}

void GamePadInput::SetContext(std::int8_t context)
{
    mContext = context;
    mHasOrderPrompt = false; // sent again if it still applies
    LeanAgain();
}

std::span<const BFInputEvent> GamePadInput::Update()
{
    if (!mPad) {
        mPad = std::make_unique<GamePad>();
    }
    const GamePad::State old = std::exchange(mState, mPad->Read());
    mEvents.clear();
    const bool isPaused = BFGameStateMgr::Get()->IsGamePaused();
    for (std::size_t i = 0; i < mHeld.size(); ++i) {
        // A paused game drops messages to the soldier, so the release is reported afterwards.
        const bool isForLater = isPaused && (mHeld[i].flags & kBindForObject) != 0;
        if (mHeld[i].message != 0 && !mState.buttons[i] && !isForLater) { // even if the context has changed
            Report(std::exchange(mHeld[i], {}), 0);
        }
    }
    const bool hasSquad = !OzeStateMgr::Get()->IsMultiplayer();
    for (const Row& row : GetRows(mContext)) {
        if (mState.buttons[row.button] && !old.buttons[row.button] && (hasSquad || !row.isForSquad)) {
            Press(row.action, row.button);
        }
    }
    Steer(old);
    ReportSticks(old);
    return mEvents;
}

void GamePadInput::LeanAgain()
{
    if (IsInPlay(mContext)) { // elsewhere, these buttons have other uses
        // If one is held, the next update sees a new press.
        mState.buttons[GamePad::kLeft] = mState.buttons[GamePad::kRight] = false;
    }
}

void GamePadInput::ReportSticks(const GamePad::State& old)
{
    static constexpr std::array<Action, GamePad::kStickCount> kSticks = {{{kMsgStickSide, kMove},
                                                                          {kMsgStickForward, kMove},
                                                                          {kMsgMouseLookX, kLook},
                                                                          {kMsgMouseLookY, kLook}}};
    for (std::size_t i = 0; i < kSticks.size(); ++i) {
        mState.sticks[i] = IsInPlay(mContext) ? mState.sticks[i] : 0;
        if (mState.sticks[i] != 0 || old.sticks[i] != 0) { // also reports the return to the centre
            Report(kSticks[i], mState.sticks[i]);
        }
    }
    // Distance from the centre, so that diagonal pushes count fully. Hysteresis: a thumb is never still.
    constexpr float kRunning = 780, kWalking = 700;
    const float push =
        std::hypot(float(mState.sticks[GamePad::kLeftX]), float(mState.sticks[GamePad::kLeftY]));
    mRuns = push >= (mRuns ? kWalking : kRunning);
    // Sent every frame, since a menu may have stopped the player. The first player's "always run" inverts the
    // run key for both players; the stick must not follow it.
    Report({kMsgRun, kHuman}, mRuns != OzeStateMgr::Get()->mIsRunToggled);
}

void GamePadInput::Press(const Action& action, GamePad::Button button)
{
    constexpr std::int32_t kPressed = 128;
    constexpr Action kOpenOrders = {kMsgOpenOrderMenu, kBindReleaseOnly | kBindSendPlayer};
    const Action& chosen = mHasOrderPrompt && action.message == kMsgPerformAction ? kOpenOrders : action;
    if ((chosen.flags & kBindReleaseOnly) == 0) {
        Report(chosen, kPressed);
    }
    mHeld[button] = chosen;
}

void GamePadInput::Steer(const GamePad::State& old)
{
    static constexpr std::pair<GamePad::Button, int> kSteps[] = {
        {GamePad::kUp, -1}, {GamePad::kDown, 1}, {GamePad::kSouth, 0}};
    if (mContext != kInputOrderMenu && mContext != kInputAdvancedOrders) {
        mMenuSteps.clear();
        return;
    }
    for (const auto& [button, step] : kSteps) {
        if (mState.buttons[button] && !old.buttons[button]) {
            mMenuSteps.push_back(step);
        }
    }
}

void GamePadInput::Report(const Action& action, std::int32_t value)
{
    mEvents.push_back({action.message, 0, value, action.flags, kSecondPlayer, mContext});
}

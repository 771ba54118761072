#include "code/main/OzeInputBindings.h"

#include "code/main/OzeInputMgr.h"
#include "common/code/framework/BFKeyCode.h"
#include "common/code/framework/BFMessageIds.h"

namespace {

using Row = DefaultKeyBinding;
using Key = OzeInputBindings::Key;
using Action = OzeInputBindings::Action;

constexpr std::uint32_t kHold = kBindPressAndRelease | kBindSendPressed;
constexpr std::uint32_t kTap = kBindReleaseOnly | kBindSendPressed;
constexpr std::uint32_t kTapWithKey = kTap | kBindSendKey;
constexpr std::uint32_t kPressWithKey = kBindPressOnly | kBindSendPressed | kBindSendKey;
constexpr std::uint32_t kHuman = kHold | kBindForObject;
constexpr std::uint32_t kSight = kHuman | kBindWhilePaused;
constexpr std::uint32_t kSave = kHold | kBindDeferred; // not in the middle of a frame
constexpr std::uint32_t kLook = kBindForObject | kBindSendValue;
constexpr std::uint32_t kButton = kBindPressAndRelease | kBindSendCursor;

// clang-format off
constexpr Row kActions[] = {
    {kKeyW, kKeyUp, kMsgMoveForward, true, kHuman, Row::kMovement},
    {kKeyS, kKeyDown, kMsgMoveBackward, true, kHuman, Row::kMovement},
    {kKeyA, kKeyLeft, kMsgStepLeft, true, kHuman, Row::kMovement},
    {kKeyD, kKeyRight, kMsgStepRight, true, kHuman, Row::kMovement},
    {kKeyLeftShift, kKeyRightShift, kMsgRun, true, kHuman, Row::kMovement, Row::kOnFoot},
    {kKeyCapsLock, -1, kMsgAlwaysRun, true, kHuman, Row::kMovement},
    {kKeyX, -1, kMsgToggleStance, true, kHuman, Row::kMovement},
    {kKeyQ, -1, kMsgPeekLeft, true, kHuman, Row::kMovement},
    {kKeyE, -1, kMsgPeekRight, true, kHuman, Row::kMovement},

    {kKeyLeftMouse, -1, kMsgFireWeapon, true, kHuman, Row::kWeapon},
    {kKeyLeftCtrl, kKeyRightCtrl, kMsgUseItem, true, kHuman, Row::kWeapon, Row::kOnFoot},
    {kKeyR, -1, kMsgReload, true, kHuman, Row::kWeapon},
    {kKeyF, -1, kMsgSwitchFireMode, true, kHuman, Row::kWeapon, Row::kOnFoot},
    {kKeyRightMouse, -1, kMsgToggleWeaponZoom, true, kHuman, Row::kWeapon},
    {kKeyWheelUp, -1, kMsgAnalogZoomIn, true, kSight, Row::kWeapon, Row::kScoped},
    {kKeyWheelDown, -1, kMsgAnalogZoomOut, true, kSight, Row::kWeapon, Row::kScoped},
    {kKeyNumpadMinus, -1, kMsgDecreaseTimer, true, kHuman, Row::kWeapon, Row::kOnFoot},
    {kKeyNumpadPlus, -1, kMsgIncreaseTimer, true, kHuman, Row::kWeapon, Row::kOnFoot},
    {kKey2, -1, kMsgToggleItem, true, kHuman, Row::kWeapon, Row::kOnFoot},
    {kKey1, -1, kMsgToggleWeapon, true, kHuman, Row::kWeapon, Row::kOnFoot},

    {kKeyG, -1, kMsgGoCode, true, kHuman, Row::kTeam, Row::kOnFoot, Row::kAlone},
    {kKey3, -1, kMsgToggleAssaultRecon, true, kHuman, Row::kTeam, Row::kOnFoot, Row::kAlone},
    {kKey4, -1, kMsgToggleSquadHold, true, kHuman, Row::kTeam, Row::kOnFoot, Row::kAlone},
    {kKey5, -1, kMsgToggleHostageHold, true, kHuman, Row::kTeam, Row::kOnFoot},
    {kKey6, -1, kMsgToggleAllHold, true, kHuman, Row::kTeam, Row::kOnFoot},
    {kKeyT, -1, kMsgOpenAdvancedOrders, true, kTap, Row::kTeam, Row::kOnFoot, Row::kAlone},

    {kKeyReturn, -1, kMsgEnterChat, true, kBindReleaseOnly | kBindSendKey, Row::kChat, Row::kOnFoot, Row::kNetworked},
    {kKeyY, -1, kMsgChatToAll, true, kTap, Row::kChat, Row::kOnFoot, Row::kNetworked},
    {kKeyU, -1, kMsgChatToTeam, true, kTap, Row::kChat, Row::kOnFoot, Row::kNetworked},
    {kKeyI, -1, kMsgChatWhisper, true, kTap, Row::kChat, Row::kOnFoot, Row::kNetworked},
    {kKeyO, -1, kMsgChatReply, true, kTap, Row::kChat, Row::kOnFoot, Row::kNetworked},
    {kKey7, -1, kMsgChatMacro0, true, kTap, Row::kChat, Row::kOnFoot, Row::kNetworked},
    {kKey8, -1, kMsgChatMacro1, true, kTap, Row::kChat, Row::kOnFoot, Row::kNetworked},
    {kKey9, -1, kMsgChatMacro2, true, kTap, Row::kChat, Row::kOnFoot, Row::kNetworked},
    {kKey0, -1, kMsgChatMacro3, true, kTap, Row::kChat, Row::kOnFoot, Row::kNetworked},

    {kKeyWheelUp, -1, kMsgSmoothOpenDoor, true, kHuman, Row::kOther, Row::kOnFoot},
    {kKeyWheelDown, -1, kMsgSmoothCloseDoor, true, kHuman, Row::kOther, Row::kOnFoot},
    {kKeyV, -1, kMsgToggleNightVision, true, kSight},
    {kKeyM, -1, kMsgPushToTalk, true, kHold, Row::kOther, Row::kOnFoot},
    {kKeyB, -1, kMsgToggleSpecialVision, true, kSight},
    {kKeyF12, -1, kMsgTakeScreenshot, true, kBindReleaseOnly},
    {kKeyF5, -1, kMsgQuickSave, true, kSave, Row::kOther, Row::kAnyView, Row::kAlone},
    {kKeyF8, -1, kMsgQuickLoad, true, kSave, Row::kOther, Row::kAnyView, Row::kAlone},
    {kKeySpace, -1, kMsgPerformAction, true, kHuman},
    {kKeyGrave, kKeyNumpadEnter, kMsgToggleConsole, false, kHold},
    {kKeyEscape, -1, kMsgMenuKey, false, kHold},
};

constexpr Key kPointerKeys[] = {
    {kKeyMouseX, kMsgUiPointerAxisX, 0},
    {kKeyMouseY, kMsgUiPointerAxisY, 0},
    {kKeyLeftMouse, kMsgUiPrimaryDown, kButton, kMsgUiPrimaryUp},
    {kKeyRightMouse, kMsgUiSecondaryDown, kButton, kMsgUiSecondaryUp},
};

constexpr Key kOnFootKeys[] = {
    {kKeyMouseX, kMsgMouseLookX, kLook},
    {kKeyMouseY, kMsgMouseLookY, kLook},
};
constexpr Key kScopedKeys[] = {
    {kKeyMouseX, kMsgMouseLookX, kLook},
    {kKeyMouseY, kMsgMouseLookY, kLook},
    {kKeySpace, kMsgHoldBreath, kHuman},
};
constexpr Key kMenuKeys[] = {
    {kKeyMiddleMouse, kMsgUiMiddleDown, kButton, kMsgUiMiddleUp},
    {kKeyReturn, kMsgUiActivate, kTapWithKey},
    {kKeyEscape, kMsgMenuKey, kTap},
    {kKeyWheelUp, kMsgUiWheelUp, kTap},
    {kKeyWheelDown, kMsgUiWheelDown, kTap},
    {kKeyTab, kMsgUiKey, kBindReleaseOnly | kBindSendKey},
    {kKeyUp, kMsgUiKey, kPressWithKey},
    {kKeyDown, kMsgUiKey, kPressWithKey},
    {kKeyLeft, kMsgUiKey, kPressWithKey},
    {kKeyRight, kMsgUiKey, kPressWithKey},
    {kKeyNumpadMinus, kMsgUiKey, kPressWithKey},
    {kKeyNumpadPlus, kMsgUiKey, kPressWithKey},
    {kKeyGrave, kMsgToggleConsole, kBindPressOnly | kBindSendPressed}, // opens the console in match menus
};
constexpr Key kAdvancedOrderKeys[] = {{kKeyEscape, kMsgCloseAdvancedOrders, kTap}};
constexpr Action kAdvancedOrderActions[] = {{kMsgOpenAdvancedOrders, kMsgCloseAdvancedOrders, kTap}};
constexpr Key kMovieKeys[] = {
    {kKeyLeftMouse, kMsgSkipMovie, kTap},
    {kKeyReturn, kMsgSkipMovie, kTap},
    {kKeyEscape, kMsgSkipMovie, kTap},
    {kKeyBackspace, kMsgSkipMovie, kTap},
    {kKeySpace, kMsgSkipMovie, kTap},
};
constexpr Key kOrderMenuKeys[] = {{kKeyEscape, kMsgCloseOrderMenu, kTap}};
constexpr Action kOrderMenuActions[] = {{kMsgPerformAction, kMsgCloseOrderMenu, kTap}};
constexpr Key kRespawnKeys[] = {
    {kKeyLeft, kMsgPreviousInsertionZone, kTapWithKey},
    {kKeyRight, kMsgNextInsertionZone, kTapWithKey},
    {kKeySpace, kMsgConfirmRespawn, kTapWithKey},
    {kKeyEscape, kMsgMenuKey, kHold},
    {kKeyGrave, kMsgToggleConsole, kHold},
};
constexpr Key kSecurityCameraKeys[] = {
    {kKeySpace, kMsgOperateSecurityCamera, kHuman},
    {kKeyRight, kMsgNextSecurityCamera, kTap | kBindForObject},
    {kKeyLeft, kMsgPreviousSecurityCamera, kTap | kBindForObject},
    {kKeyEscape, kMsgMenuKey, kHold},
};
constexpr Action kSecurityCameraActions[] = {
    {kMsgUseItem, kMsgUseItem, kHuman},
    {kMsgToggleSpecialVision, kMsgToggleSpecialVision, kHuman},
    {kMsgToggleNightVision, kMsgToggleNightVision, kHuman},
};
constexpr Key kCaptureKeys[] = {
    {kKeyMouseX, kMsgUiPointerAxisX, 0},
    {kKeyMouseY, kMsgUiPointerAxisY, 0},
    {kKeyEscape, kMsgUiKey, kTapWithKey}, // cancels
};
constexpr Key kDeathViewKeys[] = {
    {kKeyF8, kMsgQuickLoad, kSave},
    {kKeyEscape, kMsgMenuKey, kHold}, // no menu opens automatically if the script ignores the player's death
};
constexpr Key kSpectatingKeys[] = {
    {kKeyLeft, kMsgSpectatePrevious, kTapWithKey},
    {kKeyRight, kMsgSpectateNext, kTapWithKey},
    {kKeyEscape, kMsgMenuKey, kHold},
    {kKeyGrave, kMsgToggleConsole, kHold},
};
constexpr Action kSpectatingActions[] = {
    {kMsgChatToAll, kMsgChatToAll, kTap},
    {kMsgChatToTeam, kMsgChatToTeam, kTap},
    {kMsgChatWhisper, kMsgChatWhisper, kTap},
    {kMsgChatReply, kMsgChatReply, kTap},
    {kMsgEnterChat, kMsgEnterChat, kBindReleaseOnly | kBindSendKey},
};
// clang-format on

constexpr OzeInputBindings kContexts[] = {
    {.view = Row::kOnFoot, .keys = kOnFootKeys, .isCursorCentred = true},
    {.view = Row::kScoped, .keys = kScopedKeys, .isCursorCentred = true},
    {.hasPointer = true, .keys = kMenuKeys, .isCursorCentred = false},
    {.hasPointer = true,
     .keys = kAdvancedOrderKeys,
     .actions = kAdvancedOrderActions,
     .isCursorCentred = false},
    {.stopsPlayers = true}, // the console
    {.keys = kMovieKeys, .isCursorCentred = false},
    {.hasPointer = true, .keys = kOrderMenuKeys, .actions = kOrderMenuActions, .isCursorCentred = false},
    {.hasPointer = true, .keys = kRespawnKeys, .isCursorCentred = false},
    {.hasPointer = true,
     .keys = kSecurityCameraKeys,
     .actions = kSecurityCameraActions,
     .isCursorCentred = false},
    {}, // kInputNothing
    {.keys = kCaptureKeys, .capturesKeys = true, .isCursorCentred = false},
    {.keys = kDeathViewKeys},
    {.hasPointer = true, .keys = kSpectatingKeys, .actions = kSpectatingActions, .isCursorCentred = false},
};
static_assert(std::size(kContexts) == kInputContextCount);

} // namespace

std::span<const DefaultKeyBinding> OzeInputBindings::GetActions()
{
    return kActions;
}

std::span<const OzeInputBindings::Key> OzeInputBindings::GetPointerKeys()
{
    return kPointerKeys;
}

const OzeInputBindings& OzeInputBindings::Get(std::int8_t context)
{
    return kContexts[std::size_t(context)];
}

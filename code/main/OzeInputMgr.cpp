#include "code/main/OzeInputMgr.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/main/OzeInputBindings.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFPaths.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFInputDeviceMgr.h"
#include "common/code/framework/BFKeyCode.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/framework/display/BFScreenRegion.h"
#include "common/code/ui/OzeUIMgr.h"
#include "platform/os/Files.h"

#include <algorithm>

namespace {

constexpr int kDeadZone = 50;

// Actions that last as long as their key is held, each with its opposite, which replaces it.
constexpr std::array<std::array<std::int32_t, 2>, 4> kSteady = {{{kMsgMoveForward, kMsgMoveBackward},
                                                                 {kMsgStepLeft, kMsgStepRight},
                                                                 {kMsgPeekLeft, kMsgPeekRight},
                                                                 {kMsgRun, kMsgRun}}};

// 1900 steps of a stick cover the whole display.
int ScaleToDisplay(int value, std::uint32_t flags)
{
    if ((flags & kBindScale) == 0) {
        return value;
    }
    const BFDisplayMgr& display = *BFDisplayMgr::Get();
    const int size = (flags & kBindScaleToWidth) != 0 ? display.GetWidth() : display.GetHeight();
    return value * size / 1900 + ((flags & kBindAdd) != 0 ? 0 : size / 2);
}

int ReadStick(int value, std::uint32_t flags, float& rest)
{
    value =
        ScaleToDisplay(value > 0 ? std::max(value - kDeadZone, 0) : std::min(value + kDeadZone, 0), flags);
    if ((flags & kBindSlowly) != 0) {
        const float rate = BFClockMgr::Get()->GetFrameTime() * 60 * 0.1f;
        const float step = value == 0 ? 0 : float(value) * (rate > 1 ? 1 / 11.0f : rate) + rest;
        value = int(step);
        rest = step - float(value); // carried over, so that the turn doesn't depend on the frame rate
    }
    return value;
}

const ClearRoomBehavior* FindClearing() // null unless the squad is clearing a room
{
    const FireTeamAI* const squad = OzeAIMgr::Get()->GetLocalFireTeam();
    return squad && squad->mBehaviors.IsCurrentType(ClearRoomBehavior::kType)
               ? static_cast<const ClearRoomBehavior*>(squad->mBehaviors.GetCurrent())
               : nullptr;
}

// Whether the context must wait until the player's menu or console closes: the game may go on behind them.
bool IsForLater(std::int8_t context)
{
    const bool isOfMenu = context == kInputMenu || context == kInputConsole || context == kInputKeyCapture;
    ShellRoot* const root = ShellRoot::Get();
    if (isOfMenu || !root || !BFGameStateMgr::Get()->IsGameType7()) {
        return false;
    }
    const auto isOpen = [](const BFComponent* screen) { return screen && screen->IsVisible(); };
    return isOpen(root->GetInGameScreen()) || isOpen(root->GetChild(ShellRoot::kConsole));
}

bool IsForThisGame(const DefaultKeyBinding& row)
{
    return row.mGame != (BFGameStateMgr::Get()->IsMultiplayer() ? DefaultKeyBinding::kAlone
                                                                : DefaultKeyBinding::kNetworked);
}

BFString GetOwnFile(const BFString& name)
{
    return BFGameStateMgr::Get()->GetPaths()->mRoot + "data/" + name;
}

} // namespace

OzeInputMgr::~OzeInputMgr()
{
    BFInputDeviceMgr::Instance().Shutdown(); // before its window is destroyed
}

int OzeInputMgr::Initialize(SDL_Window* window)
{
    if (const int status = Initialize(); status != 0) {
        mInitialized = false;
        return status;
    }
    LoadCurrentMapping("keys.xml");
    InstallContext(kInputMenu);
    BFInputDeviceMgr::Instance().Initialize(window);
    const BFDisplayMgr& display = *BFDisplayMgr::Get();
    for (std::size_t player = 0; player < mCursors.size(); ++player) {
        SetCursor(player, display.GetWidth() / 2, display.GetHeight() / 2);
    }
    return 0;
}

int OzeInputMgr::InitHandlers()
{
    using I = OzeInputMgr;
    static constexpr BFHandlerRow<I> kRows[] = {
        {kMsgSetInputContext, &I::HandleContext},
        {kMsgWindowFocus, &I::HandleFocus},
        {kMsgWindowActivation, &I::HandleActivation},
        {kMsgBlockGameInput, &I::HandleBlock},
        {kMsgSetStateBroadcast, &I::HandleStateBroadcast},
        {kMsgEnableLookInput, &I::HandleLookInput},
        {kMsgStopControlledObjects, &I::HandleStopObject},
        {kMsgPlayerTakesObject, &I::HandleStopObject},
        {kMsgMenuKey, &I::HandleMenuKey},
        {kMsgShowOrderPrompt, &I::HandleOrderPrompt},
        {kMsgClearOrderPrompt, &I::HandleOrderPromptGone},
    };
    return RegisterHandlers(*this, kRows);
}

void OzeInputMgr::LoadCurrentMapping(const BFString& fileName)
{
    BFString path;
    if (!BFFileSystem::Get().FindFile(fileName, path)) {
        path = GetOwnFile(fileName); // may be newer than the file system's index
        if (!FileExists(path)) {
            mKeyMapping.ResetToDefaults();
            SaveCurrentMapping(fileName);
            return;
        }
    }
    if (mKeyMapping.Load(path)) {
        mKeyFile.SetKnown(mKeyMapping);
    } else {
        BFErrorRecord("OzeInputMgr::LoadCurrentMapping") << "couldn't load file " << fileName << '\n';
    }
    bool isComplete = true;
    for (const DefaultKeyBinding& row : OzeInputBindings::GetActions()) {
        std::int32_t key1 = -1, key2 = -1;
        if (row.mIsBindable && !mKeyMapping.FindBinding(row.mAction, key1, key2)) {
            mKeyMapping.AddBinding(row.mKey1, row.mKey2, row.mAction);
            isComplete = false;
        }
    }
    if (!isComplete) {
        SaveCurrentMapping(fileName);
    }
}

void OzeInputMgr::SaveCurrentMapping(const BFString& fileName)
{
    mKeyMapping.FillDefaultsIfEmpty(OzeInputBindings::GetActions());
    if (!mKeyFile.Save(GetOwnFile(fileName), mKeyMapping)) {
        BFErrorRecord("OzeInputMgr::SaveCurrentMapping") << "couldn't save file " << fileName << '\n';
    }
}

const DefaultKeyBinding* OzeInputMgr::GetBindableRow(std::size_t row)
{
    const std::span<const DefaultKeyBinding> rows = OzeInputBindings::GetActions();
    return row < rows.size() ? &rows[row] : nullptr;
}

void OzeInputMgr::GetBindableActions(BFArray<KeyBinding>& actions)
{
    for (const DefaultKeyBinding& row : OzeInputBindings::GetActions()) {
        if (row.mIsBindable) {
            KeyBinding binding;
            binding.mAction = row.mAction;
            binding.mKey1 = row.mKey1;
            binding.mKey2 = row.mKey2;
            actions.Append(binding);
        }
    }
}

void OzeInputMgr::ApplyDefaultBindings(DefaultKeyBinding::View view) const
{
    for (const bool isBindable : {false, true}) { // the player's own bindings last, to override the others
        for (const DefaultKeyBinding& row : OzeInputBindings::GetActions()) {
            if (row.mIsBindable == isBindable && (row.mViews & view) != 0 && IsForThisGame(row)) {
                mKeyMapping.ApplyBinding(row);
            }
        }
    }
}

void OzeInputMgr::RebindAction(std::int32_t action, std::int32_t message, std::uint32_t flags) const
{
    std::int32_t key1 = -1, key2 = -1;
    mKeyMapping.FindBinding(action, key1, key2);
    for (const std::int32_t key : {key1, key2}) {
        if (key != -1) {
            BFInputDeviceMgr::Instance().SetBinding(key, message, flags);
        }
    }
}

// Alt releases the mouse for Alt+Tab, unless the player uses that key in missions. It may be held where its
// action doesn't exist: players who run with Alt also fire through a scope.
std::vector<int> OzeInputMgr::GetReleaseKeys(std::int8_t context) const
{
    std::vector<int> keys = {kKeyLeftAlt, kKeyRightAlt};
    if (!IsInPlay(context)) {
        return keys;
    }
    for (const DefaultKeyBinding& row : OzeInputBindings::GetActions()) {
        std::int32_t key1 = -1, key2 = -1;
        if (IsForThisGame(row) && mKeyMapping.FindBinding(row.mAction, key1, key2)) {
            std::erase_if(keys, [&](int key) { return key == key1 || key == key2; });
        }
    }
    return keys;
}

void OzeInputMgr::ResetInput()
{
    BFScreenRegion::SetFullScreen();
    BFInputDeviceMgr::Instance().ClearAllBindings();
}

void OzeInputMgr::InstallContext(std::int8_t context)
{
    const OzeInputBindings& bindings = OzeInputBindings::Get(context);
    BFInputDeviceMgr& devices = BFInputDeviceMgr::Instance();
    mContext = context;
    mIsPerformActionSuspended = false;
    mMayWalkOn = IsInPlay(context);
    devices.SetContext(context);
    devices.SetReleaseKeys(GetReleaseKeys(context));
    ResetInput();

    ApplyDefaultBindings(bindings.view);
    const auto bind = [&devices](std::span<const OzeInputBindings::Key> keys) {
        for (const OzeInputBindings::Key& key : keys) {
            devices.SetBinding(key.keyCode, key.message, key.flags, key.releaseMessage);
        }
    };
    if (bindings.hasPointer) {
        bind(OzeInputBindings::GetPointerKeys());
        RebindAction(kMsgTakeScreenshot, kMsgTakeScreenshot, kBindReleaseOnly | kBindSendPressed);
    }
    BFString name;
    for (int key = 0; bindings.capturesKeys && key < kKeyCodeCount; ++key) {
        if (KeyMapping::GetKeyName(key, name)) {
            devices.SetBinding(key, kMsgCaptureKey, kBindReleaseOnly | kBindSendPressed | kBindSendKey);
        }
    }
    bind(bindings.keys);
    for (const OzeInputBindings::Action& action : bindings.actions) {
        RebindAction(action.action, action.message, action.flags);
    }
    if (bindings.stopsPlayers) {
        SelectControlledObjects(-1);
    }
    if (context == kInputMovie) {
        devices.Pause(); // releasing a key pressed earlier must not skip the movie
    }
    mIsCursorCentred = bindings.isCursorCentred.value_or(mIsCursorCentred);
    if (OzeUIMgr* const ui = OzeUIMgr::Get()) {
        ui->ShowCursor(bindings.hasPointer);
    }
}

void OzeInputMgr::SetCursor(std::size_t player, int x, int y)
{
    mCursors.at(player) = {x, y};
    if (player == 0) {
        const BFDisplayMgr& display = *BFDisplayMgr::Get();
        BFInputDeviceMgr::Instance().SetCursorPosition((float(x) + 0.5f) / float(display.GetWidth()),
                                                       (float(y) + 0.5f) / float(display.GetHeight()));
    }
}

OzeInputMgr::Cursor OzeInputMgr::FindPointer() const
{
    const BFDisplayMgr& display = *BFDisplayMgr::Get();
    float x = 0, y = 0;
    BFInputDeviceMgr::Instance().GetCursorPosition(x, y);
    return {int(x * float(display.GetWidth())), int(y * float(display.GetHeight()))};
}

void OzeInputMgr::SelectControlledObjects(std::int32_t objectID)
{
    if (objectID != -1) {
        PostToLocalSlot(kMsgStopPlayerInput, objectID);
        return;
    }
    for (std::uint8_t player = 0; player < 2; ++player) {
        if (const std::int32_t id = BFGameStateMgr::Get()->GetLocalPlayerObjectID(player); id != -1) {
            PostToLocalSlot(kMsgStopPlayerInput, id);
        }
    }
    mPad.LeanAgain(); // the second player may be playing on, as matches don't pause
}

void OzeInputMgr::Update()
{
    BFInputDeviceMgr& devices = BFInputDeviceMgr::Instance();
    if (!mHasFocus || !mIsActive || mIsBlocked) {
        devices.Pause();
        ReleaseKeys();
        if (mHasFocus && mIsActive && mContext == kInputConsole) {
            UpdatePad(); // only the first player is typing
        }
        return;
    }
    if (mMayWalkOn && devices.IsReading() && !BFGameStateMgr::Get()->IsGamePaused()) {
        mMayWalkOn = false;
        WalkOn();
    }
    devices.Update();
    mCursors[0] = FindPointer(); // first, as clicks carry its position
    BFScreenRegion::Confine(mCursors[0].x, mCursors[0].y);
    const int width = BFDisplayMgr::Get()->GetWidth();
    for (const BFInputEvent& event : devices.GetEvents()) {
        if ((event.mFlags & kBindSystemKey) == 0 || !devices.IsAltDown()) {
            HandleEvent(event);
        }
    }
    ReleaseKeys();
    UpdatePad();
    if (BFDisplayMgr::Get()->GetWidth() != width) { // a menu with another resolution has opened
        mCursors[0] = FindPointer();
    }
    PlaceCursors();
}

void OzeInputMgr::UpdatePad()
{
    if (BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kSplitScreen)) {
        for (const BFInputEvent& event : mPad.Update()) {
            HandleEvent(event);
        }
    }
}

// In a scope, a menu or another window, a key may have another binding or none. Releasing it there must still
// end its action, or the player would run for ever and the microphone stay on.
void OzeInputMgr::ReleaseKeys()
{
    const std::vector<BFInputEvent> held = mHeld; // a copy, as posting changes mHeld
    for (BFInputEvent event : held) {
        if (!BFInputDeviceMgr::Instance().IsHeld(event.mKeyCode)) {
            event.mValue = 0;
            event.mContext = mContext;
            PostActionMessage(event);
        }
    }
}

// After a menu closes, the player walks on with all keys that are held, even those pressed in the menu.
void OzeInputMgr::WalkOn()
{
    constexpr std::uint32_t kFlags = kBindPressAndRelease | kBindSendPressed | kBindForObject;
    for (const auto& pair : kSteady) {
        for (const std::int32_t action : pair) {
            std::int32_t key1 = -1, key2 = -1;
            mKeyMapping.FindBinding(action, key1, key2);
            for (const std::int32_t key : {key1, key2}) {
                if (BFInputDeviceMgr::Instance().IsHeld(key) &&
                    std::ranges::count(mHeld, key, &BFInputEvent::mKeyCode) == 0) {
                    mHeld.push_back({action, key, 128, kFlags, 0, mContext});
                }
            }
        }
        PressAgain(pair.front());
    }
    mPad.LeanAgain();
}

// Repeats the latest press of a held key for this action or its opposite.
void OzeInputMgr::PressAgain(std::int32_t action)
{
    const auto pair = std::ranges::find_if(
        kSteady, [action](const auto& actions) { return std::ranges::count(actions, action) > 0; });
    if (pair == kSteady.end() || !IsInPlay(mContext)) { // a menu may have stopped the player
        return;
    }
    const auto last = std::find_if(mHeld.rbegin(), mHeld.rend(), [&pair](const BFInputEvent& press) {
        return std::ranges::count(*pair, press.mAction) > 0 &&
               BFInputDeviceMgr::Instance().IsHeld(press.mKeyCode);
    });
    if (last != mHeld.rend()) {
        BFInputEvent press = *last;
        press.mContext = mContext;
        PostActionMessage(press);
    }
}

void OzeInputMgr::NoteHeldKey(const BFInputEvent& event)
{
    std::erase_if(mHeld, [&event](const BFInputEvent& press) {
        return press.mAction == event.mAction && press.mKeyCode == event.mKeyCode;
    });
    const bool goesOn = (event.mFlags & kBindForObject) != 0 || event.mAction == kMsgPushToTalk;
    if (event.mValue > 0 && goesOn &&
        (event.mFlags & (kBindPressAndRelease | kBindAxis)) == kBindPressAndRelease) {
        mHeld.push_back(event);
    }
}

void OzeInputMgr::HandleEvent(BFInputEvent event)
{
    if (event.mAction == kMsgUiPointerAxisX || event.mAction == kMsgUiPointerAxisY) {
        return; // the system moves the pointer
    }
    if ((event.mFlags & kBindStick) != 0) {
        if (mContext == kInputMenu && std::abs(event.mValue) <= kDeadZone) {
            return;
        }
        if (event.mAction == kMsgMouseLookX || event.mAction == kMsgMouseLookY) {
            event.mValue =
                ReadStick(event.mValue, event.mFlags, mStickRests[event.mAction == kMsgMouseLookY]);
        }
    }
    PostActionMessage(event);
}

// Without a go code to give, the key makes the squad hold or follow, unless they are clearing a room.
std::uint16_t OzeInputMgr::GetGoCodeAction()
{
    const OzeAIMgr* const ai = OzeAIMgr::Get();
    if (!ai || ai->mOrderFlag) {
        return kMsgGoCode;
    }
    return FindClearing() ? 0 : kMsgToggleSquadHold;
}

void OzeInputMgr::PostActionMessage(const BFInputEvent& event)
{
    if (event.mPlayer == 0 && event.mContext != mContext) {
        return; // an earlier event has changed the context
    }
    const std::uint32_t flags = event.mFlags;
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    const std::int32_t objectID = state.GetLocalPlayerObjectID(std::uint8_t(event.mPlayer));
    if ((flags & kBindForObject) != 0 &&
        (objectID == -1 || ((flags & kBindWhilePaused) == 0 && state.IsGamePaused()))) {
        return;
    }
    if (event.mPlayer == 0) { // GamePadInput does this for the second player
        NoteHeldKey(event);
    }
    const std::uint16_t action =
        event.mAction == kMsgGoCode ? GetGoCodeAction() : std::uint16_t(event.mAction);
    if (action == 0) {
        if (event.mValue > 0 && FindClearing()->GetPhase() <= ClearRoomBehavior::kStacking) {
            // Without an answer, the key would seem dead.
            PostToLocalSlot(kMsgTeamVoiceCue, objectID, std::int32_t(kCueNegative));
        }
        return;
    }
    const BFRef<BFGameMessage> message = BFGameMessage::Create(action);
    if ((flags & kBindSendKey) != 0) {
        message->Add(event.mKeyCode);
    }
    if ((flags & kBindForObject) != 0) {
        message->Add(objectID);
    }
    if ((flags & kBindSendValue) != 0) {
        message->Add(event.mValue);
    }
    if ((flags & kBindSendPressed) != 0) {
        message->Add(event.mValue > 0);
    }
    if ((flags & kBindSendCursor) != 0) {
        const Cursor& cursor = mCursors.at(std::size_t(event.mPlayer));
        message->Add(cursor.x);
        message->Add(cursor.y);
    }
    if ((flags & kBindSendPlayer) != 0) {
        message->Add(event.mPlayer);
    }
    if ((flags & kBindDeferred) != 0) {
        OzeMessageMgr::Get()->PostDeferred(*message);
    } else {
        OzeMessageMgr::Get()->Post(*message);
    }
    if (event.mPlayer == 0 && event.mValue == 0) {
        PressAgain(event.mAction);
    }
}

void OzeInputMgr::PlaceCursors()
{
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    const BFDisplayMgr& display = *BFDisplayMgr::Get();
    for (Cursor& cursor : mCursors) {
        if (mIsCursorCentred && state.IsGameType7()) {
            cursor = {display.GetWidth() / 2, display.GetHeight() / 2};
        } else {
            BFScreenRegion::Confine(cursor.x, cursor.y);
        }
    }
    const Cursor first = mCursors[0];
    // With kAutoServe, the system's own pointer is visible and must not be moved.
    if (!state.TestFlags(BFGameStateMgr::kAutoServe) && first != FindPointer()) {
        SetCursor(0, first.x, first.y);
    }
    if (OzeUIMgr* const ui = OzeUIMgr::Get()) {
        ui->SetCursorPosition(first.x, first.y);
    }
}

void OzeInputMgr::HandleContext(const BFGameMessage& message)
{
    std::int8_t context = -1;
    std::optional<std::uint8_t> player;
    if (!message.Read(context, player) || context < 0 || context >= kInputContextCount) {
        return;
    }
    if (player.value_or(0) != 0) {
        mPad.SetContext(context);
    } else if (!IsForLater(context)) {
        InstallContext(context);
    }
}

void OzeInputMgr::HandleFocus(const BFGameMessage& message)
{
    message.Read(mHasFocus);
}

void OzeInputMgr::HandleActivation(const BFGameMessage& message)
{
    message.Read(mIsActive);
    if (!mIsActive) {
        SelectControlledObjects(-1);
    }
}

void OzeInputMgr::HandleBlock(const BFGameMessage& message)
{
    message.Read(mIsBlocked);
}

void OzeInputMgr::HandleStateBroadcast(const BFGameMessage& message)
{
    bool isRunning = !mIsBlocked;
    message.Read(isRunning);
    mIsBlocked = !isRunning;
}

void OzeInputMgr::HandleLookInput(const BFGameMessage& message)
{
    message.Read(mIsCursorCentred);
}

void OzeInputMgr::HandleStopObject(const BFGameMessage& message)
{
    std::int32_t objectID = -1;
    if (message.Read(objectID)) {
        SelectControlledObjects(objectID);
    }
}

void OzeInputMgr::HandleMenuKey(const BFGameMessage&)
{
    if (BFGameStateMgr::Get()->IsGameType7()) {
        SelectControlledObjects(-1);
    }
}

void OzeInputMgr::HandleOrderPrompt(const BFGameMessage& message)
{
    if (std::int32_t player = 0; message.Get(2, player) && player != 0) {
        mPad.SetOrderPrompt(true);
        return;
    }
    if (mContext != kInputOnFoot || mIsPerformActionSuspended) {
        return;
    }
    mIsPerformActionSuspended = true;
    RebindAction(kMsgPerformAction, kMsgOpenOrderMenu, kBindReleaseOnly);
}

void OzeInputMgr::HandleOrderPromptGone(const BFGameMessage& message)
{
    if (std::int32_t player = 0; message.Get(0, player) && player != 0) {
        mPad.SetOrderPrompt(false);
        return;
    }
    if (mContext == kInputOrderMenu || mIsPerformActionSuspended) {
        mIsPerformActionSuspended = false;
        SendLocalNotification(kInputOnFoot);
    }
}

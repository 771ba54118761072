#include "common/code/framework/BFInputDeviceMgr.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

constexpr int kFirstKey = kKeyEscape;

constexpr bool IsKeyCode(int keyCode)
{
    return keyCode >= 0 && keyCode < kKeyCodeCount;
}

constexpr std::size_t GetScanCode(int keyCode) // 0 if the code isn't a keyboard key
{
    constexpr std::uint8_t kOthers[] = {0x56, 0x57, 0x58, 0x64, 0x65, 0x66, 0x70, 0x73, 0x79, 0x7B, 0x7D,
                                        0x7E, 0x90, 0x91, 0x92, 0x93, 0x94, 0x95, 0x96, 0x97, 0x99, 0x9C,
                                        0x9D, 0xA0, 0xA1, 0xA2, 0xA4, 0xAE, 0xB0, 0xB2, 0xB5, 0xB7, 0xB8,
                                        0xC5, 0xC7, 0xC8, 0xC9, 0xCB, 0xCD, 0xCF, 0xD0, 0xD1, 0xD2, 0xD3};
    static_assert(std::size(kOthers) == kKeyCodeCount - kKeyOem102);
    if (keyCode < kFirstKey || keyCode >= kKeyCodeCount) {
        return 0;
    }
    return keyCode < kKeyOem102 ? std::size_t(keyCode - kFirstKey + 1) : kOthers[keyCode - kKeyOem102];
}

} // namespace

BFInputDeviceMgr& BFInputDeviceMgr::Instance()
{
    static BFInputDeviceMgr instance;
    return instance;
}

bool BFInputDeviceMgr::Initialize(SDL_Window* window)
{
    Shutdown();
    mEventCount = 0;
    mDevices = InputDevices::Open(window);
    SetContext(mContext);
    return mDevices != nullptr;
}

void BFInputDeviceMgr::Shutdown()
{
    mDevices.reset();
    mKeyboardActive = mMouseActive = false;
    mWheelKey = 0;
}

void BFInputDeviceMgr::Update()
{
    if (mDevices) {
        PollKeyboard();
        PollMouse();
        if (std::ranges::any_of(mReleaseKeys, [this](int keyCode) { return IsHeld(keyCode); })) {
            mDevices->Release();
        } else {
            Capture();
        }
    }
}

void BFInputDeviceMgr::Pause()
{
    mKeyboardActive = mMouseActive = false;
    mPressed.reset();
    mWheelKey = 0;
    if (mDevices) {
        mDevices->Release(); // Alt, which isn't read now, can't do it
    }
}

std::span<const BFInputEvent> BFInputDeviceMgr::GetEvents()
{
    return {mEvents.data(), std::exchange(mEventCount, 0)};
}

void BFInputDeviceMgr::SetBinding(int keyCode, int action, std::uint32_t flags, int alternateAction)
{
    if (IsKeyCode(keyCode)) {
        const bool system = keyCode == kKeyTab || keyCode == kKeyF4;
        mBindings[std::size_t(keyCode)] = {action, alternateAction, system ? flags | kBindSystemKey : flags};
    }
}

void BFInputDeviceMgr::ClearBinding(int keyCode)
{
    if (IsKeyCode(keyCode)) {
        Binding& binding = mBindings[std::size_t(keyCode)];
        binding.action = -1;
        binding.flags &= ~kBindSystemKey;
    }
}

void BFInputDeviceMgr::ClearAllBindings()
{
    for (int keyCode = 0; keyCode < kKeyCodeCount; ++keyCode) {
        ClearBinding(keyCode);
    }
}

void BFInputDeviceMgr::SetContext(int context)
{
    mContext = context;
    if (mDevices) {
        Capture();
    }
}

void BFInputDeviceMgr::Capture()
{
    mDevices->Capture(mContext == 0 || mContext == 1);
}

void BFInputDeviceMgr::SetCursorPosition(float x, float y)
{
    if (mDevices) {
        mDevices->SetCursor(x, y);
    }
}

void BFInputDeviceMgr::GetCursorPosition(float& x, float& y) const
{
    x = y = 0;
    if (mDevices) {
        mDevices->GetCursor(x, y);
    }
}

bool BFInputDeviceMgr::IsAltDown() const
{
    return IsHeld(kKeyLeftAlt) || IsHeld(kKeyRightAlt);
}

bool BFInputDeviceMgr::IsHeld(int keyCode) const
{
    const auto button = std::size_t(keyCode - kKeyLeftMouse);
    return keyCode >= kKeyLeftMouse && button < mMouse.buttons.size()
               ? mMouseActive && mMouse.buttons[button] != 0
               : mKeyboardActive && mKeyboard.keys[GetScanCode(keyCode)] != 0;
}

int BFInputDeviceMgr::GetPressedKey() const
{
    for (int keyCode = kFirstKey; mKeyboardActive && keyCode < kKeyCodeCount; ++keyCode) {
        if (mKeyboard.keys[GetScanCode(keyCode)] != 0) {
            return keyCode;
        }
    }
    for (std::size_t i = 0; mMouseActive && i < mMouse.buttons.size(); ++i) {
        if (mMouse.buttons[i] != 0) {
            return kKeyLeftMouse + int(i);
        }
    }
    return mWheelKey;
}

BFString BFInputDeviceMgr::GetKeyName(int keyCode) const
{
    const std::size_t scanCode = GetScanCode(keyCode);
    return mDevices && scanCode != 0 ? mDevices->GetKeyName(int(scanCode)) : BFString();
}

// The first state is only a baseline: keys pressed while the game wasn't reading the keyboard must not count
// as new.
void BFInputDeviceMgr::PollKeyboard()
{
    KeyboardState state;
    const bool comparable = std::exchange(mKeyboardActive, mDevices->ReadKeyboard(state));
    if (!mKeyboardActive) {
        mPressed.reset();
        return;
    }
    if (!comparable) {
        mDevices->ReadKeyboard(state); // a second read includes the release of keys tapped in the meantime
    }
    const KeyboardState old = std::exchange(mKeyboard, state);
    for (int keyCode = kFirstKey; comparable && keyCode < kKeyCodeCount; ++keyCode) {
        const std::size_t scanCode = GetScanCode(keyCode);
        if (state.keys[scanCode] != old.keys[scanCode] && !ReportKey(keyCode, state.keys[scanCode])) {
            return;
        }
    }
}

void BFInputDeviceMgr::PollMouse()
{
    MouseState state;
    mDevices->ReadMouse(state);
    if (!std::exchange(mMouseActive, true)) {
        mDevices->ReadMouse(mMouse);
        return;
    }
    const MouseState old = std::exchange(mMouse, state);
    if (state.x != 0) {
        ReportAxis(kKeyMouseX, state.x);
    }
    if (state.y != 0) {
        ReportAxis(kKeyMouseY, state.y);
    }
    PollWheel(state.wheel);
    for (std::size_t i = 0; i < state.buttons.size(); ++i) {
        if (state.buttons[i] != old.buttons[i]) {
            ReportKey(kKeyLeftMouse + int(i), state.buttons[i]);
        }
    }
}

// A wheel can't be held: each notch starts a turn, which ends with the next notch or once the wheel rests.
void BFInputDeviceMgr::PollWheel(int movement)
{
    constexpr int kNotch = 120;
    const auto report = [this](int value, std::uint32_t unless) {
        if (mWheelKey != 0 && (mBindings[std::size_t(mWheelKey)].flags & unless) == 0) {
            ReportAxis(mWheelKey, value);
        }
    };
    for (int notches = std::abs(movement) / kNotch; notches > 0; --notches) {
        report(0, kBindPressOnly);
        mWheelKey = movement > 0 ? kKeyWheelUp : kKeyWheelDown;
        report(1, kBindReleaseOnly);
    }
    if (movement == 0) {
        report(0, kBindPressOnly);
        mWheelKey = 0;
    }
}

// Returns false if the queue is full.
bool BFInputDeviceMgr::ReportKey(int keyCode, int value)
{
    const Binding& binding = mBindings[std::size_t(keyCode)];
    const bool wasPressed = mPressed[std::size_t(keyCode)];
    const bool released = value == 0;
    mPressed[std::size_t(keyCode)] = !released;
    if (!released) {
        mMeanings[std::size_t(keyCode)] = binding.action;
    }
    if (binding.action == -1) {
        return true;
    }
    // Releasing a key that was pressed for another action, such as the trigger before a menu opened, must not
    // click anything.
    const bool isTap = (binding.flags & kBindReleaseOnly) != 0 || binding.alternateAction != -1;
    if (released && isTap && wasPressed && mMeanings[std::size_t(keyCode)] != binding.action) {
        return true;
    }
    int action = binding.action;
    if ((binding.flags & kBindPressAndRelease) != 0) {
        if (released && binding.alternateAction != -1) {
            action = binding.alternateAction;
        }
    } else if ((binding.flags & (released ? kBindPressOnly : kBindReleaseOnly)) != 0 ||
               (released && (binding.flags & kBindReleaseOnly) != 0 && !wasPressed)) {
        return true;
    }
    return PushEvent(action, keyCode, value, binding.flags);
}

void BFInputDeviceMgr::ReportAxis(int keyCode, int value)
{
    const Binding& binding = mBindings[std::size_t(keyCode)];
    if (binding.action != -1) {
        PushEvent(binding.action, keyCode, value, binding.flags | kBindAxis);
    }
}

bool BFInputDeviceMgr::PushEvent(int action, int keyCode, int value, std::uint32_t flags)
{
    if (mEventCount == mEvents.size()) {
        return false;
    }
    mEvents[mEventCount++] = {action, keyCode, value, flags, 0, mContext};
    return true;
}

#pragma once

#include "common/code/core/BFString.h"
#include "common/code/framework/BFInputEvent.h"
#include "common/code/framework/BFKeyCode.h"
#include "platform/input/InputDevices.h"

#include <array>
#include <bitset>
#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

// Polls the keyboard and the mouse once a frame and reports changes as the actions that the keys are bound
// to. Key codes outside BFKeyCode are ignored.
class BFInputDeviceMgr {
public:
    static BFInputDeviceMgr& Instance();

    bool Initialize(SDL_Window* window);
    void Shutdown();
    void Update();
    void Pause();                              // frees the mouse and drops input until the next update
    std::span<const BFInputEvent> GetEvents(); // empties the queue; valid until the next Update

    int GetDeviceCount() const { return mDevices ? 2 : 0; }
    bool IsValidDevice(int index) const { return index >= 0 && index < GetDeviceCount(); }

    void SetBinding(int keyCode, int action, std::uint32_t flags, int alternateAction = -1);
    void ClearBinding(int keyCode);
    void ClearAllBindings();
    void ClearInputState(int keyCode) { ClearBinding(keyCode); } // the next context binds the key again

    // Copied into every event. Contexts 0 and 1, in which the mouse turns the player, capture the mouse.
    void SetContext(int context);
    int GetContext() const { return mContext; }
    // Held keys that release the mouse: some window managers can't switch windows while it is captured.
    void SetReleaseKeys(std::vector<int> keyCodes) { mReleaseKeys = std::move(keyCodes); }

    // The system's pointer, as fractions of the window's width and height. All contexts that don't capture
    // the mouse use it.
    void SetCursorPosition(float x, float y);
    void GetCursorPosition(float& x, float& y) const;
    void GetMouseDelta(int& x, int& y) const { x = y = 0; } // movement is only reported by events

    bool IsReading() const { return mKeyboardActive; } // false from a pause until the update after it
    bool IsAltDown() const;
    bool IsHeld(int keyCode) const;         // also for keys without a binding
    int GetPressedKey() const;              // for prompts that wait for any key; 0 if none is pressed
    BFString GetKeyName(int keyCode) const; // empty for the mouse

private:
    struct Binding {
        std::int32_t action = -1, alternateAction = -1;
        std::uint32_t flags = 0;
    };

    BFInputDeviceMgr() = default;
    void Capture();
    void PollKeyboard();
    void PollMouse();
    void PollWheel(int movement);
    bool ReportKey(int keyCode, int value);
    void ReportAxis(int keyCode, int value);
    bool PushEvent(int action, int keyCode, int value, std::uint32_t flags);

    std::unique_ptr<InputDevices> mDevices;
    KeyboardState mKeyboard = {};
    MouseState mMouse = {};
    std::bitset<kKeyCodeCount> mPressed;                    // keys seen going down
    std::array<std::int32_t, kKeyCodeCount> mMeanings = {}; // actions of pressed keys when they went down
    bool mKeyboardActive = false; // mKeyboard was read by the last poll, so it can be compared
    bool mMouseActive = false;
    int mWheelKey = 0; // the direction in which the wheel is turning, or 0
    std::array<Binding, kKeyCodeCount> mBindings;
    std::vector<int> mReleaseKeys;
    std::array<BFInputEvent, 64> mEvents;
    std::size_t mEventCount = 0;
    int mContext = -1;
};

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

// Reads the keyboard and the mouse once a frame and reports what changed, as the actions that keys are bound
// to. Key codes are those of BFKeyCode; others are ignored.
class BFInputDeviceMgr {
public:
    static BFInputDeviceMgr& Instance();

    bool Initialize(SDL_Window* window);
    void Shutdown();
    void Update();
    void Pause();                              // what happens until the next update is no news
    std::span<const BFInputEvent> GetEvents(); // takes them; they stay valid until the next Update

    int GetDeviceCount() const { return mDevices ? 2 : 0; }
    bool IsValidDevice(int index) const { return index >= 0 && index < GetDeviceCount(); }

    void SetBinding(int keyCode, int action, std::uint32_t flags, int alternateAction = -1);
    void ClearBinding(int keyCode);
    void ClearAllBindings();
    void ClearInputState(int keyCode) { ClearBinding(keyCode); } // until the next context binds it again

    // Copied into every event. The two contexts in which the mouse turns the player, 0 and 1, capture it.
    void SetContext(int context);
    int GetContext() const { return mContext; }

    // The system's pointer, in parts of the window's width and height. It is that of all contexts which don't
    // capture the mouse.
    void SetCursorPosition(float x, float y);
    void GetCursorPosition(float& x, float& y) const;
    void GetMouseDelta(int& x, int& y) const { x = y = 0; } // events alone tell movement

    bool IsReading() const { return mKeyboardActive; } // not in the first frame after a pause
    bool IsAltDown() const;
    bool IsHeld(int keyCode) const;         // whether or not it is bound to anything
    int GetPressedKey() const;              // for prompts that wait for any key; 0 when there is none
    BFString GetKeyName(int keyCode) const; // empty for the mouse

private:
    struct Binding {
        std::int32_t action = -1, alternateAction = -1;
        std::uint32_t flags = 0;
    };

    BFInputDeviceMgr() = default;
    void PollKeyboard();
    void PollMouse();
    void PollWheel(int movement);
    bool ReportKey(int keyCode, int value);
    void ReportAxis(int keyCode, int value);
    bool PushEvent(int action, int keyCode, int value, std::uint32_t flags);

    std::unique_ptr<InputDevices> mDevices;
    KeyboardState mKeyboard = {};
    MouseState mMouse = {};
    std::bitset<kKeyCodeCount> mPressed;                    // those seen going down
    std::array<std::int32_t, kKeyCodeCount> mMeanings = {}; // the actions that they had then
    bool mKeyboardActive = false; // the last poll could read it, so its state can be compared with
    bool mMouseActive = false;
    int mWheelKey = 0; // the direction in which the wheel is turning
    std::array<Binding, kKeyCodeCount> mBindings;
    std::array<BFInputEvent, 64> mEvents;
    std::size_t mEventCount = 0;
    int mContext = -1;
};

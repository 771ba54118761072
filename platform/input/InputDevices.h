#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>

struct SDL_Window;

struct KeyboardState {
    std::array<std::uint8_t, 256> keys; // by scan code; 128: pressed
};

struct MouseState {
    int x, y, wheel;                     // movement since the last read; a notch of the wheel is 120
    std::array<std::uint8_t, 8> buttons; // left, right, middle and the others; 128: pressed
};

// The current state of keyboard and mouse. When a key or button changes and changes back between two reads,
// the next read reports the first change and the one after it the second. Main thread only.
class InputDevices {
public:
    static std::unique_ptr<InputDevices> Open(SDL_Window* window); // null without a window
    virtual ~InputDevices() = default;

    virtual bool ReadKeyboard(KeyboardState& state) = 0; // false while the window has no focus
    virtual void ReadMouse(MouseState& state) = 0;
    virtual std::string GetKeyName(int scanCode) const = 0;
    // The system's pointer, as fractions of the window's width and height.
    virtual void SetCursor(float x, float y) = 0;
    virtual void GetCursor(float& x, float& y) const = 0;
    // Hides the pointer and lets the mouse move without limits. Nothing can be typed meanwhile.
    virtual void Capture(bool on) = 0;
    virtual void Release() = 0; // lets other programs use the mouse until the next call of Capture
};

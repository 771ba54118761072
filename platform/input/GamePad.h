#pragma once

#include <array>
#include <memory>

// Reads the first game pad found, which may be plugged in at any time. Main thread only.
class GamePad {
public:
    enum Stick { kLeftX, kLeftY, kRightX, kRightY, kStickCount }; // positive to the right and down
    enum Button {
        kSouth, // the four face buttons, by position
        kEast,
        kWest,
        kNorth,
        kBack,
        kStart,
        kLeftStick,
        kRightStick,
        kLeftShoulder,
        kRightShoulder,
        kUp,
        kDown,
        kLeft,
        kRight,
        kLeftTrigger,
        kRightTrigger,
        kButtonCount
    };
    struct State {
        std::array<int, kStickCount> sticks = {}; // -1000 to 1000
        std::array<bool, kButtonCount> buttons = {};
    };

    GamePad();
    ~GamePad();
    GamePad(const GamePad&) = delete;
    GamePad& operator=(const GamePad&) = delete;

    State Read(); // all zero without a game pad

private:
    struct Device;
    std::unique_ptr<Device> mDevice;
};

#pragma once

#include <array>
#include <memory>

// The first game pad that there is, as it is at this moment. It may be plugged in at any time. Main thread
// only.
class GamePad {
public:
    enum Stick { kLeftX, kLeftY, kRightX, kRightY, kStickCount }; // to the right and down
    enum Button {
        kSouth, // the four by their places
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

    State Read(); // at rest while there is none

private:
    struct Device;
    std::unique_ptr<Device> mDevice;
};

#pragma once

#include <cstdint>

// Flags of a binding. OzeInputMgr defines more. Events contain all flags of their binding.
enum BFBindingFlags : std::uint32_t {
    kBindPressAndRelease = 0x100, // a release reports the alternate action, if there is one
    kBindReleaseOnly = 0x200,     // for the wheel: reports only the end of a turn
    kBindPressOnly = 0x400,       // for the wheel: reports only the start of a turn
    kBindAxis = 0x1000000,        // in events only: from a mouse axis or the wheel
    kBindSystemKey = 0x2000000,   // Tab and F4, which the desktop uses while Alt is down
};

// A change of a bound key, button, axis or wheel since the last frame.
struct BFInputEvent {
    std::int32_t mAction;
    std::int32_t mKeyCode;
    std::int32_t mValue; // key and button: 128 pressed, 0 released; axis: movement; wheel: 1 turning, 0 ended
    std::uint32_t mFlags;
    std::int32_t mPlayer; // player of a split screen; always 0 for the keyboard and the mouse
    std::int32_t mContext;
};

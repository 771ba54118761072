#pragma once

#include <cstdint>

// Flags of a binding. The input manager has more of its own; events carry them all.
enum BFBindingFlags : std::uint32_t {
    kBindPressAndRelease = 0x100, // a release reports the alternate action when there is one
    kBindReleaseOnly = 0x200,     // for the wheel: nothing when a turn starts
    kBindPressOnly = 0x400,       // for the wheel: nothing when a turn ends
    kBindAxis = 0x1000000,        // in events only: from a mouse axis or the wheel
    kBindSystemKey = 0x2000000,   // Tab and F4, which mean something else to the desktop while Alt is down
};

// What a bound key, button, axis or wheel has done since the last frame.
struct BFInputEvent {
    std::int32_t mAction;
    std::int32_t mKeyCode;
    std::int32_t mValue; // key and button: 128 pressed, 0 released; axis: movement; wheel: 1 turning, 0 ended
    std::uint32_t mFlags;
    std::int32_t mPlayer; // whose cursor; always 0 from the keyboard and the mouse
    std::int32_t mContext;
};

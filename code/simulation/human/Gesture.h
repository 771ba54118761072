#pragma once

#include <cstdint>

// Gestures that a person makes on request: the values of HumanControls::mGesture.
namespace Gesture {

constexpr std::uint32_t kNone = 0, kFlinch = 1, kSignal = 3, kFidget = 4;
constexpr std::uint32_t kFirstHandSign = 5, kLastHandSign = 11;
constexpr std::uint32_t kStackUp = 5, kAllClear = 6, kContact = 7; // these are hand signs, too
constexpr std::uint32_t kPeekLeft = 12, kPeekRight = 13, kBrace = 14, kKick = 17;

} // namespace Gesture

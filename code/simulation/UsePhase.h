#pragma once

#include <cstdint>

// How far the use of a thing has come, as kMsgUseObject and kMsgManipulateObject tell it.
enum UsePhase : std::uint8_t { kUseStarted, kUseCompleted, kUseBrokenOff };

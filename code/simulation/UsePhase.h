#pragma once

#include <cstdint>

// The progress of using an object, as sent in kMsgUseObject and kMsgManipulateObject.
enum UsePhase : std::uint8_t { kUseStarted, kUseCompleted, kUseBrokenOff };

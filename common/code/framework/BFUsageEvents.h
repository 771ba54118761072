#pragma once

#include <functional>

// What people do with the demo is told to a hook. Without one, as in the full game, nothing is told.
using BFUsageEventHook = std::function<void(const char* event, const char* detail, bool flag)>;
void SetUsageEventHook(BFUsageEventHook hook);
void TellUsageEvent(const char* event, const char* detail, bool flag);
void TellLevelStart(const char* level);
void TellLevelStop(); // of the one that was started last; nothing without one

void TrackUsageEvent(const char* event, const char* detail, bool flag); // the demo's hook

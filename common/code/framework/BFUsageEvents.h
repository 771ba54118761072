#pragma once

#include <functional>

// Reports the use of the demo to a hook. The full game sets no hook, so nothing is reported.
using BFUsageEventHook = std::function<void(const char* event, const char* detail, bool flag)>;
void SetUsageEventHook(BFUsageEventHook hook);
void TellUsageEvent(const char* event, const char* detail, bool flag);
void TellLevelStart(const char* level);
void TellLevelStop(); // reports the end of the level started last, if any

void TrackUsageEvent(const char* event, const char* detail, bool flag); // the demo's hook

#pragma once

// Told what people do with the demo. Null in the full game: nothing is told.
using BFUsageEventHook = void (*)(const char* event, const char* detail, bool flag);
inline BFUsageEventHook gUsageEventHook = nullptr;

void TrackUsageEvent(const char* event, const char* detail, bool flag); // the demo's hook

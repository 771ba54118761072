#pragma once

// The publisher's count of usage events: event, detail, "true" or "false", version. Null: nothing is sent.
using TrackingCountFunction = void (*)(const char* event, const char* detail, const char* flag,
                                       const char* version);
inline TrackingCountFunction TrackingCount = nullptr;

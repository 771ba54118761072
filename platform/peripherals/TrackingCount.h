#pragma once

// Reports a usage event to the publisher. The flag is "true" or "false". Null: nothing is sent.
using TrackingCountFunction = void (*)(const char* event, const char* detail, const char* flag,
                                       const char* version);
inline TrackingCountFunction TrackingCount = nullptr;

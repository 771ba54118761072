#include "common/code/framework/BFUsageEvents.h"

#include "platform/peripherals/TrackingCount.h"

namespace {

BFUsageEventHook gHook;

} // namespace

void SetUsageEventHook(BFUsageEventHook hook)
{
    gHook = std::move(hook);
}

void TellUsageEvent(const char* event, const char* detail, bool flag)
{
    if (gHook) {
        gHook(event, detail, flag);
    }
}

void TrackUsageEvent(const char* event, const char* detail, bool flag)
{
    if (TrackingCount) {
        TrackingCount(event, detail, flag ? "true" : "false", "2.1.0.1");
    }
}

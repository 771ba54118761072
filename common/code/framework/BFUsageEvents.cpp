#include "common/code/framework/BFUsageEvents.h"

#include "platform/peripherals/TrackingCount.h"

void TrackUsageEvent(const char* event, const char* detail, bool flag)
{
    if (TrackingCount) {
        TrackingCount(event, detail, flag ? "true" : "false", "2.1.0.1");
    }
}

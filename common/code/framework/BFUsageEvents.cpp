#include "common/code/framework/BFUsageEvents.h"

#include "platform/peripherals/TrackingCount.h"

#include <string>
#include <utility>

namespace {

BFUsageEventHook gHook;
std::string gLevel; // the level being played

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

void TellLevelStart(const char* level)
{
    gLevel = level;
    if (!gLevel.empty()) {
        TellUsageEvent("BRIMWALL.LEVEL_START", level, true);
    }
}

void TellLevelStop()
{
    if (const std::string level = std::exchange(gLevel, {}); !level.empty()) {
        TellUsageEvent("BRIMWALL.LEVEL_STOP", level.c_str(), true);
    }
}

void TrackUsageEvent(const char* event, const char* detail, bool flag)
{
    if (TrackingCount) {
        TrackingCount(event, detail, flag ? "true" : "false", "2.1.0.1");
    }
}

#include "platform/os/Clock.h"

#include <gtest/gtest.h>

TEST(Clock, TicksFollowTheirSource)
{
    SetTickSource([]() -> std::uint32_t { return 42; });
    EXPECT_EQ(GetTickMs(), 42u);
    SetTickSource(nullptr);
    const std::uint32_t tick = GetTickMs();
    const std::int64_t end = GetCounterNs() + 3'000'000;
    while (GetCounterNs() < end) {
    }
    EXPECT_GE(GetTickMs() - tick, 2u);
}

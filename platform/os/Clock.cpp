#include "platform/os/Clock.h"

#include <atomic>
#include <chrono>

namespace {

std::atomic<std::uint32_t (*)()> gTickSource; // the transport's thread reads the time too

} // namespace

std::uint32_t GetTickMs()
{
    const auto source = gTickSource.load();
    return source ? source() : std::uint32_t(GetCounterNs() / 1'000'000);
}

std::int64_t GetCounterNs()
{
    return std::chrono::nanoseconds(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void SetTickSource(std::uint32_t (*source)())
{
    gTickSource = source;
}

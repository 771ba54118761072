#include "platform/net/Lookup.h"

#include "platform/net/Socket.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <system_error>
#include <thread>

namespace net {

struct Lookup::Answer {
    std::mutex mutex;
    std::condition_variable hasCome;
    std::optional<std::vector<std::uint32_t>> addresses;
};

Lookup::Lookup(const std::string& name) : mAnswer(std::make_shared<Answer>())
{
    const auto ask = [answer = mAnswer, name] {
        std::vector<std::uint32_t> addresses;
        Resolve(name, addresses);
        const std::scoped_lock lock(answer->mutex);
        answer->addresses = std::move(addresses);
        answer->hasCome.notify_all();
    };
    try {
        std::thread(ask).detach();
    } catch (const std::system_error&) { // no thread available
        mAnswer->addresses.emplace();
    }
}

std::optional<std::vector<std::uint32_t>> Lookup::Wait(int timeoutMs) const
{
    std::unique_lock lock(mAnswer->mutex);
    mAnswer->hasCome.wait_for(lock, std::chrono::milliseconds(timeoutMs),
                              [this] { return mAnswer->addresses.has_value(); });
    return mAnswer->addresses;
}

} // namespace net

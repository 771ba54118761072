#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>

namespace snd {

// Records 16-bit mono samples into a ring buffer. Main thread only.
class Microphone {
public:
    // Driver "device", or "manual", which only records what Feed passes. The size of the buffer in bytes must
    // be a whole number of samples. Null without a microphone.
    static std::unique_ptr<Microphone> Open(std::string_view driver, int rate, std::size_t bytes);
    virtual ~Microphone() = default;
    virtual bool Start() = 0; // records from the start of the buffer
    virtual void Stop() = 0;
    virtual bool GetCursor(std::size_t& byte) = 0; // end of the recorded sound; false when disconnected
    // Two parts when the range wraps, else the second is empty. Valid until the next GetCursor.
    virtual std::array<std::span<const std::byte>, 2> Lock(std::size_t from, std::size_t bytes) = 0;
    virtual void Feed(std::span<const std::int16_t> samples) = 0;
};

} // namespace snd

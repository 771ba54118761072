#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace net {

// Asks a name server on a thread of its own. A server may take many seconds or never answer, so whoever asked
// can go at any time; the thread owns all that it touches.
class Lookup {
public:
    explicit Lookup(const std::string& name);

    // Nothing while it still asks; 0 when there is no such name.
    std::optional<std::uint32_t> Wait(int timeoutMs) const;

private:
    struct Answer;
    std::shared_ptr<Answer> mAnswer;
};

} // namespace net

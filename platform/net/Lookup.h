#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace net {

// Resolves a host name on a thread of its own. A name server may take many seconds or never answer, so this
// object can be destroyed at any time; the thread owns all data that it uses.
class Lookup {
public:
    explicit Lookup(const std::string& name);

    // Nothing until the lookup is complete; no addresses when the name doesn't exist.
    std::optional<std::vector<std::uint32_t>> Wait(int timeoutMs) const;

private:
    struct Answer;
    std::shared_ptr<Answer> mAnswer;
};

} // namespace net

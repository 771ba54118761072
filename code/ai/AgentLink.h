#pragma once

#include <cstdint>

class HumanAI;

// Somebody whom an agent leads, follows or gives way to. He is looked up whenever he is asked for, as he may
// have gone since, and a saved game knows him by the same id.
class AgentLink {
public:
    static constexpr std::int32_t kNobody = -1;

    AgentLink() = default;
    explicit AgentLink(const HumanAI* agent);

    HumanAI* Get() const; // null when there is none, or no longer
    bool IsSet() const { return mHumanId != kNobody; }
    friend bool operator==(const AgentLink&, const AgentLink&) = default;

    std::int32_t mHumanId = kNobody; // the object of his human
};

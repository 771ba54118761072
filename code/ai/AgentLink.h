#pragma once

#include <cstdint>

class HumanAI;

// A reference to another agent, such as a leader or escort. It stores the object id of the agent's human,
// which saved games keep, and looks the agent up on each use, as it may be gone by then.
class AgentLink {
public:
    static constexpr std::int32_t kNobody = -1;

    AgentLink() = default;
    explicit AgentLink(const HumanAI* agent);

    HumanAI* Get() const; // null if unset or the agent is gone
    bool IsSet() const { return mHumanId != kNobody; }
    friend bool operator==(const AgentLink&, const AgentLink&) = default;

    std::int32_t mHumanId = kNobody; // object id of the agent's human
};

#pragma once

#include "code/ai/agent/HumanAI.h"

// People kept ready outside the world. Until they are in play, their agents have no fire team.
class SimObjectPool {
public:
    struct Person {
        BFRef<HumanAI> agent;
        std::int32_t human = -1; // the object id
    };

    SimObjectPool(const BFString& name, std::uint16_t id) : mName(name), mID(id) {}

    std::size_t CountFree() const;
    const Person* TakeFree(); // people take turns; null if all are in play

    BFString mName;
    std::uint16_t mID;
    BFString mGameFile; // character set of these people
    std::size_t mNext = 0;
    std::vector<Person> mPeople;
};

#pragma once

#include "code/ai/agent/HumanAI.h"

// People whom a mission keeps ready, out of the world, each with an agent who has no fire team yet.
class SimObjectPool {
public:
    struct Person {
        BFRef<HumanAI> agent;
        std::int32_t human = -1; // the object id
    };

    SimObjectPool(const BFString& name, std::uint16_t id) : mName(name), mID(id) {}

    std::size_t CountFree() const;
    const Person* TakeFree(); // they take turns; null when all are in play

    BFString mName;
    std::uint16_t mID;
    BFString mGameFile; // what kind of people they are
    std::size_t mNext = 0;
    std::vector<Person> mPeople;
};

#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/paths/CoverPlace.h"
#include "common/code/core/BFBinaryExchange.h"
#include "common/code/core/BFString.h"

#include <vector>

class Behavior;
class BehaviorList;

// Reads or writes the fields of a behaviour, which are listed only once for both.
class BehaviorStream : public BFBinaryExchange {
public:
    using BFBinaryExchange::BFBinaryExchange;
    template <class... T> void operator()(T&... fields) { (Exchange(fields), ...); }

private:
    template <class T> void Exchange(T& field) { BFBinaryExchange::operator()(field); }
    template <class T> void Exchange(std::vector<T>& fields)
    {
        fields.resize(Count(fields.size(), sizeof(T)));
        for (T& field : fields) {
            Exchange(field);
        }
    }
    void Exchange(AgentLink& link) { Exchange(link.mHumanId); }
    void Exchange(CoverPlace& place); // stores the ids of room and point
    void Exchange(BFSimLadder*& ladder);
    void Exchange(BFRef<Behavior>& behavior);
    void Exchange(BehaviorList& list);
};

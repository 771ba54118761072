#pragma once

#include "common/code/core/BFRef.h"

#include <cstddef>
#include <deque>

class Behavior;
class FireTeamAI;
class HumanAI;
struct BehaviorOutcome;

// What an agent or a fire team does, one thing after the other. The first one is current.
class BehaviorList {
public:
    BehaviorList();
    ~BehaviorList();
    BehaviorList(const BehaviorList&) = delete;
    BehaviorList& operator=(const BehaviorList&) = delete;

    bool IsEmpty() const { return mItems.empty(); }
    std::size_t GetSize() const { return mItems.size(); }
    Behavior* GetCurrent() const { return mItems.empty() ? nullptr : mItems.front().Get(); }
    bool IsCurrentType(int type) const;
    bool ContainsType(int type) const; // here or in a sub-list

    void PushFront(BFRef<Behavior> behavior);
    void PushBack(BFRef<Behavior> behavior);
    void Remove(Behavior& behavior); // wherever it stands; nothing when it has gone
    void RemoveFront();              // of a composite the first of its parts
    void Clear();

    // One step of the current behaviour, which may change this list as it likes.
    void ProcessTeam(FireTeamAI& team);
    void ProcessAgent(HumanAI& agent);

private:
    template <class Owner> void Process(Owner& owner, BehaviorOutcome (Behavior::*step)(Owner&));

    std::deque<BFRef<Behavior>> mItems;
};

#pragma once

#include "common/code/core/BFRef.h"

#include <cstddef>
#include <cstdint>
#include <deque>
#include <iosfwd>

class Behavior;
class FireTeamAI;
class HumanAI;
struct BehaviorOutcome;

// The behaviours of an agent or a fire team, which run one after another. The first one is current.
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
    Behavior* FindCurrent(int type) const; // the current behaviour or its current part
    Behavior* Find(int type) const;        // the first one here or in a sub-list
    bool ContainsType(int type) const { return Find(type) != nullptr; }

    void PushFront(BFRef<Behavior> behavior);
    void PushBack(BFRef<Behavior> behavior);
    void Remove(Behavior& behavior); // does nothing if it isn't in the list
    void RemoveFront();              // removes only the first part of a composite
    BFRef<Behavior> PopFront();      // doesn't end it; null if the list is empty
    void Clear();

    // The index counts the parts of composites, but not the composites. Null if there are fewer.
    Behavior* GetLeafAt(std::size_t index) const;
    void RemoveAt(std::size_t leaf);
    // These indices count all behaviours in pre-order: each one before its parts.
    bool FindPreorderIndex(const Behavior& behavior, std::int32_t& index) const;
    Behavior* GetAtPreorderIndex(std::int32_t index) const;

    // Runs one step of the current behaviour, which may change this list.
    void ProcessTeam(FireTeamAI& team);
    void ProcessAgent(HumanAI& agent);

    void ReadBin(std::istream& in); // ResolveBehaviorLinks restores the links
    void WriteBin(std::ostream& out) const { WriteFrom(0, out); }

private:
    template <class Owner> void Process(Owner& owner, BehaviorOutcome (Behavior::*step)(Owner&));

    template <class Visit> Behavior* Walk(const Visit& visit) const; // stops when `visit` returns true
    void ReadChain(std::istream& in, int depth);
    void WriteFrom(std::size_t index, std::ostream& out) const;

    std::deque<BFRef<Behavior>> mItems;
};

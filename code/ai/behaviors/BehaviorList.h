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
    Behavior* FindCurrent(int type) const; // the current one, or the part of it that is under way
    bool ContainsType(int type) const;     // here or in a sub-list

    void PushFront(BFRef<Behavior> behavior);
    void PushBack(BFRef<Behavior> behavior);
    void Remove(Behavior& behavior); // wherever it stands; nothing when it has gone
    void RemoveFront();              // of a composite the first of its parts
    BFRef<Behavior> PopFront();      // lives on; null when there is none
    void Clear();

    // The parts of composites in their place, without the composites; null when there are fewer.
    Behavior* GetLeafAt(std::size_t index) const;
    void RemoveAt(std::size_t leaf);
    // Places of all, each before its own parts.
    bool FindPreorderIndex(const Behavior& behavior, std::int32_t& index) const;
    Behavior* GetAtPreorderIndex(std::int32_t index) const;

    // One step of the current behaviour, which may change this list as it likes.
    void ProcessTeam(FireTeamAI& team);
    void ProcessAgent(HumanAI& agent);

    void ReadBin(std::istream& in); // what was handed over is joined by ResolveBehaviorLinks
    void WriteBin(std::ostream& out) const { WriteFrom(0, out); }

private:
    template <class Owner> void Process(Owner& owner, BehaviorOutcome (Behavior::*step)(Owner&));

    template <class Visit> Behavior* Walk(const Visit& visit) const; // until it answers true
    void ReadChain(std::istream& in, int depth);
    void WriteFrom(std::size_t index, std::ostream& out) const;

    std::deque<BFRef<Behavior>> mItems;
};

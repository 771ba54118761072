#include "code/ai/behaviors/BehaviorList.h"

#include "code/ai/behaviors/Behavior.h"

#include <algorithm>

BehaviorList::BehaviorList() = default;

BehaviorList::~BehaviorList()
{
    Clear();
}

bool BehaviorList::IsCurrentType(int type) const
{
    return !IsEmpty() && GetCurrent()->GetType() == type;
}

bool BehaviorList::ContainsType(int type) const
{
    return std::ranges::any_of(mItems, [type](const BFRef<Behavior>& behavior) {
        return behavior->GetType() == type || behavior->mSubList.ContainsType(type);
    });
}

void BehaviorList::PushFront(BFRef<Behavior> behavior)
{
    mItems.push_front(std::move(behavior));
}

void BehaviorList::PushBack(BFRef<Behavior> behavior)
{
    mItems.push_back(std::move(behavior));
}

void BehaviorList::Remove(Behavior& behavior)
{
    const auto place = std::ranges::find(mItems, &behavior, &BFRef<Behavior>::Get);
    if (place != mItems.end()) {
        const BFRef<Behavior> removed = std::move(*place);
        mItems.erase(place);
        removed->mSubList.Clear();
        removed->OnRemoved();
    }
}

void BehaviorList::RemoveFront()
{
    Behavior* const current = GetCurrent();
    if (!current) {
        return;
    }
    if (current->GetType() == 0) {
        current->mSubList.RemoveFront();
    }
    if (current->GetType() != 0 || current->mSubList.IsEmpty()) {
        Remove(*current);
    }
}

void BehaviorList::Clear()
{
    while (!mItems.empty()) {
        Remove(*mItems.front());
    }
}

template <class Owner> void BehaviorList::Process(Owner& owner, BehaviorOutcome (Behavior::*step)(Owner&))
{
    if (mItems.empty()) {
        return;
    }
    const BFRef<Behavior> running = mItems.front(); // its own step may remove it, or put another one in front
    BehaviorOutcome outcome = ((*running).*step)(owner);
    if (outcome.done) {
        Remove(*running);
    }
    if (outcome.next) {
        PushFront(std::move(outcome.next));
    }
}

void BehaviorList::ProcessTeam(FireTeamAI& team)
{
    Process(team, &Behavior::ProcessTeam);
}

void BehaviorList::ProcessAgent(HumanAI& agent)
{
    Process(agent, &Behavior::ProcessAgent);
}

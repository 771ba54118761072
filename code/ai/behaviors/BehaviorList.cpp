/*
 * Keeps the queue of behaviours, runs the front one step by step, and saves and loads the whole
 * tree of lists. A step reports whether it is done and what should follow, and Process updates the
 * queue accordingly. Behaviours end through Remove, which clears the parts, cuts the links and
 * then calls OnRemoved; PopFront takes one out without any of this. Steps and OnRemoved may change
 * the same list, so the code holds references and looks items up again instead of keeping
 * iterators.
 */
#include "code/ai/behaviors/BehaviorList.h"

#include "code/ai/behaviors/Behavior.h"
#include "code/ai/behaviors/BehaviorLinks.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "common/code/framework/BFClassUtils.h"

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

Behavior* BehaviorList::FindCurrent(int type) const
{
    // Follows only the front of each list, so behaviours that are still waiting aren't found. Find
    // looks at those too.
    Behavior* task = GetCurrent();
    while (task && task->GetType() != type) {
        task = task->mSubList.GetCurrent();
    }
    return task;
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
        // This reference keeps the behaviour alive until OnRemoved has returned. It is erased from
        // the list first, so the callbacks already see the list without it and may change it.
        const BFRef<Behavior> removed = std::move(*place);
        mItems.erase(place);
        removed->mSubList.Clear();
        removed->Unlink();
        removed->OnRemoved();
    }
}

void BehaviorList::RemoveFront()
{
    Behavior* const current = GetCurrent();
    if (!current) {
        return;
    }
    // A composite goes only together with its last part. With a composite of a and b followed by
    // c, the first call removes a, the second removes b and the composite, and c becomes current.
    if (current->GetType() == 0) {
        current->mSubList.RemoveFront();
    }
    if (current->GetType() != 0 || current->mSubList.IsEmpty()) {
        Remove(*current);
    }
}

void BehaviorList::Clear()
{
    // Starts from the front again each time, because OnRemoved may have changed the list and an
    // iterator might no longer be valid.
    while (!mItems.empty()) {
        Remove(*mItems.front());
    }
}

BFRef<Behavior> BehaviorList::PopFront()
{
    BFRef<Behavior> front;
    if (!mItems.empty()) {
        front = std::move(mItems.front());
        mItems.pop_front();
    }
    return front;
}

template <class Visit> Behavior* BehaviorList::Walk(const Visit& visit) const
{
    for (const BFRef<Behavior>& behavior : mItems) {
        // Testing a behaviour before its parts gives the pre-order on which the saved positions
        // depend.
        if (visit(*behavior)) {
            return behavior.Get();
        }
        if (Behavior* const part = behavior->mSubList.Walk(visit)) {
            return part;
        }
    }
    return nullptr;
}

Behavior* BehaviorList::Find(int type) const
{
    return Walk([type](const Behavior& behavior) { return behavior.GetType() == type; });
}

Behavior* BehaviorList::GetLeafAt(std::size_t index) const
{
    // All levels of the recursion share one index, which only behaviours other than composites
    // count down. For a composite of a and b followed by c, index 2 passes a (2 to 1) and b (1 to
    // 0) and returns c.
    const auto visit = [&index](const auto& self, const BehaviorList& list) -> Behavior* {
        for (const BFRef<Behavior>& behavior : list.mItems) {
            Behavior* const leaf = behavior->GetType() == 0 ? self(self, behavior->mSubList)
                                   : index-- == 0           ? behavior.Get()
                                                            : nullptr;
            if (leaf) {
                return leaf;
            }
        }
        return nullptr;
    };
    return visit(visit, *this);
}

void BehaviorList::RemoveAt(std::size_t leaf)
{
    if (leaf == 0) {
        RemoveFront();
    } else if (Behavior* const behavior = GetLeafAt(leaf)) {
        Remove(*behavior);
    }
}

bool BehaviorList::FindPreorderIndex(const Behavior& behavior, std::int32_t& index) const
{
    // Each visit adds one, so the first behaviour gets 0. In a composite of a and b followed by c,
    // c has index 3. The value means something only if the result is true.
    index = -1;
    return Walk([&](const Behavior& other) {
        ++index;
        return &other == &behavior;
    });
}

Behavior* BehaviorList::GetAtPreorderIndex(std::int32_t index) const
{
    return Walk([&index](const Behavior&) { return index-- == 0; });
}

template <class Owner> void BehaviorList::Process(Owner& owner, BehaviorOutcome (Behavior::*step)(Owner&))
{
    if (mItems.empty()) {
        return;
    }
    const BFRef<Behavior> running = mItems.front(); // its own step may remove it, or put another one in front
    BehaviorOutcome outcome = ((*running).*step)(owner);
    // Removes the behaviour that ran, not whichever is now in front. If the step has already
    // removed it, Remove finds nothing and OnRemoved isn't called twice.
    if (outcome.done) {
        Remove(*running);
    }
    // Without done, the behaviour that ran stays behind the new one and resumes after it.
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

void BehaviorList::ReadBin(std::istream& in)
{
    Clear();
    ReadChain(in, 0);
}

// Each record contains the next one of its list, ahead of its own fields.
void BehaviorList::ReadChain(std::istream& in, int depth)
{
    // Parts and successors both add to the depth, so this bounds the recursion for long lists as
    // well as for deep nesting.
    constexpr int kDeepest = 1000;
    const auto classID = ReadBytes<std::uint16_t>(in);
    // An id of 0 ends a list, so no behaviour class can use it.
    if (!in || classID == 0) {
        return;
    }
    const BFRef<BFStreamable> object = BFClassUtils::Get()->CreateObject(classID);
    auto* const behavior = dynamic_cast<Behavior*>(object.Get());
    if (!behavior || depth > kDeepest) {
        in.setstate(std::ios::failbit); // the rest can't be parsed
        return;
    }
    // Added before the rest of the chain is read, which keeps the saved order.
    mItems.push_back(behavior);
    behavior->mSubList.ReadChain(in, depth + 1);
    ReadIssuer(in, *behavior);
    ReadDelegate(in, *behavior);
    ReadChain(in, depth + 1);
    if (in) {
        BehaviorStream stream(in);
        behavior->Exchange(stream);
    }
}

void BehaviorList::WriteFrom(std::size_t index, std::ostream& out) const
{
    // Must write in the order that ReadChain reads. Two behaviours a and b without parts give: id
    // of a, 0, links of a, id of b, 0, links of b, 0, fields of b, fields of a.
    if (index == mItems.size()) {
        WriteBytes(out, std::uint16_t(0));
        return;
    }
    Behavior& behavior = *mItems[index];
    WriteBytes(out, behavior.GetClassID());
    behavior.mSubList.WriteBin(out);
    WriteBehaviorLink(out, behavior.GetIssuer());
    WriteBehaviorLink(out, behavior.GetDelegate());
    WriteFrom(index + 1, out);
    BehaviorStream stream(out);
    behavior.Exchange(stream);
}

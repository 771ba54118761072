/*
 * Gives a behaviour its default form, a composite: a step of it runs one step of the current part,
 * and it is done once its sub-list is empty. Queries start from the flags of the class and may add
 * the answer of the current part, which can ask its own part in turn. Issuer and delegate know
 * each other by plain pointers, so an ending behaviour has to be unlinked.
 */
#include "code/ai/behaviors/Behavior.h"

BehaviorOutcome::BehaviorOutcome(bool isDone) : done(isDone) {}

BehaviorOutcome::BehaviorOutcome(bool isDone, BFRef<Behavior> following)
    : done(isDone), next(std::move(following))
{
}

BehaviorOutcome::~BehaviorOutcome() = default;

const BehaviorInfo& Behavior::GetInfo() const
{
    static constexpr BehaviorInfo kComposite;
    return kComposite;
}

BehaviorOutcome Behavior::ProcessTeam(FireTeamAI& team)
{
    mSubList.ProcessTeam(team);
    return mSubList.IsEmpty();
}

BehaviorOutcome Behavior::ProcessAgent(HumanAI& agent)
{
    mSubList.ProcessAgent(agent);
    return mSubList.IsEmpty();
}

int Behavior::GetPriority() const
{
    // With no parts left there is nothing to ask, so the behaviour's own mPriority counts. Nested
    // composites are followed down to the first behaviour that isn't one.
    const bool isComposite = GetType() == 0 && !mSubList.IsEmpty();
    return isComposite ? mSubList.GetCurrent()->GetPriority() : mPriority;
}

bool Behavior::AllowsPaceChange() const
{
    return !Has(BehaviorInfo::kFixesPace);
}

bool Behavior::KeepsCrouchMode() const
{
    const Behavior* const part = mSubList.GetCurrent();
    // One objection is enough: a part can withdraw the permission but can't restore it.
    return !Has(BehaviorInfo::kLeavesCrouch) && (!part || part->KeepsCrouchMode());
}

bool Behavior::AllowsDiversion() const
{
    const Behavior* const part = mSubList.GetCurrent();
    return Has(BehaviorInfo::kDivertible) || (part && part->AllowsDiversion());
}

bool Behavior::AllowsRegroup() const
{
    const Behavior* const part = mSubList.GetCurrent();
    return Has(BehaviorInfo::kRegroups) || (part && part->AllowsDiversion());
}

bool Behavior::IsInCover() const
{
    const Behavior* const part = mSubList.GetCurrent();
    return Has(BehaviorInfo::kInCover) || (part && part->IsInCover());
}

void Behavior::HandOver(Behavior& delegate)
{
    // A delegate has one issuer. The former one must forget it, or it would go on pointing to a
    // behaviour that now answers to another.
    if (delegate.mIssuer) {
        delegate.mIssuer->mDelegate = nullptr;
    }
    delegate.mIssuer = this;
    mDelegate = &delegate;
}

void Behavior::Unlink()
{
    // Both neighbours are cleared first, as they are reached through the two pointers that are
    // reset last.
    if (mIssuer) {
        mIssuer->mDelegate = nullptr;
    }
    if (mDelegate) {
        mDelegate->mIssuer = nullptr;
    }
    mIssuer = mDelegate = nullptr;
}

/*
 * Creates, copies, reads and writes the steps of a plan, and ties each step to its plan by id. A
 * binary stream names a step by a one-byte kind, which is looked up in kStepTypes before the
 * factory builds the object; XML names it by its tag. Steps from XML get mPlanId from AppendStep,
 * while binary ones carry it in their own data. Clones lose it, so copying a plan has to set it
 * again.
 */
#include "code/data/PlanStep.h"

#include "code/data/ForceEntries.h"
#include "code/data/SetupObjectFactory.h"
#include "code/data/SetupObjectLists.h"

namespace {

// Indexed by the numbers used in binary plans.
constexpr SetupType kStepTypes[] = {
    SetupType::Animation,    SetupType::Alertness,     SetupType::CameraPath,    SetupType::CameraPathSpline,
    SetupType::CombatROE,    SetupType::UseCoverPoint, SetupType::TakeCoverFrom, SetupType::MoveROE,
    SetupType::Path,         SetupType::Voice,         SetupType::DefendZone,    SetupType::Ambush,
    SetupType::ClearRoom,    SetupType::DestroyTarget, SetupType::Disengage,     SetupType::None,
    SetupType::None,         SetupType::Follow,        SetupType::None,          SetupType::Grenades,
    SetupType::Pace,         SetupType::Patrol,        SetupType::Restart,       SetupType::None,
    SetupType::Stance,       SetupType::ToggleAI,      SetupType::Wait,          SetupType::Sniper,
    SetupType::WeaponSelect, SetupType::Orientation,
};

} // namespace

constinit const Form<PlanStep> PlanStep::kForm = {
    .binary{Into<&Self::mPlanId>},
};

constinit const Form<SetupFilePlanEntry> SetupFilePlanEntry::kForm = {
    .fields{{"Assigned", Into<&Self::mAssigned>}},
    .binary{Into<&Self::mSteps, Counted<std::uint32_t>>},
};

std::unique_ptr<PlanStep> PlanStep::Create(SetupType type)
{
    // The cast below is unchecked, so this relies on the order of the enum: whatever the factory
    // makes for DefendZone and later types must derive from PlanStep. Earlier types give null.
    const bool isStep = type >= SetupType::DefendZone;
    return std::unique_ptr<PlanStep>(
        isStep ? static_cast<PlanStep*>(SetupObjectFactory::Create(type).release()) : nullptr);
}

SetupType PlanStep::TypeFromStepKind(std::uint32_t stepKind)
{
    return stepKind < std::size(kStepTypes) ? kStepTypes[stepKind] : SetupType::None;
}

std::uint8_t PlanStep::GetStepKind() const
{
    // A type missing from the table gives 30, the table's size, which TypeFromStepKind turns back
    // into None. A WaitStep gives 26.
    return std::uint8_t(std::ranges::find(kStepTypes, GetType()) - kStepTypes);
}

std::unique_ptr<PlanStep> PlanStep::Clone() const
{
    auto step = Create(GetType());
    step->CopyFrom(*this);
    // The copy belongs to no plan until AppendStep or SetupFilePlanEntry::CopyFrom sets mPlanId.
    step->mVeskId = step->mPlanId = -1;
    return step;
}

void PlanStepPtr::ReadBin(std::istream& in)
{
    *this = PlanStep::Create(PlanStep::TypeFromStepKind(ReadBytes<std::uint8_t>(in)));
    if (*this) {
        get()->ReadBin(in);
    } else {
        // The stream has no length for a step, so an unknown one can't be skipped and reading has
        // to end here.
        in.setstate(std::ios::failbit);
    }
}

void PlanStepPtr::WriteBin(std::ostream& out) const
{
    WriteBytes(out, get()->GetStepKind());
    get()->WriteBin(out);
}

void SetupFilePlanEntry::AppendStep(std::unique_ptr<PlanStep> step)
{
    // The plan's id must be final by now, as later changes to it don't reach the steps.
    step->mPlanId = mVeskId;
    mSteps.Append(std::move(step));
}

void SetupFilePlanEntry::XMLParseChild(const BFXMLTag& child)
{
    if (auto step = PlanStep::Create(GetTypeByName(child.GetName()))) {
        step->ParseXML(child);
        AppendStep(std::move(step));
    }
}

void SetupFilePlanEntry::WriteXML(BFXMLTag& tag) const
{
    SetupKind::WriteXML(tag);
    for (const PlanStepPtr& step : mSteps) {
        step->WriteXML(tag.AddChild(BFXMLTag::Create(step->GetTagName())));
    }
}

void SetupFilePlanEntry::CopyFrom(const SetupObject& other)
{
    SetupKind::CopyFrom(other);
    // Copying mSteps cloned the steps, which left their mPlanId at -1.
    for (PlanStepPtr& step : mSteps) {
        step->mPlanId = mVeskId;
    }
}

void SetupFilePlanEntry::RemoveReferences(SetupObjectLists& lists) const
{
    for (SetupFileTeamEntry& team : lists.Objects<SetupFileTeamEntry>()) {
        if (team.mPlanId == mVeskId) {
            team.mPlanId.reset();
        }
    }
}

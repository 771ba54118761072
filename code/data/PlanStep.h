#pragma once

#include "code/data/SetupKind.h"
#include "common/code/core/BFArray.h"

#include <memory>

// A step of a team's plan, such as a path to walk, a room to clear or a time to wait.
class PlanStep : public SetupForm<PlanStep, SetupObject> {
public:
    static const Form<Self> kForm;

    static std::unique_ptr<PlanStep> Create(SetupType type);   // null if the type is no plan step
    static SetupType TypeFromStepKind(std::uint32_t stepKind); // None if unknown
    std::uint8_t GetStepKind() const;
    std::unique_ptr<PlanStep> Clone() const; // without the ids

    std::int32_t mPlanId = -1; // the VeskId of its plan
};

// Owns a step; copying it clones the step.
class PlanStepPtr : public std::unique_ptr<PlanStep> {
public:
    PlanStepPtr(std::unique_ptr<PlanStep> step = {}) : unique_ptr(std::move(step)) {}
    PlanStepPtr(PlanStepPtr&&) = default;
    PlanStepPtr(const PlanStepPtr& other) : unique_ptr(other ? other->Clone() : nullptr) {}
    PlanStepPtr& operator=(PlanStepPtr other) noexcept
    {
        swap(other);
        return *this;
    }

    void ReadBin(std::istream& in); // preceded by the step's kind
    void WriteBin(std::ostream& out) const;
};

class SetupFilePlanEntry final : public SetupKind<SetupFilePlanEntry, SetupType::Plan> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFilePlanEntry");
    static const Form<Self> kForm;

    void XMLParseChild(const BFXMLTag& child) override;
    void WriteXML(BFXMLTag& tag) const override;
    void RemoveReferences(SetupObjectLists& lists) const override;
    void CopyFrom(const SetupObject& other) override;
    void AppendStep(std::unique_ptr<PlanStep> step);

    bool mAssigned = false; // a team has been given this plan
    BFArray<PlanStepPtr> mSteps;
};

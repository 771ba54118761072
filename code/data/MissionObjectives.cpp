#include "code/data/MissionObjectives.h"

#include "code/data/SetupWays.h"

namespace {

constexpr std::array<const char*, MissionObjectives::kKindCount> kKinds = {
    "Actor", "Team", "Platoon", "Company", "Object", "Effect", "MissionObject"};

std::size_t FindKind(std::string_view kind) // kKindCount if unknown
{
    return std::size_t(std::ranges::find(kKinds, kind) - kKinds.begin());
}

struct Capitals : ByType {
    static void Parse(const BFString& text, BFString& value)
    {
        value = text;
        value.MakeUpper();
    }
    static void ReadBin(std::istream& in, BFString& value)
    {
        value.ReadBin(in);
        value.MakeUpper();
    }
};

constexpr Form<MissionObjectives> kObjectives = {
    .elements{{"Objective", Into<&MissionObjectives::mObjectives, Each<std::uint32_t>>}},
};

} // namespace

constinit const Form<MissionDependency> MissionDependency::kForm = {
    .fields{
        {"Tag", Into<&MissionDependency::mTag>},
        {"ScriptId", Into<&MissionDependency::mScriptId>},
    },
};

constinit const Form<MissionObjective> MissionObjective::kForm = {
    .fields{
        {"ScriptId", Into<&MissionObjective::mScriptId>},
        {"Text", Into<&MissionObjective::mText, Capitals>},
        {"StringId", Into<&MissionObjective::mStringId>, "-1"},
        {"AddPregame", Into<&MissionObjective::mAddPregame>, "0"},
        {"Optional", Into<&MissionObjective::mOptional>, "0"},
        {"Secondary", Into<&MissionObjective::mSecondary>, "0"},
        {"Transition", Into<&MissionObjective::mTransition>, "0"},
        {"Name", Into<&MissionObjective::mName>, ""},
    },
    .binary{Into<&MissionObjective::mScriptId>, Into<&MissionObjective::mStringId>,
            Into<&MissionObjective::mAddPregame>, Into<&MissionObjective::mOptional>,
            Into<&MissionObjective::mSecondary>, Into<&MissionObjective::mTransition>,
            Within<kTextWithoutId<&MissionObjective::mStringId, &MissionObjective::mText, Capitals>>},
};

bool MissionObjectives::IsDependencyKind(std::string_view kind)
{
    return FindKind(kind) < kKindCount;
}

void MissionObjectives::AddDependency(std::string_view kind, const BFString& tag, std::uint32_t scriptId)
{
    if (IsDependencyKind(kind)) {
        mDependencies[FindKind(kind)].AddUnique({{}, tag, scriptId});
    }
}

std::uint32_t MissionObjectives::GetDependencyCount(std::string_view kind) const
{
    return IsDependencyKind(kind) ? mDependencies[FindKind(kind)].GetSize() : 0;
}

const MissionDependency* MissionObjectives::GetDependency(std::string_view kind, std::uint32_t index) const
{
    return index < GetDependencyCount(kind) ? &mDependencies[FindKind(kind)][index] : nullptr;
}

const MissionObjective* MissionObjectives::Find(std::int32_t scriptId) const
{
    const auto found = std::ranges::find(mObjectives, scriptId, &MissionObjective::mScriptId);
    return found != mObjectives.end() ? &*found : nullptr;
}

bool MissionObjectives::ReadXMLTag(const BFXMLTag& tag)
{
    const BFString& name = tag.GetName();
    if (name == "DependencyList") {
        for (const BFXMLTag& child : tag.Children()) {
            MissionDependency dependency;
            dependency.ParseXML(child);
            BFString id;
            if (child.GetAttribute("Id", id)) { // only older files have an Id
                ByType::Parse(id, dependency.mScriptId);
            }
            AddDependency(child.GetName(), dependency.mTag, dependency.mScriptId);
        }
    } else if (name == "Objectives") {
        kObjectives.ParseXML(*this, tag);
    } else if (name == "ScriptCompiled") {
        mScriptCompiled = tag.GetValue();
    } else if (name == "Table") {
        ByType::Parse(tag.GetValue(), mTable);
    } else {
        return false;
    }
    return true;
}

void MissionObjectives::WriteXML(BFXMLTag& parent) const
{
    BFXMLTag& list = parent.AddChild(BFXMLTag::Create("DependencyList"));
    for (std::size_t kind = 0; kind < kKindCount; ++kind) {
        for (const MissionDependency& dependency : mDependencies[kind]) {
            dependency.WriteXML(list.AddChild(BFXMLTag::Create(kKinds[kind])));
        }
    }
    if (!mScriptCompiled.IsEmpty()) {
        parent.AddChild(BFXMLTag::CreateWithValue("ScriptCompiled", mScriptCompiled));
    }
    parent.AddChild(BFXMLTag::CreateWithInt("Table", mTable));
    kObjectives.WriteXML(*this, parent.AddChild(BFXMLTag::Create("Objectives")));
}

void MissionObjectives::ReadBin(std::istream& in)
{
    kObjectives.ReadBin(*this, in);
}

void MissionObjectives::WriteBin(std::ostream& out) const
{
    kObjectives.WriteBin(*this, out);
}

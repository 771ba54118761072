#include "code/data/ForceEntries.h"

#include "code/data/SetupObjectLists.h"
#include "code/data/SetupWays.h"
#include "common/code/core/BFRandom.h"

namespace {

using Ids = Counted<std::uint16_t>;

struct PlanReference : ByType { // binary streams store a flag and the id
    static void Parse(const BFString& text, std::optional<std::int32_t>& id)
    {
        ByType::Parse(text, id.emplace());
    }
    static BFString Print(const std::optional<std::int32_t>& id) { return ByType::Print(id.value_or(0)); }
    static void ReadBin(std::istream& in, std::optional<std::int32_t>& id)
    {
        const bool known = ReadBytes<std::uint8_t>(in) != 0;
        ReadBytes(in, id.emplace());
        if (!known) {
            id.reset();
        }
    }
    static void WriteBin(std::ostream& out, const std::optional<std::int32_t>& id)
    {
        WriteBytes(out, std::uint8_t(id.has_value()));
        WriteBytes(out, id.value_or(0));
    }
};

constexpr char kPosition[] = "Position";

struct OneLevelDeeper : ByType { // reads an inner element of any name; writes it with the outer one's name
    static void ParseXML(const BFXMLTag& tag, ActorSpawnData& data)
    {
        for (const BFXMLTag& inner : tag.Children()) {
            data.ParseXML(inner);
        }
    }
    static void WriteXML(BFXMLTag& tag, const ActorSpawnData& data)
    {
        data.WriteXML(tag.AddChild(BFXMLTag::Create(tag.GetName())));
    }
};

template <class Parent>
void RemoveFrom(SetupObjectLists& lists, BFShortArray<std::int32_t> Parent::* members, std::int32_t id)
{
    for (Parent& parent : lists.Objects<Parent>()) {
        BFShortArray<std::int32_t> others;
        for (const std::int32_t member : parent.*members) {
            if (member != id) {
                others.Append(member);
            }
        }
        parent.*members = others;
    }
}

} // namespace

constinit const Form<ActorSpawnData> ActorSpawnData::kForm = {
    .fields{
        {"SpawnPool", Into<&ActorSpawnData::mSpawnPool>, ""},
        {"ModelFile", Into<&ActorSpawnData::mModelFile>, &ActorSpawnData::HasNoPool},
        {"GameFile", Into<&ActorSpawnData::mGameFile>, &ActorSpawnData::HasGameFile},
        {"WeaponFile", Into<&ActorSpawnData::mWeaponFile>, &ActorSpawnData::HasNoPool},
        {"Difficulty", Into<&ActorSpawnData::mDifficulty, InByte>},
        {"SpawnSet", Into<&ActorSpawnData::mSpawnSet>},
    },
};

constinit const Form<SetupPosition> SetupPosition::kForm = {
    .fields{
        {"Pos", Into<&SetupPosition::mPos>},
        {"Facing", Into<&SetupPosition::mFacing, Decimals<2>>},
    },
};

constinit const Form<SetupFileCompanyEntry> SetupFileCompanyEntry::kForm = {
    .fields{
        {"Allied", Into<&Self::mAllied>},
        {"MultiplayerCompany", Into<&Self::mMultiplayerCompany>},
    },
    .binary{Into<&Self::mAllied>, Into<&Self::mMultiplayerCompany>, Into<&Self::mPlatoonIds, Ids>,
            Into<&Self::mVehicleIds, Ids>},
};

constinit const Form<SetupFilePlatoonEntry> SetupFilePlatoonEntry::kForm = {
    .fields{{"MultiplayerPlatoon", Into<&Self::mMultiplayerPlatoon>, "0"}},
    .binary{Into<&Self::mMultiplayerPlatoon>, Into<&Self::mTeamIds, Ids>},
};

constinit const Form<SetupFileTeamEntry> SetupFileTeamEntry::kForm = {
    .fields{
        {"Plan", Into<&Self::mPlanId, PlanReference>, &Self::HasPlan},
        {"AICombatModelFile", Into<&Self::mAICombatModelFile>, "default.acm"},
    },
    .binary{Into<&Self::mPlanId, PlanReference>, Into<&Self::mAICombatModelFile>,
            Into<&Self::mActorIds, Ids>},
};

constinit const Form<SetupFileActorEntry> SetupFileActorEntry::kForm = {
    .fields{{"Hidden", Into<&Self::mHidden>}},
    .elements{
        {"ActorSpawnData", Into<&Self::mSpawnData, OneLevelDeeper>},
        {"ActorPositions", Into<&Self::mPositions, ListOf<kPosition, std::uint16_t>>},
    },
    .binary{Into<&Self::mSpawnData>, Into<&Self::mHidden>, Into<&Self::mPositions, Counted<std::uint16_t>>},
    .ignored{"CampaignLoad", "Owner", "WhichPlayer", "PlatoonLeader", "Grounded", "NameFile", "Stance",
             "Idle"},
};

void SetupFileCompanyEntry::ParseUnits(const BFXMLTag& tag, SetupObjectLists& lists)
{
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "PlatoonList") {
            for (const BFXMLTag& platoon : child.Children()) { // its elements may have any name
                lists.ReadUnit(SetupType::Platoon, platoon, mPlatoonIds);
            }
        }
    }
}

void SetupFilePlatoonEntry::ParseUnits(const BFXMLTag& tag, SetupObjectLists& lists)
{
    lists.ReadUnits(SetupType::Team, tag, mTeamIds);
}

void SetupFileTeamEntry::ParseUnits(const BFXMLTag& tag, SetupObjectLists& lists)
{
    lists.ReadUnits(SetupType::Actor, tag, mActorIds);
}

void SetupFileCompanyEntry::WriteUnits(BFXMLTag& tag, const SetupObjectLists& lists) const
{
    lists.WriteUnits(SetupType::Platoon, tag.AddChild(BFXMLTag::Create("PlatoonList")), mPlatoonIds);
    lists.WriteUnits(SetupType::Vehicle, tag.AddChild(BFXMLTag::Create("VehicleList")), mVehicleIds);
}

void SetupFilePlatoonEntry::WriteUnits(BFXMLTag& tag, const SetupObjectLists& lists) const
{
    lists.WriteUnits(SetupType::Team, tag, mTeamIds);
}

void SetupFileTeamEntry::WriteUnits(BFXMLTag& tag, const SetupObjectLists& lists) const
{
    lists.WriteUnits(SetupType::Actor, tag, mActorIds);
}

void SetupFileCompanyEntry::RemoveOwned(SetupObjectLists& lists)
{
    lists.RemoveUnits(SetupType::Platoon, mPlatoonIds);
    lists.RemoveUnits(SetupType::Vehicle, mVehicleIds);
}

void SetupFilePlatoonEntry::RemoveOwned(SetupObjectLists& lists)
{
    lists.RemoveUnits(SetupType::Team, mTeamIds);
}

void SetupFileTeamEntry::RemoveOwned(SetupObjectLists& lists)
{
    lists.RemoveUnits(SetupType::Actor, mActorIds);
    if (mPlanId) {
        lists.RemoveUnits(SetupType::Plan, {&*mPlanId, 1});
    }
}

void SetupFilePlatoonEntry::RemoveReferences(SetupObjectLists& lists) const
{
    RemoveFrom(lists, &SetupFileCompanyEntry::mPlatoonIds, mVeskId);
}

void SetupFileTeamEntry::RemoveReferences(SetupObjectLists& lists) const
{
    RemoveFrom(lists, &SetupFilePlatoonEntry::mTeamIds, mVeskId);
}

void SetupFileActorEntry::RemoveReferences(SetupObjectLists& lists) const
{
    RemoveFrom(lists, &SetupFileTeamEntry::mActorIds, mVeskId);
}

void SetupFileActorEntry::ParseXML(const BFXMLTag& tag)
{
    SetupKind::ParseXML(tag);
    if (mPositions.IsEmpty()) {
        mPositions.SetSize(1);
    }
}

void SetupFileActorEntry::XMLParseAttribute(const BFString& name, const BFString& value)
{
    // Older files have the spawn data in the actor's own element.
    if (!ActorSpawnData::kForm.ParseField(mSpawnData, name, value)) {
        SetupKind::XMLParseAttribute(name, value);
    }
}

SetupPosition SetupFileActorEntry::GetRandomStart() const
{
    if (mPositions.IsEmpty()) {
        return {};
    }
    const int last = int(mPositions.GetSize()) - 1;
    return mPositions[std::uint32_t(BFRandom::GetShared().GetIntInRange(0, last))];
}

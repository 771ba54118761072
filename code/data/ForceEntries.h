#pragma once

#include "code/data/SetupKind.h"
#include "common/code/core/BFShortArray.h"

#include <optional>

// The people of a mission: companies consist of platoons, platoons of teams, and teams of actors. Files nest
// them; in memory each kind has its own list, and units refer to their members by VeskId.

struct ActorSpawnData : DataRecord<ActorSpawnData>, BFPooledObject<ActorSpawnData> {
    static constexpr BFPoolSettings kPool = SetupPool("ActorSpawnData");
    static const Form<ActorSpawnData> kForm;

    bool HasNoPool() const { return mSpawnPool.IsEmpty(); }
    bool HasGameFile() const { return HasNoPool() || !mGameFile.IsEmpty(); }

    BFString mSpawnPool; // one of the mission's pools, in place of the files
    BFString mModelFile, mGameFile, mWeaponFile;
    std::int32_t mDifficulty = 3; // one bit for each difficulty level at which the actor appears
    BFString mSpawnSet = "A";
};

struct SetupPosition : DataRecord<SetupPosition> {
    static const Form<SetupPosition> kForm;

    BFVector3 mPos;
    float mFacing = 0;
};

class SetupFileCompanyEntry final : public SetupKind<SetupFileCompanyEntry, SetupType::Company> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileCompanyEntry");
    static const Form<Self> kForm;

    void ParseUnits(const BFXMLTag& tag, SetupObjectLists& lists) override;
    void WriteUnits(BFXMLTag& tag, const SetupObjectLists& lists) const override;
    void RemoveOwned(SetupObjectLists& lists) override;

    bool mAllied = false;
    std::int32_t mMultiplayerCompany = 0;
    BFShortArray<std::int32_t> mPlatoonIds, mVehicleIds;
};

class SetupFilePlatoonEntry final : public SetupKind<SetupFilePlatoonEntry, SetupType::Platoon> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFilePlatoonEntry");
    static const Form<Self> kForm;

    void ParseUnits(const BFXMLTag& tag, SetupObjectLists& lists) override;
    void WriteUnits(BFXMLTag& tag, const SetupObjectLists& lists) const override;
    void RemoveOwned(SetupObjectLists& lists) override;
    void RemoveReferences(SetupObjectLists& lists) const override;

    std::int32_t mMultiplayerPlatoon = 0;
    BFShortArray<std::int32_t> mTeamIds;
};

class SetupFileTeamEntry final : public SetupKind<SetupFileTeamEntry, SetupType::Team> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileTeamEntry");
    static const Form<Self> kForm;

    void ParseUnits(const BFXMLTag& tag, SetupObjectLists& lists) override;
    void WriteUnits(BFXMLTag& tag, const SetupObjectLists& lists) const override;
    void RemoveOwned(SetupObjectLists& lists) override; // including its plan
    void RemoveReferences(SetupObjectLists& lists) const override;
    bool HasPlan() const { return mPlanId.has_value(); }

    std::optional<std::int32_t> mPlanId;
    BFString mAICombatModelFile = "default.acm";
    BFShortArray<std::int32_t> mActorIds;
};

class SetupFileActorEntry final : public SetupKind<SetupFileActorEntry, SetupType::Actor> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileActorEntry");
    static const Form<Self> kForm;

    void ParseXML(const BFXMLTag& tag) override;
    void XMLParseAttribute(const BFString& name, const BFString& value) override;
    void RemoveReferences(SetupObjectLists& lists) const override;
    SetupPosition GetRandomStart() const;

    ActorSpawnData mSpawnData;
    bool mHidden = false;
    BFShortArray<SetupPosition> mPositions; // possible starting positions
};

#pragma once

#include "code/data/ForceEntries.h"
#include "common/code/core/BFBox.h"

struct SetupBox {
    BFBox GetBounds() const;
    bool Contains(const BFVector3& point) const { return GetBounds().Contains(point); }

    BFVector3 mPos0, mPos1; // two opposite corners, in either order
};

// A region with a purpose: for insertion or extraction, or for checks by scripts.
class SetupFileZoneEntry final : public SetupKind<SetupFileZoneEntry, SetupType::Zone>, public SetupBox {
public:
    enum ZoneType { kRectangle, kCircle, kBox }; // spanned by the points; a circle is centred on the first

    static constexpr BFPoolSettings kPool = SetupPool("SetupFileZoneEntry");
    static const Form<Self> kForm;
    static const Form<Self> kState;

    bool GetRandomPosition(BFVector3& point, float& facing) const; // picks a point on the floor; may fail
    BFVector3 GetCenter() const;
    float GetExtent() const { return BFVector3::Distance(mPos0, mPos1); }
    bool Contains(const BFVector3& point) const;

    std::int32_t mZoneType = kRectangle;
    float mFacing = 0; // people placed there face this way
    bool mInsertion = false, mExtraction = false, mDeathDirection = false;
    std::int32_t mMPSide = 1;
    std::int32_t mSpawnCamera = -1;

private:
    BFVector3 DrawPoint() const; // random point at the height of the zone
};

struct SetupCorner : DataRecord<SetupCorner> {
    static const Form<SetupCorner> kForm;

    BFVector3 mPos;
    float mFacing = 0;
};

class SetupFileCornerZoneEntry final : public SetupKind<SetupFileCornerZoneEntry, SetupType::CornerZone>,
                                       public SetupBox {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileCornerZoneEntry");
    static const Form<Self> kForm;

    BFShortArray<SetupCorner> mCorners;
};

struct SpawnLocation : DataRecord<SpawnLocation>, SetupBox {
    static const Form<SpawnLocation> kForm;

    float mFacing = 0;
};

// People who spawn during the mission, in one of several places.
class SetupFileSpawnAreaEntry final : public SetupKind<SetupFileSpawnAreaEntry, SetupType::SpawnArea> {
public:
    static constexpr BFPoolSettings kPool = SetupPool("SetupFileSpawnAreaEntry");
    static const Form<Self> kForm;

    SetupFileSpawnAreaEntry() { mAreas.SetSize(1); }
    void XMLParseChild(const BFXMLTag& child) override;
    void ReadBin(std::istream& in) override;
    void PickRandomIndex();
    void ReadSpawnState(std::istream& in);
    void WriteSpawnState(std::ostream& out) const;

    ActorSpawnData mSpawnData;
    BFShortArray<SpawnLocation> mAreas;
    std::int32_t mChosenIndex = 0; // index in mAreas
    std::int32_t mSpawnCount = 1, mTeamSize = 1;
    std::int32_t mPlan = -1, mPlatoon = -1, mTeam = -1; // their VeskIds
    bool mGenerateScriptRefs = false;

private:
    void CheckChosenIndex(std::istream& in) const;
};

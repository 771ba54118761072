#include "code/data/ZoneEntries.h"

#include "code/data/SetupWays.h"
#include "code/simulation/SimQueries.h"
#include "common/code/core/BFRandom.h"

namespace {

constexpr char kSpawnLocation[] = "SpawnLocation";

} // namespace

constinit const Form<SetupFileZoneEntry> SetupFileZoneEntry::kForm = {
    .fields{
        {"Type", Into<&Self::mZoneType, InByte>},
        {"Pos0", Into<&Self::mPos0>},
        {"Pos1", Into<&Self::mPos1>},
        {"Facing", Into<&Self::mFacing, Decimals<2>>, "0.00"},
        {"Insertion", Into<&Self::mInsertion>},
        {"Extraction", Into<&Self::mExtraction>},
        {"DeathDirection", Into<&Self::mDeathDirection>},
        {"MPSide", Into<&Self::mMPSide, InByte>},
        {"SpawnCamera", Into<&Self::mSpawnCamera>, "-1"},
    },
    .ignored{"Grounded", "CentralArea", "ReconIn", "ReconOut"},
};
constinit const Form<SetupFileZoneEntry> SetupFileZoneEntry::kState = {
    .binary{Into<&Self::mVeskId>, Within<kForm>},
};

constinit const Form<SetupCorner> SetupCorner::kForm = {
    .fields{
        {"Pos", Into<&SetupCorner::mPos>},
        {"Facing", Into<&SetupCorner::mFacing, Decimals<6>>},
    },
};

constinit const Form<SetupFileCornerZoneEntry> SetupFileCornerZoneEntry::kForm = {
    .fields{
        {"Pos0", Into<&Self::mPos0>},
        {"Pos1", Into<&Self::mPos1>},
    },
    .elements{{"Corner", Into<&Self::mCorners, Each<std::uint16_t>>}},
};

constinit const Form<SpawnLocation> SpawnLocation::kForm = {
    .fields{
        {"Pos0", Into<&SpawnLocation::mPos0>},
        {"Pos1", Into<&SpawnLocation::mPos1>},
        {"Facing", Into<&SpawnLocation::mFacing, Decimals<2>>, "0.00"},
    },
};

constinit const Form<SetupFileSpawnAreaEntry> SetupFileSpawnAreaEntry::kForm = {
    .fields{
        {"SpawnCount", Into<&Self::mSpawnCount>},
        {"TeamSize", Into<&Self::mTeamSize>},
        {"Plan", Into<&Self::mPlan>, "-1"},
        {"Platoon", Into<&Self::mPlatoon>, "-1"},
        {"Team", Into<&Self::mTeam>, "-1"},
        {"generateScriptRefs", Into<&Self::mGenerateScriptRefs>, "0"},
    },
    .elements{
        {"ActorSpawnData", Into<&Self::mSpawnData>},
        {"AreaList", Into<&Self::mAreas, ListOf<kSpawnLocation, std::uint16_t>>},
    },
    .binary{Into<&Self::mSpawnData>, Into<&Self::mAreas, Counted<std::uint16_t>>, Into<&Self::mChosenIndex>,
            Into<&Self::mSpawnCount>, Into<&Self::mTeamSize>, Into<&Self::mPlan>, Into<&Self::mPlatoon>,
            Into<&Self::mTeam>, Into<&Self::mGenerateScriptRefs>},
};

BFBox SetupBox::GetBounds() const
{
    BFBox box;
    box.SetFromPoints(mPos0, mPos1);
    return box;
}

BFVector3 SetupFileZoneEntry::DrawPoint() const
{
    BFRandom& random = BFRandom::GetShared();
    if (mZoneType == kRectangle || mZoneType == kBox) {
        const BFBox box = GetBounds();
        const float x = random.GetFloatInRange(box.min.x, box.max.x);
        const float y = random.GetFloatInRange(box.min.y, box.max.y);
        return {x, y, mZoneType == kBox ? mPos0.z : box.max.z}; // a box may reach above the ceiling
    }
    const float angle = random.GetFloatInRange(0, 2 * kBFPi);
    const float distance = random.GetFloatInRange(0, GetExtent());
    return mPos0 + distance * BFVector3{std::cos(angle), std::sin(angle), 0};
}

bool SetupFileZoneEntry::GetRandomPosition(BFVector3& point, float& facing) const
{
    constexpr int kTries = 10;
    constexpr float kAboveFloor = 0.1f;
    facing = mFacing;
    for (int i = 0; i < kTries; ++i) {
        point = DrawPoint();
        if (SimQueries::SnapToFloor(point)) {
            point.z += kAboveFloor;
            return true;
        }
    }
    BFErrorRecord("SetupFileZoneEntry::GetRandomPosition", 234)
        << "Failed to find location on floor for insertion zone: " << mName << '\n';
    return false;
}

BFVector3 SetupFileZoneEntry::GetCenter() const
{
    return mZoneType == kRectangle || mZoneType == kBox ? GetBounds().GetCenter() : mPos0;
}

bool SetupFileZoneEntry::Contains(const BFVector3& point) const
{
    switch (mZoneType) {
    case kRectangle:
        return GetBounds().Contains2D(point);
    case kCircle:
        return (point - mPos0).XY().LengthSquared() <= (mPos1 - mPos0).XY().LengthSquared();
    case kBox:
        return GetBounds().Contains(point);
    default:
        return false;
    }
}

void SetupFileSpawnAreaEntry::XMLParseChild(const BFXMLTag& child)
{
    if (child.GetName() == "AreaList") {
        mAreas.SetSize(0); // replaces the default area
    }
    SetupKind::XMLParseChild(child);
}

void SetupFileSpawnAreaEntry::PickRandomIndex()
{
    const int last = int(mAreas.GetSize()) - 1;
    mChosenIndex = last > 0 ? BFRandom::GetShared().GetIntInRange(0, last) : 0;
}

void SetupFileSpawnAreaEntry::CheckChosenIndex(std::istream& in) const
{
    if (std::uint32_t(mChosenIndex) >= std::max(mAreas.GetSize(), 1u)) {
        in.setstate(std::ios::failbit);
    }
}

void SetupFileSpawnAreaEntry::ReadBin(std::istream& in)
{
    SetupKind::ReadBin(in);
    CheckChosenIndex(in);
}

void SetupFileSpawnAreaEntry::ReadSpawnState(std::istream& in)
{
    ReadBytes(in, mChosenIndex);
    ReadBytes(in, mSpawnCount);
    CheckChosenIndex(in);
}

void SetupFileSpawnAreaEntry::WriteSpawnState(std::ostream& out) const
{
    WriteBytes(out, mChosenIndex);
    WriteBytes(out, mSpawnCount);
}

#include "code/data/MissionFile.h"
#include "code/data/PointEntries.h"
#include "code/data/WorldEntries.h"
#include "code/data/ZoneEntries.h"
#include "code/simulation/objects/SimDestructible.h"
#include "code/simulation/objects/TestThings.h"
#include "common/code/scene/particles/ParticleColliders.h"
#include "common/code/simcore/BFSimScene.h"
#include "platform/os/Files.h"

#include <gmock/gmock.h>
#include <map>

namespace {

// Loads the yard with the objects of the sample mission.
class SimMapLoadTest : public testing::Test {
protected:
    SimMapLoadTest()
    {
        OzeStateMgr::Get()->SetActiveMission("m01.mis");
        PostToLocalSlot(kMsgLoadEnvironment, OzeDataMgr::Get()->GetActiveMission().mEnvironment);
    }
    static BFSimRoom& GetRoom(const char* name) { return *BFSimScene::Get()->FindRoomByName(name); }

    TestThings mThings;
};

TEST_F(SimMapLoadTest, AppliesTheMissionToItsRooms)
{
    const std::map<BFString, std::uint32_t> kValues = {{"Crate west", 3},   {"Bricks", 2},
                                                       {"Door south", 1},   {"Door north", 2},
                                                       {"Passage west", 1}, {"Passage east", 2}};
    SetupObjectLists& lists = OzeDataMgr::Get()->GetActiveMission().mLists;
    std::size_t known = 0;
    for (const SetupFileCoverPointEntry& entry : lists.Objects<SetupFileCoverPointEntry>()) {
        const BFSimCoverPoint* const cover =
            BFSimScene::Get()->FindRoomBelow(entry.mPos, true, 1)->FindCoverPointAt(entry.mPos);
        ASSERT_TRUE(cover) << entry.mName;
        if (const auto value = kValues.find(entry.mName); value != kValues.end()) {
            EXPECT_EQ(cover->mValue, value->second) << entry.mName;
            ++known;
        }
    }
    EXPECT_EQ(known, kValues.size());
    EXPECT_FALSE(GetRoom("store").mIsCold);
    lists.Objects<SetupFileRoomEntry>()[0].mCold = true;
    PostToLocalSlot(kMsgLoadEnvironment, OzeDataMgr::Get()->GetActiveMission().mEnvironment);
    EXPECT_FALSE(GetRoom("hall").GetCoverPoint(2)) << "cover points are duplicated";
    EXPECT_TRUE(GetRoom("store").mIsCold);
    EXPECT_EQ(GetRoom("store").mRoofHeight, 3);
    EXPECT_FALSE(GetRoom("hall").mIsCold);
}

TEST_F(SimMapLoadTest, ZonesPlacePeopleOnTheFloorBelow)
{
    SetupFileZoneEntry zone; // over the lookout
    zone.mPos0 = {12.2f, 1.4f, 3};
    zone.mPos1 = {11.8f, 1, 3};
    BFVector3 point;
    float facing = 0;
    for (const int type :
         {SetupFileZoneEntry::kRectangle, SetupFileZoneEntry::kCircle, SetupFileZoneEntry::kBox}) {
        zone.mZoneType = type;
        ASSERT_TRUE(zone.GetRandomPosition(point, facing));
        EXPECT_TRUE(zone.Contains({point.x, point.y, 3})) << type;
        EXPECT_NEAR(point.z, 2.5f, 0.01f);
        EXPECT_NEAR(BFVector2(point.x - 12, point.y - 1.2f).LengthSquared(), 0, 0.8f);
    }
    zone.mPos0 = zone.mPos1 = {-50, -50, 0};
    const TestLog log;
    EXPECT_FALSE(zone.GetRandomPosition(point, facing));
    EXPECT_THAT(TestLog::Take(), testing::HasSubstr("on floor for insertion zone: no name"));
}

TEST_F(SimMapLoadTest, CreatesHingesFromTheMap)
{
    auto* const shutter = TestThings::Find<SimDestructible>("yard_shutter<havok>");
    ASSERT_TRUE(shutter);
    ImpulseInfo push;
    push.mPoint = shutter->GetBoundsCentre();
    push.mDirection = {-1, 0, 0};
    push.mForce = 20;
    const BFVector3 before = shutter->GetBoundsCentre();
    shutter->ApplyImpulse(push);
    TestThings::Live(0.5f);
    EXPECT_NEAR(BFVector3::Distance(shutter->GetPosition(), {13.9f, 5.15f, 1.3f}), 0, 0.05f);
    EXPECT_GT(BFVector3::Distance(shutter->GetBoundsCentre(), before), 0.05f) << "it must turn";
}

TEST_F(SimMapLoadTest, FencesStopPeopleButNotShotsOrSmoke)
{
    BFSimScene& scene = *BFSimScene::Get();
    BFRayCastResult hit;
    const BFRay ray = {{3, 5, 1}, {0, 1, 0}};
    EXPECT_FALSE(scene.CastRay(ray, hit, 3, nullptr, kShotRay));
    EXPECT_FALSE(scene.CastRay(ray, hit, 3, nullptr, kLetsLooksThrough));
    EXPECT_FALSE(ParticleColliderForce::TestRay(ray.origin, ray.origin + 3 * ray.direction));
    ASSERT_TRUE(scene.CastRay(ray, hit, 3, nullptr, kUseRay));
    EXPECT_NEAR(hit.mDistance, 1.3f, 0.01f);
}

TEST_F(SimMapLoadTest, FurnitureIsSolid)
{
    const auto getsBodies = [](const char* name) {
        Actor thing;
        thing.mName = name;
        OzeSimulationMgr::Get()->CreateMapObjectController(thing);
        return (thing.mFlags & Actor::kNotSimulated) != 0;
    };
    EXPECT_TRUE(getsBodies("yard_bench"));
    EXPECT_FALSE(getsBodies("yard_poster<pid>"));
    EXPECT_FALSE(getsBodies("yard_flag<sb>"));
}

TEST_F(SimMapLoadTest, DamagedMapLeavesNothingBehind)
{
    const std::string map = LoadFile("data/map/yard.map");
    const std::size_t end = map.find("yard_heli"); // some objects are loaded before this one
    ASSERT_NE(end, map.npos);
    SaveFile("data/map/cut.map", map.substr(0, end));
    SampleFolder::Scan();
    BFGameStateMgr::Get()->SetFlags(BFGameStateMgr::kUnattended, true);
    PostToLocalSlot(kMsgLoadMap, "cut.map", false);
    EXPECT_FALSE(OzeSimulationMgr::Get()->IsWorldReady());
    EXPECT_TRUE(OzeSimulationMgr::Get()->GetSimObjects().empty());
    EXPECT_FALSE(BFSimScene::Get());
}

} // namespace

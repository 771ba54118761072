/*
 * Sets off blasts at fixed points of a test map and checks which rooms, people and things they
 * reach. Explode calls ExplodeFrom directly, with no source, cause or core, in the room found
 * below the point. The other tests launch a grenade, trigger a placed item or queue an effect
 * text, and then need Live to let time pass before they look at the result.
 */
#include "code/data/HandHeldItemFile.h"
#include "code/data/ProjectileFile.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimGlass.h"
#include "code/simulation/objects/TestRope.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Overrides the damage method without testing distance or shielding, so it shows which rooms a
// blast entered, even when the probe itself is out of range.
struct Probe : OzeSimController { // records the blasts that reach its room
    explicit Probe(const char* room) : OzeSimController(room)
    {
        SetRoom(BFSimScene::Get()->FindRoomByName(room));
    }
    // Leaves the room first, which would otherwise go on listing a destroyed object.
    ~Probe() override { SetRoom(nullptr); }
    void ApplyBlastDamage(const OzeSimController*, OzeSimController*, const BFVector3&, BFSimRoom* room,
                          std::span<const BFPlane>, const ExplosionData&, bool) override
    {
        heard.push_back(room->GetName().GetText());
    }
    std::vector<std::string> heard; // the rooms where the blasts started
};

class SimBlastsTest : public testing::Test {
protected:
    SimBlastsTest() { OzeGameConstants::Create("Test"); }
    void Explode(const BFVector3& point, const ExplosionData& type, const BFQuaternion& turn = {}) const
    {
        OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
        simulation.ExplodeFrom(point, *BFSimScene::Get()->FindRoomBelow(point, true, 0.1f), turn, {type});
    }

    TestThings mThings;
};

TEST_F(SimBlastsTest, BlastsPassThroughOpeningsWithinRange)
{
    const auto yard = BFRef<Probe>::Take(new Probe("yard")), hall = BFRef<Probe>::Take(new Probe("hall"));
    ExplosionData type;
    type.mMaxRange = 2;
    Explode({13, 9, 1}, type); // one metre in front of the door
    EXPECT_THAT(yard->heard, ElementsAre("yard"));
    EXPECT_THAT(hall->heard, ElementsAre("yard"));

    yard->heard = hall->heard = {};
    // Now the door is 14 - 5 = 9 metres away, far beyond the range of 2.
    Explode({5, 9, 1}, type);
    EXPECT_THAT(yard->heard, ElementsAre("yard"));
    EXPECT_THAT(hall->heard, IsEmpty());

    // The range of 20 easily covers the 6 metres from x = 8 to the door, so only the cone decides.
    // Heading 0 points at the door and a half turn points away from it.
    type.mIsDirectional = true;
    type.mMaxRange = 20;
    type.mHorizSpreadAngle = type.mVertSpreadAngle = 0.5f;
    for (const bool isTowardsDoor : {true, false}) {
        SCOPED_TRACE(isTowardsDoor);
        hall->heard = {};
        const float heading = isTowardsDoor ? 0 : kBFPi;
        Explode({8, 9, 1}, type, BFQuaternion().SetFromAxisAngle({0, 0, 1}, heading));
        EXPECT_EQ(hall->heard.size(), isTowardsDoor ? 1u : 0u);
    }
}

TEST_F(SimBlastsTest, EffectTextSetsTheDelay)
{
    const auto yard = BFRef<Probe>::Take(new Probe("yard"));
    struct Case {
        const char* text;
        float earlier, later; // seconds to wait before the explosion, then until it is over
    };
    // With a delay of 0.5 nothing may happen by 0.4, and it must be over by 0.4 + 0.2 = 0.6.
    // Without a second number, the blast must come within the first 0.05 seconds.
    for (const Case& c : {Case{"blast(1)(0.5)", 0.4f, 0.2f}, {"blast(2)", 0, 0.05f}, {"blast", 0, 0.05f}}) {
        SCOPED_TRACE(c.text);
        yard->heard = {};
        OzeSimulationMgr::Get()->CreateGeneralExplosion(c.text, *yard->GetRoom(), {5, 9, 1});
        TestThings::Live(c.earlier);
        EXPECT_THAT(yard->heard, IsEmpty());
        TestThings::Live(c.later);
        EXPECT_THAT(yard->heard, ElementsAre("yard"));
    }
    OzeSimulationMgr::Get()->CreateGeneralExplosion("blast(99)", *yard->GetRoom(), {5, 9, 1});
    // Clearing after the call loses nothing, as a valid explosion would only go off in a later
    // update.
    yard->heard = {};
    TestThings::Live(0.1f);
    EXPECT_THAT(yard->heard, IsEmpty()) << "there is no such explosion";
}

TEST_F(SimBlastsTest, WallShieldsPeopleFromAGrenade)
{
    TestThings::LoadItem<ProjectileFile>("frag.prj");
    const SimHuman* const near = MakeHuman({6, 9, 0}, 0, BFGameObject::kNoSlot);
    const SimHuman* const behindWall = MakeHuman({16, 7, 0}, 0, BFGameObject::kNoSlot);
    mThings.Live(0.1f);
    OzeSimulationMgr::LaunchProjectile("frag.prj", {7, 9, 1}, {}, -1, *near->GetRoom());
    // The wait has to outlast the grenade's fuse. The death at one metre proves that the grenade
    // works, without which the survival below would mean nothing.
    mThings.Live(4.2f);
    EXPECT_TRUE(near->IsDead());
    // This one is 3 metres from the person at x = 16, with the wall between them.
    OzeSimulationMgr::LaunchProjectile("frag.prj", {13, 7, 1}, {}, -1, *near->GetRoom());
    mThings.Live(4.2f);
    EXPECT_FALSE(behindWall->IsDead());
}

TEST_F(SimBlastsTest, MovesRopesUnlessAWallShieldsThem)
{
    const SimSoftBody& rope = *AddRope({13, 7, 8});
    mThings.Live(0.1f);
    ExplosionData type;
    // Both blasts start 2 metres from the rope along x, one on each side, so the wall makes the
    // difference.
    type.mMaxRange = 7;
    const BFVector3 end = rope.GetCloth().GetPoints()[20];
    Explode({15, 7, 0.1f}, type);
    EXPECT_NEAR(rope.GetCloth().GetPoints()[20].x, end.x, 0.01f);
    Explode({11, 7, 0.1f}, type);
    EXPECT_LT(rope.GetCloth().GetPoints()[20].x, end.x - 0.1f);
}

TEST_F(SimBlastsTest, TripmineKillsOnlyOnItsSideOfTheWall)
{
    TestThings::LoadItem<HandHeldItemFile>("laser_tripmine.itm");
    const SimHuman* const outside = MakeHuman({12.5f, 11, 0}, 0, BFGameObject::kNoSlot);
    const SimHuman* const inside = MakeHuman({15.5f, 11, 0}, 0, BFGameObject::kNoSlot);
    mThings.Live(0.1f);
    for (const float heading : {0.0f, kBFPi}) { // attached inside, then outside
        SCOPED_TRACE(heading);
        const BFQuaternion turn = BFQuaternion().SetFromAxisAngle({0, 0, 1}, heading);
        const std::int32_t mine =
            OzeSimulationMgr::PlaceItem("laser_tripmine.itm", {14, 11, 1.2f}, turn, -1, -1, -1);
        PostToLocalSlot(kMsgTriggerPlacedObject, mine, -1);
        mThings.Live(0.1f);
        // This person stays dead from the first round, so the second round really tests the one
        // outside, who must survive heading 0 and die after the half turn.
        EXPECT_TRUE(inside->IsDead());
        EXPECT_EQ(outside->IsDead(), heading != 0);
    }
}

TEST_F(SimBlastsTest, ClaymoreKillsOnlyInFront)
{
    TestThings::LoadItem<HandHeldItemFile>("claymore.itm");
    // The mine faces along x, so negative values put the person behind it. The small ones check
    // that the border lies right at the mine.
    for (const float ahead : {-1.0f, -0.3f, 0.3f, 0.6f, 1.2f, 3.0f}) {
        SCOPED_TRACE(ahead);
        const SimHuman* const human = MakeHuman({5 + ahead, 9.5f, 0}, 0, BFGameObject::kNoSlot);
        mThings.Live(0.1f);
        const std::int32_t mine = OzeSimulationMgr::PlaceItem("claymore.itm", {5, 9.5f, 0}, {}, -1, -1, -1);
        PostToLocalSlot(kMsgTriggerPlacedObject, mine, -1);
        mThings.Live(0.1f);
        EXPECT_EQ(human->IsDead(), ahead > 0);
        PostToLocalSlot(kMsgDeleteGameObject, human->GetObjectID());
    }
}

TEST_F(SimBlastsTest, DoorShieldsPeopleButABrokenPaneDoesNot)
{
    TestThings::LoadItem<ProjectileFile>("frag.prj");
    const ExplosionData frag = OzeDataMgr::Get()->FindDataFile<ProjectileFile>("frag.prj")->mExplosion;
    const SimHuman* const behindDoor = MakeHuman({15.2f, 9, 0}, 0, BFGameObject::kNoSlot);
    const SimHuman* const behindPane = MakeHuman({15.2f, 4.4f, 0}, 0, BFGameObject::kNoSlot);
    const auto* const door = TestThings::Find<SimDoor>("yard_d_1<door>");
    auto* const pane = TestThings::Find<SimGlass>("yard_pane<glass>");
    mThings.Live(0.1f);
    // The door breaks, yet still shields: people are struck before doors, so it stands while the
    // person behind it is checked.
    Explode({13.2f, 9, 1}, frag);
    EXPECT_TRUE(door->IsDead());
    EXPECT_FALSE(behindDoor->IsDead());
    // A light hit on the pane harms nobody, so the death below is due to the blast.
    pane->ApplyMinorHit({14, 4.4f, 2}, {1, 0, 0}, 1);
    EXPECT_FALSE(behindPane->IsDead());
    // Panes are struck before people, so this one gives no shelter even if it was still whole.
    Explode({13.2f, 4.4f, 2}, frag);
    EXPECT_TRUE(behindPane->IsDead());
}

} // namespace

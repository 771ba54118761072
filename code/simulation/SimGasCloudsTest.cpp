#include "code/data/ProjectileFile.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimGlass.h"
#include "code/simulation/objects/TestThings.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Exposures { // records the gas messages for one person
    explicit Exposures(const SimHuman& human) : id(human.GetObjectID())
    {
        OzeMessageMgr::Get()->RegisterHandler(kMsgGasExposure, BFMemberCallback(this, &Exposures::Note));
    }
    ~Exposures() { OzeMessageMgr::Get()->UnregisterHandler(kMsgGasExposure, this); }
    Exposures(const Exposures&) = delete;
    Exposures& operator=(const Exposures&) = delete;
    void Note(const BFGameMessage& message)
    {
        std::int32_t who = -1;
        std::uint8_t level = 0;
        if (message.Get(0, who) && message.Get(3, level) && who == id) {
            levels.push_back(level);
        }
    }

    std::int32_t id;
    std::vector<int> levels;
};

TEST(SimGasClouds, GrowingCloudReportsRisingExposure)
{
    const TestThings things;
    OzeGameConstants::Create("Test");
    const SimHuman* const near = MakeHuman({6, 9, 0}, 0, BFGameObject::kNoSlot);
    SimHuman* const immune = MakeHuman({7, 8, 0}, 0, BFGameObject::kNoSlot);
    immune->SetFlag(OzeSimController::kDamageable, false);
    const SimHuman* const far = MakeHuman({2, 3, 0}, 0, BFGameObject::kNoSlot);
    TestThings::Live(0.1f);
    const Exposures nearLevels(*near), farLevels(*far), immuneLevels(*immune);
    VirusBombData gas;
    gas.mKillRadius = 0.5f;
    gas.mEffectRadius = 2;
    gas.mWarningRadius = 4;
    gas.mSpreadTime = 1;
    gas.mDissipationTime = 1;
    const BFVector3 beside = near->GetPosition() + BFVector3{0, -1.5f, 0};
    SimGasClouds::ReleaseGas(beside, *near->GetRoom(), gas, -1);
    TestThings::Live(0.5f);
    EXPECT_THAT(nearLevels.levels, ElementsAre(1));
    TestThings::Live(0.6f);
    EXPECT_THAT(nearLevels.levels, ElementsAre(1, 2));
    EXPECT_THAT(immuneLevels.levels, IsEmpty());
    const auto isObstructed = [](float x) { // towards the east
        return OzeSimulationMgr::Get()->IsSegmentObstructed({x, 7.5f, 0.5f}, {10, 7.5f, 0.5f});
    };
    EXPECT_TRUE(isObstructed(3.5f));
    EXPECT_FALSE(isObstructed(2)) << "people may walk up to the cloud";

    TestThings::Live(1.2f);
    EXPECT_THAT(farLevels.levels, IsEmpty());
    EXPECT_FALSE(isObstructed(3.5f));
}

TEST(SimGasClouds, GasSpreadsOnlyThroughOpenings)
{
    const TestThings things;
    OzeGameConstants::Create("Test");
    const SimHuman* const behindDoor = MakeHuman({14.7f, 9, 0}, 0, BFGameObject::kNoSlot);
    const SimHuman* const behindPane = MakeHuman({14.7f, 4.4f, 0}, 0, BFGameObject::kNoSlot);
    const SimHuman* const behindBrick = MakeHuman({14.7f, 11.5f, 0}, 0, BFGameObject::kNoSlot);
    VirusBombData gas;
    gas.mKillRadius = 2;
    gas.mSpreadTime = gas.mDissipationTime = 0.5f;
    const auto release = [&gas] {
        for (const float y : {9.0f, 4.4f, 11.5f}) {
            SimGasClouds::ReleaseGas({13.3f, y, 0}, *BFSimScene::Get()->FindRoomByName("yard"), gas, -1);
        }
        TestThings::Live(1.2f);
    };
    release();
    EXPECT_FALSE(behindDoor->IsDead() || behindPane->IsDead() || behindBrick->IsDead());
    TestThings::Find<SimDoor>("yard_d_1<door>")->OnTouched({});
    TestThings::Find<SimGlass>("yard_pane<glass>")->ApplyMinorHit({14, 4.4f, 2}, {1, 0, 0}, 1);
    release();
    EXPECT_TRUE(behindDoor->IsDead());
    EXPECT_FALSE(behindPane->IsDead()) << "the gas has to rise to the sill";
    EXPECT_FALSE(behindBrick->IsDead());
}

TEST(SimGasClouds, CloudFollowsItsGrenadeIntoTheNextRoom)
{
    const TestThings things;
    OzeGameConstants::Create("Test");
    TestThings::LoadItem<ProjectileFile>("virus_grenade.prj");
    TestThings::Find<SimDoor>("yard_d_1<door>")->OnTouched({});
    TestThings::Live(1);
    const SimHuman* const human = MakeHuman({17.5f, 9, 0}, 0, BFGameObject::kNoSlot);
    const std::int32_t grenade = OzeSimulationMgr::LaunchProjectile(
        "virus_grenade.prj", {13, 9, 1}, {4, 0, 0}, -1, *BFSimScene::Get()->FindRoomByName("yard"));
    PostToLocalSlot(kMsgDetonateProjectile, grenade, -1, -1);
    TestThings::Live(6);
    EXPECT_EQ(human->mHarm.mGas, HumanHarm::kDazingGas);
}

TEST(SimGasClouds, MoreDistantCloudDoesNotEndTheExposure)
{
    const TestThings things;
    OzeGameConstants::Create("Test");
    const SimHuman* const human = MakeHuman({4, 9, 0}, 0, BFGameObject::kNoSlot);
    TestThings::Live(0.1f);
    const Exposures exposures(*human);
    VirusBombData gas;
    gas.mWarningRadius = 5;
    gas.mDissipationTime = 5;
    for (const float x : {8.0f, 11.0f}) {
        SimGasClouds::ReleaseGas({x, 9, 0}, *human->GetRoom(), gas, -1);
    }
    TestThings::Live(1);
    EXPECT_THAT(exposures.levels, ElementsAre(1));
}

} // namespace

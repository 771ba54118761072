#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/TestThings.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Exposures { // of one person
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

TEST(SimGasClouds, GrowAndTellEachPersonWhenHisAirGetsWorse)
{
    const TestThings things;
    OzeGameConstants::Create("Test");
    const SimHuman* const near = MakeHuman({6, 9, 0}, 0, BFGameObject::kNoSlot);
    SimHuman* const immune = MakeHuman({7, 8, 0}, 0, BFGameObject::kNoSlot);
    immune->SetFlag(OzeSimController::kDamageable, false);
    const SimHuman* const beyondDoor = MakeHuman({15.5f, 9, 0}, 0, BFGameObject::kNoSlot);
    const SimHuman* const far = MakeHuman({2, 3, 0}, 0, BFGameObject::kNoSlot);
    TestThings::Live(0.1f);
    const Exposures nearLevels(*near), beyondLevels(*beyondDoor), farLevels(*far), immuneLevels(*immune);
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
    EXPECT_THAT(beyondLevels.levels, IsEmpty());
    EXPECT_THAT(immuneLevels.levels, IsEmpty());
    const auto isObstructed = [](float x) { // on the way east
        return OzeSimulationMgr::Get()->IsSegmentObstructed({x, 7.5f, 0.5f}, {10, 7.5f, 0.5f});
    };
    EXPECT_TRUE(isObstructed(3.5f));
    EXPECT_FALSE(isObstructed(2)) << "one may walk up to it";

    SimGasClouds::ReleaseGas({13.5f, 9, 0}, *near->GetRoom(), gas, -1);
    TestThings::Live(1.1f);
    EXPECT_THAT(beyondLevels.levels, testing::Not(IsEmpty())) << "it comes through the door";
    EXPECT_THAT(farLevels.levels, IsEmpty());
    TestThings::Live(1.2f);
    EXPECT_FALSE(isObstructed(3.5f));
}

} // namespace

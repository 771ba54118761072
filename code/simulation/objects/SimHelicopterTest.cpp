#include "code/simulation/objects/SimHelicopter.h"

#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/TestRope.h"

namespace {

TEST(SimHelicopter, MovesItsFurledRope)
{
    const TestThings things;
    SimSoftBody* const rope = AddRope({7, 7.4f, 8.2f});
    auto* const helicopter = TestThings::Find<SimHelicopter>("yard_heli<helicopter>");
    ASSERT_TRUE(rope);
    ASSERT_TRUE(helicopter);
    TestThings::Live(0.1f);
    const BFVector3 start = helicopter->GetPosition(), gap = rope->GetPosition() - start;
    PostToLocalSlot(kMsgFurlRope, rope->GetObjectID(), true);
    PostToLocalSlot(kMsgContinueHelicopterPath, helicopter->GetObjectID());
    TestThings::Live(5);
    const BFVector3 place = helicopter->GetPosition();
    EXPECT_GT(BFVector3::Distance(place, start), 3);
    EXPECT_NEAR(BFVector3::Distance(rope->GetPosition(), place + gap), 0, 0.01f);
    PostToLocalSlot(kMsgFurlRope, rope->GetObjectID(), false);
    EXPECT_NEAR(BFVector3::Distance(rope->GetCloth().GetPoints()[0], place + gap), 0, 0.1f);
}

TEST(SimHelicopter, ReleasesPassengersWhoRespawn)
{
    const TestThings things;
    const std::int32_t id = TestThings::Find<SimHelicopter>("yard_heli<helicopter>")->GetObjectID();
    SimHuman& human = *MakeHuman({6, 5, 0.1f}, 0, BFGameObject::kNoSlot);
    PostToLocalSlot(kMsgBoardHelicopter, id, human.GetObjectID());
    TestThings::Live(0.1f);
    EXPECT_EQ(human.mSeat.mHelicopter, id);
    PostToLocalSlot(kMsgReuseHuman, human.GetObjectID(), "", BFVector3(8, 7, 0.3f), 0.0f, 1u, 0u, 0u, 0u,
                    false, 5000);
    TestThings::Live(0.1f);
    EXPECT_NEAR(human.GetPosition().z, 0, 0.1f);
}

} // namespace

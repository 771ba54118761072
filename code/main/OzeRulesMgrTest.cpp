#include "code/main/OzeRulesMgr.h"

#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/TestManagers.h"

#include <gmock/gmock.h>

namespace {

using R = OzeRulesMgr;

class Human : public BFGameObject {
public:
    std::uint16_t GetClassID() const override { return 60; }
    void InitializeFromMessage(const BFGameMessage&) override {}
    void HandleMessage(const BFGameMessage&) override {}
};

void Tell(std::uint16_t id, std::initializer_list<std::uint8_t> values)
{
    const BFRef<BFGameMessage> message = BFGameMessage::Create(id);
    for (const std::uint8_t value : values) {
        message->Add(value);
    }
    PostToLocalSlot(*message);
}

class OzeRulesMgrTest : public testing::Test {
protected:
    OzeRulesMgrTest() : mRules(*R::Create())
    {
        mRules.Initialize("Test", 0, 0, 0);
        for (const std::uint16_t id : {kMsgSlotLeavesTeam, kMsgSlotJoinsTeam, kMsgSetSlotValue,
                                       kMsgPlayerLeftNotice, kMsgRosterChanged}) {
            OzeMessageMgr::Get()->RegisterHandler(id, BFMemberCallback(this, &OzeRulesMgrTest::Record), 200);
        }
    }
    ~OzeRulesMgrTest() override
    {
        R::Destroy();
        BFGameObjectMgr::Destroy();
    }
    void Record(const BFGameMessage& message) { mSeen.push_back(message.GetID()); }

    TestManagers mManagers;
    R& mRules;
    std::vector<std::uint16_t> mSeen;
};

TEST_F(OzeRulesMgrTest, BothPlayersOfAWaitingMachineEnterTheGame)
{
    Tell(kMsgSlotJoinsTeam, {4, 5, 3});
    Tell(kMsgSlotJoinsTeam, {5, 5, 3});
    mSeen.clear();
    EXPECT_FALSE(mRules.PromoteMachine(3));
    EXPECT_FALSE(mRules.PromoteWaitingMachines()); // the last machine was not waiting
    EXPECT_THAT(mSeen, testing::ElementsAre(kMsgSlotLeavesTeam, kMsgSlotJoinsTeam, kMsgSetSlotValue,
                                            kMsgSlotLeavesTeam, kMsgSlotJoinsTeam, kMsgSetSlotValue));
    EXPECT_EQ(mRules.GetSlotMask(1, R::kOthers), 0b110000u);
    EXPECT_EQ(mRules.GetSlotMask(5, R::kOthers), 0u);
    EXPECT_EQ(mRules.GetMachineMask(5, R::kOthers), 0u);
    EXPECT_FALSE(mRules.PromoteMachine(2));
}

TEST_F(OzeRulesMgrTest, TheDeadAreNotHeardUntilTheNextMission)
{
    BFClassUtils::Get()->RegisterCreator(60,
                                         [] { return BFRef<BFStreamable>(BFRef<Human>::Take(new Human)); });
    BFGameObject* human = BFGameObjectMgr::Instance()->CreateObjectAt(60, 7, 2, 4);
    ASSERT_TRUE(human);
    human->SetControlState(BFGameObject::kReplica);
    human->SetControllerSlot(4);
    Tell(kMsgSlotJoinsTeam, {4, 3, 3});
    const std::uint64_t everybody = 0b10001;
    EXPECT_EQ(mRules.GetForwardMask(4, 0, true), everybody);
    EXPECT_EQ(mRules.GetForwardMask(4, 0, false), 0u); // only the host speaks as the host
    EXPECT_EQ(mRules.GetForwardMask(0, 0, false), everybody);

    PostToLocalSlot(kMsgPlayerHumanLost, 7);
    EXPECT_EQ(mRules.GetForwardMask(4, 0, true), 0u);
    EXPECT_EQ(mRules.GetForwardMask(0, 0, true), everybody);
    Tell(kMsgResetMission, {});
    EXPECT_EQ(mRules.GetForwardMask(4, 0, true), everybody);
}

TEST_F(OzeRulesMgrTest, DepartureOfTheHostsSecondPlayerIsAnnounced)
{
    Tell(kMsgSlotJoinsTeam, {1, 1, 3});
    Tell(kMsgSlotJoinsTeam, {4, 1, 3});
    mSeen.clear();
    Tell(kMsgSlotLeavesTeam, {4, 1, 1});
    Tell(kMsgSlotLeavesTeam, {1, 1, 1});
    EXPECT_THAT(mSeen, testing::ElementsAre(kMsgSlotLeavesTeam, kMsgSlotLeavesTeam, kMsgRosterChanged,
                                            kMsgPlayerLeftNotice));
}

} // namespace

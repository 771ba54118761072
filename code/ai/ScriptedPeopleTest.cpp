// People under the control of a mission's script.
#include "code/ai/OzeAIMgr.h"
#include "code/ai/TestPeople.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/SuppressFireBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/HandOverBehavior.h"
#include "code/ai/behaviors/team/TeamRushToBehavior.h"
#include "code/main/TestMission.h"
#include "code/script/ScriptCalls.h"
#include "code/script/ScriptPeople.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

class ScriptedPeople : public testing::Test {
protected:
    static void SetUpTestSuite() // all tests share one mission, as starting the game is slow
    {
        sMission = std::make_unique<TestMission>("m01.mis");
        BlindEverybody();
    }
    static void TearDownTestSuite() { sMission = nullptr; }
    static FireTeamAI& GetTeamOf(const char* name)
    {
        const auto& human = dynamic_cast<SimHuman&>(*OzeSimulationMgr::Get()->FindControllerByName(name));
        return *OzeAIMgr::Get()->GetHumanAIForSimHuman(&human)->mFireTeam;
    }

    FireTeamAI& mSquad = *OzeAIMgr::Get()->GetLocalFireTeam();
    HumanAI& mPlayer = *mSquad.GetFirstPlayerMember();
    static inline std::unique_ptr<TestMission> sMission;
};

TEST_F(ScriptedPeople, PlayerIsControlledOnlyInAScene)
{
    constexpr std::uint8_t kItem = 3;
    const BFVector3 start = mPlayer.mPosition, goal = {9, 10.5f, 0};
    const auto send = [&](float seconds) {
        mSquad.mBehaviors.PushFront(
            MakeBehavior<HandOverBehavior>(mPlayer.mSimHumanId, LocationBehavior::To(goal)));
        return sMission->LiveUntil(
            [this] { return !mSquad.mBehaviors.IsCurrentType(HandOverBehavior::kType); }, seconds);
    };
    EXPECT_TRUE(send(1)) << "must not wait for the player";
    EXPECT_LT(BFVector3::Distance(mPlayer.mPosition, start), 0.1f);

    PostToLocalSlot(kMsgSelectItem, mPlayer.mSimHumanId, kItem);
    PostToLocalSlot(kMsgFreezeWorld, true);
    mPlayer.mSimHuman->SetCinematicScripted(false);
    EXPECT_TRUE(send(15));
    EXPECT_LT(BFVector3::Distance(mPlayer.mPosition, goal), 1);
    PostToLocalSlot(kMsgFreezeWorld, false);
    EXPECT_EQ(mPlayer.mSimHuman->mInventory.mItemSlot, kItem) << "must stay selected";
}

TEST_F(ScriptedPeople, PlayerMovesNormallyAfterAScene)
{
    const auto walk = [this] { // forward and to the right
        mPlayer.mSimHuman->RequestTeleport({5, 9, 0}, true, 0);
        sMission->Live(0.5f);
        for (const bool isPressed : {true, false}) {
            for (const std::uint16_t key : {kMsgMoveForward, kMsgStepRight}) {
                PostToLocalSlot(key, mPlayer.mSimHumanId, isPressed);
            }
            sMission->Live(1);
        }
        return mPlayer.mPosition;
    };
    const BFVector3 before = walk();
    PostToLocalSlot(kMsgFreezeWorld, true);
    mPlayer.mSimHuman->SetCinematicScripted(false);
    mPlayer.mBehaviors.PushFront(LocationBehavior::To({9, 10.5f, 0}));
    sMission->Live(0.5f);
    PostToLocalSlot(kMsgFreezeWorld, false);
    EXPECT_LT(BFVector3::Distance(walk(), before), 0.2f);
}

TEST_F(ScriptedPeople, ScriptEndsTheSquadsWaitForTheGoCode)
{
    mPlayer.mSimHuman->RequestTeleport({11, 9, 0}, true, 0); // in front of the door
    sMission->Live(0.5f);
    PostToLocalSlot(kMsgOrderClearRoom, std::int32_t(0));
    EXPECT_TRUE(sMission->LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, 25));
    const ScriptValue isDisabled = false; // also ends all orders
    DisableSquadAI(ScriptArguments({&isDisabled, 1}));
    EXPECT_FALSE(OzeAIMgr::Get()->mOrderFlag);
}

TEST_F(ScriptedPeople, GuardUrgesTheOthersOnAfterAWait)
{
    FireTeamAI& guards = GetTeamOf("Hall guard");
    guards.SetEngagementMode(FireTeamAI::kHold);
    TestListener cries({kMsgEnemyVoiceCue});
    guards.SetEngagementMode(FireTeamAI::kFollow);
    sMission->Live(3.1f);
    EXPECT_EQ(cries.Take().size(), 1u);
}

TEST_F(ScriptedPeople, SuppressingGuardShoutsOncePerBurst)
{
    HumanAI& guard = *GetTeamOf("Hall guard").GetLeader();
    const BFVector3 point = guard.GetEyePosition() + guard.mForward * 3;
    guard.mBehaviors.PushFront(SuppressFireBehavior::At(point, BFClockMgr::Get()->GetTime() + 4));
    TestListener cries({kMsgEnemyVoiceCue});
    sMission->Live(4.1f); // kneels down first; then each burst takes 0.75 to 1.5 seconds
    const std::size_t count = cries.Take().size();
    EXPECT_GE(count, 2u);
    EXPECT_LE(count, 6u);
}

TEST_F(ScriptedPeople, SquadTakesOrdersDuringAChase)
{
    mSquad.SetPrimaryOrderMode(FireTeamAI::kHold, 0, true);
    sMission->Live(1);
    mSquad.ChaseTarget(GetTeamOf("Clerk").GetMember(0)->mSimHumanId);
    sMission->Live(1);
    mSquad.ReportAttack(mPlayer, GetTeamOf("Hall guard").GetMember(0)->mSimHumanId, true);
    sMission->Live(0.5f);
    EXPECT_EQ(mSquad.mEngagementMode, FireTeamAI::kFollow);
    EXPECT_TRUE(sMission->LiveUntil([this] { return mSquad.ActingMembers().size() == 1; }, 3))
        << "all but the player must be chasing";
    mSquad.OrderMoveTo({3, 3, 0});
    EXPECT_EQ(mSquad.ActingMembers().size(), 4u);
}

TEST_F(ScriptedPeople, AlliesClearARoomWithoutTheGoCode)
{
    FireTeamAI& allies = GetTeamOf("Hall guard");
    for (const BFRef<HumanAI>& member : allies.GetMembers()) {
        member->mCharacterClass = std::int32_t(ActorSide::Corvale);
    }
    const BFSimPortal& doorway = *BFSimScene::Get()->FindPortalByName("0d_1");
    const auto& door = dynamic_cast<const SimDoor&>(*doorway.mObjects.front());
    allies.ClearBehaviors();
    allies.mBehaviors.PushFront(MakeBehavior<ClearRoomBehavior>(doorway.mName, door.GetObjectID(), 0, 0));
    EXPECT_TRUE(sMission->LiveUntil([&] { return door.HasFlag(SimDoor::kOpen); }, 25));
}

TEST_F(ScriptedPeople, GrenadeThrowerLeadsUntilWithinRange)
{
    constexpr float kTooFar = 45;
    FireTeamAI& guards = GetTeamOf("Hall guard");
    HumanAI &thrower = *guards.GetMember(0), &other = *guards.GetMember(1);
    ASSERT_GT(thrower.CountGrenades(), 0);
    other.mGrenadesAllowed = false;
    const BFVector3 target = other.mPosition;
    thrower.mPosition = target - BFVector3{kTooFar, 0, 0};
    guards.mBehaviors.PushFront(MakeBehavior<TeamRushToBehavior>(target, true));
    guards.mBehaviors.ProcessTeam(guards);
    EXPECT_EQ(guards.GetLeader(), &thrower);
}

} // namespace

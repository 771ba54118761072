// Match objectives on a server with two local players: Ann plays for Corvale, Ben against it.
#include "code/data/MissionData.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/RivalryObjective.h"
#include "code/main/TestFrames.h"
#include "code/main/TestGame.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/UsePhase.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimCTFObject.h"

#include <functional>

namespace {

enum PlayerOf : std::uint8_t { kAnn, kBen };
constexpr std::uint32_t kHostage = 3; // index in the mission's objectives

class MatchObjectives : public testing::Test {
protected:
    void Start(const char* mission)
    {
        mGame =
            std::make_unique<TestGame>(std::initializer_list<const char*>{"-server", "-mission", mission});
        OzeGameInfo& info = OzeStateMgr::Get()->GetGameInfo();
        ASSERT_TRUE(OzeStateMgr::Get()->IsServer());
        for (const std::uint8_t slot : {kAnn, kBen}) {
            PostToLocalSlot(kMsgSlotJoinsTeam, slot, std::uint8_t(kPlayerTableTeam),
                            std::uint8_t(BFGameRulesMgr::kAuthority), slot == kAnn ? "Ann" : "Ben", 0, -1, "",
                            false);
            info.SetSlotTeam(slot + 1u, slot);
        }
        for (const std::uint8_t slot : {kAnn, kBen}) { // this makes the server start
            OzeStateMgr::Get()->GetPlayer(slot).mDetails.mIsReady = 1;
        }
        ASSERT_TRUE(RunUntil([] { return GetHuman(kAnn) && GetHuman(kBen); }));
    }
    void StartRivalry(std::uint32_t objective) // only this objective is active
    {
        ASSERT_NO_FATAL_FAILURE(Start("mp01riv.mis"));
        OzeStateMgr::Get()->GetGameInfo().mNumberOfActiveObjectives = 0; // no other one is activated
        ASSERT_TRUE(RunUntil([] { return !OzeRulesMgr::Get()->GetObjectiveMarkers().empty(); }, 5));
        if (objective != kHostage || !IsMarked(ObjectiveMarker::kHostage)) { // there is only one hostage
            PostToLocalSlot(kMsgActivateRivalryObjective, objective);
        }
    }
    static bool IsMarked(ObjectiveMarker::Piece piece)
    {
        return std::ranges::count(OzeRulesMgr::Get()->GetObjectiveMarkers(), piece,
                                  &ObjectiveMarker::piece) != 0;
    }
    bool RunUntil(const std::function<bool()>& isReached, float seconds = 60) // `seconds` of game time
    {
        constexpr std::uint32_t kFrame = 100; // in ms; the clock cuts longer frames
        for (float left = seconds; left > 0; left -= 0.001f * kFrame) {
            TestFrames::Pass(kFrame);
            mGame->game.Update();
            if (isReached()) {
                return true;
            }
        }
        return false;
    }
    static SimHuman* GetHuman(PlayerOf player)
    {
        return BFGameStateMgr::Get()->IsGameType7()
                   ? SimQueries::GetSimHumanFromID(OzeStateMgr::Get()->GetSlotObjectId(player))
                   : nullptr;
    }
    static OzeSimController* Find(const char* name)
    {
        return OzeSimulationMgr::Get()->FindControllerByName(name);
    }
    static bool IsThere(const char* name)
    {
        const OzeSimController* const object = Find(name);
        return object && !object->HasFlag(OzeSimController::kOutOfWorld);
    }
    static void Use(PlayerOf player, const OzeSimController& object, UsePhase phase)
    {
        PostToLocalSlot(kMsgUseObject, GetHuman(player)->GetObjectID(), object.GetObjectID(),
                        std::uint8_t(phase));
    }
    static std::int32_t GetScore(PlayerOf player)
    {
        return OzeStateMgr::Get()->GetGameInfo().mTeams[player + 1u].score;
    }

    TestFrames mFrames;
    SampleFolder mFolder;
    MissionData mData;
    std::unique_ptr<TestGame> mGame;
};

TEST_F(MatchObjectives, FlagScoresOnlyInItsCarriersOwnZone)
{
    ASSERT_NO_FATAL_FAILURE(Start("mp01ret.mis"));
    ASSERT_TRUE(RunUntil([] { return IsThere("Hall flag") || IsThere("Yard flag"); }));
    auto& flag = dynamic_cast<SimCTFObject&>(*Find(IsThere("Hall flag") ? "Hall flag" : "Yard flag"));
    GetHuman(kAnn)->RequestTeleport(flag.GetPosition(), false, 0);
    ASSERT_TRUE(RunUntil([&flag] { return flag.GetCarrierTeam() == OzeGameInfo::kCorvale; }, 5));
    GetHuman(kAnn)->RequestTeleport({19.5f, 4.5f, 0}, false, 0); // the opponents' zone
    EXPECT_FALSE(RunUntil([] { return GetScore(kAnn) != 0; }, 1));
    GetHuman(kAnn)->RequestTeleport({2, 2, 0}, false, 0);
    EXPECT_TRUE(RunUntil([] { return GetScore(kAnn) == 1; }, 2));
    EXPECT_EQ(GetScore(kBen), 0);
    EXPECT_TRUE(RunUntil([] { return IsThere("Hall flag") || IsThere("Yard flag"); }, 2))
        << "the next flag must appear";
}

TEST_F(MatchObjectives, BombScoresForTheLastPlayerToUseIt)
{
    ASSERT_NO_FATAL_FAILURE(StartRivalry(0));
    const char* const name = "Yard bomb";
    ASSERT_TRUE(IsThere(name));
    const OzeSimController& bomb = *Find(name);
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    EXPECT_TRUE(rules.CheckObjectivesForActor(kAnn, bomb, false));
    Use(kAnn, bomb, kUseCompleted);
    EXPECT_FALSE(rules.CheckObjectivesForActor(kAnn, bomb, false)) << "Ann already holds it";
    EXPECT_FALSE(RunUntil([] { return GetScore(kAnn) != 0; }, 10));
    TestFrames::Pass(20000);        // the host stalls, and only then learns of Ben
    Use(kBen, bomb, kUseCompleted); // restarts the clock
    EXPECT_FALSE(RunUntil([] { return GetScore(kAnn) + GetScore(kBen) != 0; }, 1));
    TestFrames::Pass(3000); // the host stalls again, but the clock runs on
    EXPECT_FALSE(RunUntil([] { return GetScore(kBen) != 0; }, 10));
    EXPECT_TRUE(RunUntil([] { return GetScore(kBen) == 1; }, 2));
    EXPECT_EQ(GetScore(kAnn), 0);
    EXPECT_FALSE(IsThere(name));
}

TEST_F(MatchObjectives, ClientsReleaseABombButLeaveThePointsToTheHost)
{
    ASSERT_NO_FATAL_FAILURE(StartRivalry(0));
    OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const OzeSimController& bomb = *Find("Yard bomb");
    Use(kAnn, bomb, kUseCompleted);
    rules.SetTeamAuthority(5, kPlayersTeam); // another machine becomes the host
    EXPECT_FALSE(rules.CheckObjectivesForActor(kAnn, bomb, false));
    PostToLocalSlot(kMsgSlotLeavesTeam, std::uint8_t(kAnn), std::uint8_t(kPlayersTeam),
                    std::uint8_t(BFGameRulesMgr::kMembers));
    EXPECT_TRUE(rules.CheckObjectivesForActor(kAnn, bomb, false)) << "Ann has left";
    PostToLocalSlot(kMsgManipulateObject, bomb.GetObjectID(), GetHuman(kBen)->GetObjectID(),
                    std::uint8_t(kUseCompleted));
    EXPECT_FALSE(rules.CheckObjectivesForActor(kBen, bomb, false));
    EXPECT_FALSE(RunUntil([] { return GetScore(kBen) != 0; }, 20));
    EXPECT_TRUE(IsMarked(ObjectiveMarker::kBomb)) << "only the host decides when the bomb goes off";
    PostToLocalSlot(kMsgRivalryObjectiveDone, 0u);
    EXPECT_FALSE(IsMarked(ObjectiveMarker::kBomb));
}

TEST_F(MatchObjectives, HostageWalksTheLastStepsAlone)
{
    ASSERT_NO_FATAL_FAILURE(StartRivalry(kHostage));
    SimHuman& ann = *GetHuman(kAnn);
    SimHuman* hostage = nullptr;
    const auto isHeld = [&hostage] {
        for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
            auto* const human = dynamic_cast<SimHuman*>(object.Get());
            const bool isHostage = human && human->mRole.mActorState == HumanRole::kHeldHostage;
            hostage = isHostage && human->IsInWorld() ? human : hostage;
        }
        return hostage != nullptr;
    };
    for (const int score : {2, 4}) { // a hostage can be rescued again
        SCOPED_TRACE(score);
        ASSERT_TRUE(RunUntil(isHeld, 5));
        RunUntil([] { return false; }, 1); // until the AI knows that the hostage is held
        ann.StartUse(hostage->GetObjectID());
        ASSERT_TRUE(RunUntil([&] { return hostage->mRole.mActorState == HumanRole::kLedHostage; }, 5));
        ann.RequestTeleport({12, 8, 0}, false, 0);
        hostage->RequestTeleport({5, 3.5f, 0}, false, 0);
        EXPECT_TRUE(RunUntil([score] { return GetScore(kAnn) == score; }, 20));
        hostage = nullptr;
        PostToLocalSlot(kMsgActivateRivalryObjective, kHostage);
    }
}

TEST_F(MatchObjectives, UplinkOpensTheMainframeForAWhile)
{
    ASSERT_NO_FATAL_FAILURE(StartRivalry(2));
    ASSERT_TRUE(IsThere("Mainframe") && IsThere("Yard terminal"));
    const OzeSimController &mainframe = *Find("Mainframe"), &terminal = *Find("Yard terminal");
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const auto isOpen = [&] { return rules.CheckObjectivesForActor(kAnn, mainframe, false); };
    EXPECT_FALSE(rules.CheckObjectivesForActor(kBen, terminal, false)) << "there is no upload to stop";
    Use(kAnn, terminal, kUseCompleted);
    EXPECT_FALSE(isOpen());
    EXPECT_TRUE(RunUntil(isOpen, 10));
    EXPECT_FALSE(rules.CheckObjectivesForActor(kBen, mainframe, false)) << "Ben's side has no uplink";
    Use(kBen, terminal, kUseCompleted);
    EXPECT_FALSE(isOpen()) << "Ben has cut the uplink";
    Use(kAnn, terminal, kUseCompleted);
    ASSERT_TRUE(RunUntil(isOpen, 10));
    Use(kAnn, mainframe, kUseCompleted);
    EXPECT_TRUE(RunUntil([] { return GetScore(kAnn) == 3; }, 15))
        << "two for the mainframe, one for the uplink";
    EXPECT_EQ(GetScore(kBen), 0);
    EXPECT_TRUE(RunUntil([] { return !IsThere("Mainframe") && !IsThere("Yard terminal"); }, 10));
}

// A client's clock may be ahead of the host's.
TEST_F(MatchObjectives, ClientsKeepAnUplinkUntilTheHostEndsIt)
{
    constexpr std::uint16_t kUplink = 2;
    constexpr std::uint32_t kNobody = kNoPlayerSlot;
    ASSERT_NO_FATAL_FAILURE(StartRivalry(kUplink));
    OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const OzeSimController& mainframe = *Find("Mainframe");
    const auto isOpen = [&] { return rules.CheckObjectivesForActor(kAnn, mainframe, false); };
    Use(kAnn, *Find("Yard terminal"), kUseCompleted);
    ASSERT_TRUE(RunUntil(isOpen, 10));
    rules.SetTeamAuthority(5, kPlayersTeam); // another machine becomes the host
    EXPECT_FALSE(RunUntil([&] { return !isOpen(); }, 25));
    PostToLocalSlot(kMsgUplinkState, kUplink, kNobody, kNobody, kNobody);
    EXPECT_FALSE(isOpen());
}

} // namespace

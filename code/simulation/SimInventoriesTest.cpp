#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/TestMission.h"
#include "code/main/UIMissionData.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/TestThings.h"
#include "common/code/framework/OzeGameConstants.h"

#include <sstream>

namespace {

TEST(SimInventories, SquadStartsWithItemsOfferedInItsMission)
{
    TestThings things;
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.SetState(OzeStateMgr::MakeState(OzeStateMgr::kTypeFrontEnd, OzeStateMgr::kHost)); // after a match
    const auto isOffered = [&](const char* file, Loadout::Kind kind, std::size_t place) {
        return state.MayCarry({kind, file}, place, kNoPlayerSlot);
    };
    const auto& squad = OzeDataMgr::Get()->FindUIMissionData("t01.mis")->mSquad;
    for (const auto kind : {SinglePlayerMissionType::Campaign, SinglePlayerMissionType::Training}) {
        const bool isTraining = kind == SinglePlayerMissionType::Training;
        SCOPED_TRACE(isTraining);
        state.mMissionKind = std::uint32_t(kind);
        EXPECT_EQ(isOffered("w2000.gun", Loadout::kFirearm, 0), isTraining);
        EXPECT_EQ(isOffered("ram.itm", Loadout::kHandHeld, 3), !isTraining);
        bool mayOpenDoors = false;
        for (int i = 0; i < 100; ++i) {
            OzeSimulationMgr::Get()->FillLoadoutsFromWeaponSets(squad);
            mayOpenDoors |= OzeSimulationMgr::Get()->GetSquadLoadout(0).mSlots[3].file == "breaching.itm";
        }
        EXPECT_EQ(mayOpenDoors, !isTraining);
    }
}

TEST(SimInventories, SquadKeepsThePlayersChoicesUntilAnotherMission)
{
    TestThings things;
    OzeGameConstants::Create("Test");
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    OzeStateMgr::Get()->SetActiveMission("m01.mis");
    const OzeDataMgr& data = *OzeDataMgr::Get();
    const UIMissionData &mission = *data.FindUIMissionData("m01.mis"),
                        &hunt = *data.FindUIMissionData("m01_th_nor.mis");
    SimInventories::SquadMember& member = simulation.GetSquadMember(1);
    simulation.PrepareSquad(hunt);
    const struct {
        const char *name, *given;
        const UIMissionData& next;
        bool isLoaded, isKept;
    } kCases[] = {
        {"in a saved game, in a program that has just been started", "um9.gun", mission, true, true},
        {"the same mission again", "um9.gun", mission, false, true},
        {"from a mod that is gone", "gone.gun", mission, false, false},
        {"another mission", "um9.gun", hunt, false, false}};
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        member.mLoadout.mSlots[0] = {Loadout::kFirearm, c.given};
        if (c.isLoaded) {
            std::stringstream stream;
            simulation.WriteBin(stream);
            member = {};
            simulation.ReadBin(stream);
        }
        simulation.PrepareSquad(c.next);
        EXPECT_EQ(member.mLoadout.mSlots[0].file == c.given, c.isKept);
        EXPECT_EQ(member.mGameFile, "tessik.cgs");
    }
}

TEST(SimInventories, SoloMissionLogsNoErrors)
{
    TestThings things;
    TestLog::Take();
    for (int i = 0; i < 2; ++i) {
        OzeSimulationMgr::Get()->PrepareSquad(*OzeDataMgr::Get()->FindUIMissionData("t01.mis"));
    }
    EXPECT_EQ(TestLog::Take(), "");
}

TEST(SimInventories, MembersOfTheSameNameCarryOverTheirOwnWounds)
{
    std::string text = LoadFile("assets/sample/mission/m01.mis");
    for (const std::string_view file : {"brevan_01.cms", "brevan.cgs"}) {
        text.replace(text.find(file), std::string_view("brevan").size(), "hadrel");
    }
    const TestMission mission("m01.mis", text);
    DamageInfo shot;
    shot.mKind = kFatalDamage;
    OzeAIMgr::Get()->GetLocalFireTeam()->GetMember(3)->mSimHuman->ApplyDamage(shot);
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    simulation.SaveCarriedOverHumans();
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.mIsTransition = true;
    std::stringstream save;
    ASSERT_TRUE(state.SaveGameToStream(save));
    state.mIsTransition = false; // as in a new session
    ASSERT_TRUE(state.LoadGameFromStream(save, 0));
    for (const std::uint32_t member : {2u, 3u}) {
        const auto* const carried = simulation.FindCarriedHuman("HADREL", BFGameObject::kNoSlot, member);
        ASSERT_TRUE(carried);
        EXPECT_EQ(carried->mDamage.mIsDead, member == 3) << member;
    }
}

TEST(SimInventories, SecondPlayerWhoJoinsALoadedGameIsUnhurt)
{
    const TestMission mission("t01.mis");
    OzeStateMgr& state = *OzeStateMgr::Get();
    SimQueries::GetSimHumanFromID(state.GetLocalPlayerObjectID())->mState.mControls.mDamage.mCurrent[1] = 3;
    OzeSimulationMgr::Get()->SaveCarriedOverHumans();
    state.mIsTransition = true;
    state.SetFlags(BFGameStateMgr::kSplitScreen, true);
    OzeSimulationMgr::Get()->AddSecondPlayer();
    const SimHuman* const second = SimQueries::GetSimHumanFromID(state.GetLocalPlayerObjectID(1));
    ASSERT_TRUE(second);
    EXPECT_GT(second->mState.mControls.mDamage.mCurrent[1], 3);
}

} // namespace

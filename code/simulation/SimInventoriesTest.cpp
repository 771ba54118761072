#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/simulation/objects/TestThings.h"
#include "common/code/framework/OzeGameConstants.h"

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

} // namespace

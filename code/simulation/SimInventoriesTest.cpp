#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/UIMissionData.h"
#include "code/simulation/objects/TestThings.h"

namespace {

TEST(SimInventories, ASquadBeginsWithWhatItsMissionOffers)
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

} // namespace

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/TestGame.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/OzeGameConstants.h"
#include "platform/os/Files.h"

#include <gmock/gmock.h>

#include <sstream>

namespace {

using testing::ElementsAre;
using testing::SizeIs;

// Records the sides of all people that are created.
class Sides {
public:
    Sides() { OzeMessageMgr::Get()->RegisterHandler(kMsgCreateGameObject, {this, &Sides::HandleCreate}); }
    ~Sides() { OzeMessageMgr::Get()->UnregisterObject(this); }
    Sides(const Sides&) = delete;
    Sides& operator=(const Sides&) = delete;

    std::vector<ActorSide> mSides;

private:
    void HandleCreate(const BFGameMessage& message)
    {
        const auto* const setup = dynamic_cast<const BFGameMessage*>(message.GetObject(4));
        if (const auto* const actor = setup ? dynamic_cast<const ActorData*>(setup->GetObject(1)) : nullptr) {
            mSides.push_back(actor->mSide);
        }
    }
};

std::vector<const SimHuman*> GetPeople(const char* name)
{
    std::vector<const SimHuman*> people;
    for (const BFRef<OzeSimController>& object : OzeSimulationMgr::Get()->GetSimObjects()) {
        const auto* const human = dynamic_cast<const SimHuman*>(object.Get());
        if (human && human->mName.Contains(name)) {
            people.push_back(human);
        }
    }
    return people;
}

void Replace(std::string& text, std::string_view old, std::string_view with)
{
    const std::size_t place = text.find(old);
    ASSERT_NE(place, std::string::npos) << old;
    text.replace(place, old.size(), with);
}

void LinkMadeFiles()
{
    for (const char* const made : {"map/yard.map", "model", "character", "motion", "textures"}) {
        const std::string path = std::string("data/") + made;
        std::filesystem::remove_all(path);
        std::filesystem::create_symlink(GetProgramFolder() + path, path);
    }
}

// Changes the sample mission: one cover point lies near the start, and the start zone is for no side.
TEST(SimTeams, HuntHasTheChosenEnemiesAndASpreadOutSquad)
{
    const SampleFolder folder;
    LinkMadeFiles();
    std::string mission = LoadFile("data/mission/m01.mis");
    Replace(mission, R"(Extraction="0" MPSide="1")", R"(Extraction="0" MPSide="0")");
    Replace(mission, "Store guard", "Hall guard");
    Replace(mission, "5.50;4.50;0.00;", "4.50;7.50;0.00;");
    SaveFile("data/mission/m01.mis", mission);
    SampleFolder::Scan();

    const TestGame game;
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.SetState(OzeStateMgr::MakeState(OzeStateMgr::kTypeLoading, OzeStateMgr::kAlone));
    state.GetOptions()->mGame.mSpAlternateMovementSpeed = true;
    state.SetActiveMission("m01.mis");
    state.mMissionKind = std::uint32_t(SinglePlayerMissionType::TerroristHunt);
    OzeRulesMgr::Get()->mChoice.mEnemies = std::uint32_t(ActorSide::Mercenary);
    const Sides sides;
    PostToLocalSlot(kMsgLoadMission, OzeDataMgr::Get()->GetActiveMission().GetPath());

    const std::vector<const SimHuman*> squad = GetPeople("CorvaleMember");
    ASSERT_THAT(squad, SizeIs(4));
    int inCover = 0;
    for (const SimHuman* const human : squad) {
        EXPECT_LT(BFVector3::Distance(human->GetPosition(), {2.5f, 9.5f, 0}), 4) << human->mName;
        inCover += BFVector3::Distance(human->GetPosition(), {4.5f, 7.5f, 0}) < 0.1f;
    }
    EXPECT_EQ(inCover, 1);
    constexpr ActorSide kChosen = ActorSide::Mercenary, kOurs = ActorSide::Corvale;
    EXPECT_THAT(sides.mSides,
                ElementsAre(kChosen, kChosen, kChosen, ActorSide::Hostage, kOurs, kOurs, kOurs, kOurs));
    for (int i = 0; i < 3; ++i) { // all machines get ready, then play begins
        game.game.Update();
    }
    EXPECT_GT(OzeGameConstants::Get().mWalkRate, 1);
    EXPECT_LT(GetPeople("Round guard").at(0)->mState.mControls.mAlertness, Alertness::kWary);
    EXPECT_EQ(GetPeople("CorvaleMember 1").at(0)->mState.mControls.mAlertness, Alertness::kCombat);

    const std::size_t things = OzeSimulationMgr::Get()->GetSimObjects().size();
    PostToLocalSlot(kMsgResetMission, true, false); // the same map follows
    EXPECT_TRUE(GetPeople("").empty());
    state.SetActiveMission("m01.mis");
    PostToLocalSlot(kMsgLoadMission, OzeDataMgr::Get()->GetActiveMission().GetPath());
    EXPECT_EQ(OzeSimulationMgr::Get()->GetSimObjects().size(), things);
    EXPECT_THAT(GetPeople("CorvaleMember"), SizeIs(4));
    EXPECT_EQ(OzeSimulationMgr::Get()->GetHumanCount(), 8);

    for (int left = 2; left > 0; --left) { // two people share the name
        OzeSimController* const guard = OzeSimulationMgr::Get()->FindControllerByName("Hall guard");
        ASSERT_TRUE(guard);
        OzeSimulationMgr::Get()->RemoveSimObject(*guard);
    }
    EXPECT_FALSE(OzeSimulationMgr::Get()->FindControllerByName("Hall guard"));
}

TEST(SimTeams, BothSplitScreenPlayersHaveABodyInASoloMission)
{
    const SampleFolder folder;
    LinkMadeFiles();
    SampleFolder::Scan();
    const TestGame game;
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.SetState(OzeStateMgr::MakeState(OzeStateMgr::kTypeLoading, OzeStateMgr::kAlone));
    state.SetFlags(BFGameStateMgr::kSplitScreen, true);
    state.SetActiveMission("t01.mis");
    const MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
    OzeSimulationMgr::Get()->FillLoadoutsFromWeaponSets(mission.mCorvaleTeam);
    PostToLocalSlot(kMsgLoadMission, mission.GetPath());

    const auto expectTwo = [] {
        const std::vector<const SimHuman*> players = GetPeople("CorvaleMember");
        ASSERT_THAT(players, SizeIs(2));
        for (const SimHuman* const player : players) {
            EXPECT_TRUE(player->IsPlayerOfThisMachine()) << player->mName;
            EXPECT_TRUE(player->mInventory.GetSelectedWeapon()) << player->mName;
        }
        EXPECT_GT(BFVector3::Distance(players[0]->GetPosition(), players[1]->GetPosition()), 0.5f);
        EXPECT_NE(players[0]->GetDisplayName(), players[1]->GetDisplayName());
    };
    expectTwo();

    PostToLocalSlot(kMsgResetMission, true, false);
    state.SetFlags(BFGameStateMgr::kSplitScreen, false);
    state.SetActiveMission("t01.mis");
    PostToLocalSlot(kMsgLoadMission, mission.GetPath());
    EXPECT_THAT(GetPeople("CorvaleMember"), SizeIs(1));
    std::stringstream saved;
    ASSERT_TRUE(state.SaveGameToStream(saved));
    state.SetFlags(BFGameStateMgr::kSplitScreen, true);
    state.GetGameInfo().mAutoAssist = 1; // left over from a match
    ASSERT_TRUE(state.LoadGameFromStream(saved, 0));
    expectTwo();
    EXPECT_EQ(state.GetGameInfo().mAutoAssist, 0);
}

} // namespace

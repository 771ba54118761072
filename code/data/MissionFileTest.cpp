#include "code/data/MissionFile.h"

#include "code/data/ForceEntries.h"
#include "code/data/PlanStep.h"
#include "code/data/SoundEntries.h"
#include "code/data/ZoneEntries.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"
#include "platform/os/TestFolder.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

template <class T> std::vector<std::string> GetNames(const MissionFile& mission)
{
    std::vector<std::string> names;
    for (const T& object : mission.mLists.Objects<T>()) {
        names.emplace_back(object.mName.View());
    }
    return names;
}

TEST(MissionFile, EachLoadLevelReadsItsSections)
{
    const std::string text = TestFolder::Read("code/data/MissionFileTest.mis");
    const TestLog log;
    const TestFolder folder;
    TestFolder::Write("a.mis", text);
    TestFolder::Write("empty.mis",
                      "<MissionFile><Shell SinglePlayerMissionType='Coop'><CorvaleTeam>"
                      "<Actor Slot='4'/><Actor ModelFile='a'/></CorvaleTeam></Shell></MissionFile>");
    TestFolder::Write("other.mis", "<CampaignFile/>");

    MissionFile mission;
    ASSERT_TRUE(mission.LoadLobby("a.mis"));
    EXPECT_EQ(mission.mName, "Fog");
    EXPECT_EQ(mission.mCorvaleTeam[3].mGameFile, "g.cgs");
    EXPECT_EQ(mission.mWind, 0.5f);
    EXPECT_THAT(GetNames<SetupFileZoneEntry>(mission), ElementsAre());

    ASSERT_TRUE(mission.LoadEngine("a.mis"));
    EXPECT_THAT(mission.mLoadBanks, ElementsAre("port", "gulls"));
    EXPECT_EQ(mission.mWeatherColor[0], 255);
    EXPECT_THAT(GetNames<SetupFileZoneEntry>(mission), ElementsAre("Deck"));
    EXPECT_THAT(GetNames<SetupFileActorEntry>(mission), ElementsAre("Mate", "Cook"));
    EXPECT_EQ(mission.mObjectives.GetDependencyCount("Actor"), 2);
    EXPECT_EQ(mission.mObjectives.Find(2)->mText, "LEAVE");
    EXPECT_EQ(TestLog::Take(), "");

    ASSERT_TRUE(mission.LoadEditor("empty.mis")); // must clear the previous mission
    EXPECT_THAT(TestLog::Take(), HasSubstr("Slot out of range: 4"));
    EXPECT_EQ(mission.mCorvaleTeam[0].mModelFile, "a");
    EXPECT_EQ(mission.mCorvaleTeam[3].mModelFile, "");
    EXPECT_EQ(mission.mSinglePlayerMissionType, SinglePlayerMissionType::Unknown);
    EXPECT_TRUE(mission.mLoadBanks.IsEmpty() && GetNames<SetupFileActorEntry>(mission).empty());

    EXPECT_FALSE(mission.LoadEngine("other.mis"));
    EXPECT_THAT(TestLog::Take(), HasSubstr("MissionFile::LoadEngine"));
    EXPECT_FALSE(mission.IsLoaded());
}

TEST(MissionFile, LoadsEnvironmentalSounds)
{
    const TestFolder folder;
    TestFolder::Write("data/mission/wind.snd",
                      "<EnvironmentalSoundFile><SoundBanks><LoadBank>wind</LoadBank></SoundBanks>"
                      "<SoundList><Sound Name='Wind'/></SoundList><ZoneList><Zone/></ZoneList>"
                      "</EnvironmentalSoundFile>");
    TestFolder::Write("a.mis",
                      "<MissionFile><Shell><EnvironmentalSoundFile>sounds/Wind.snd"
                      "</EnvironmentalSoundFile></Shell><Engine><SoundList><Sound Name='Sea'/></SoundList>"
                      "</Engine></MissionFile>");
    BFFileSystem::Get().BuildRoots("data/");
    MissionFile mission;
    ASSERT_TRUE(mission.LoadEngine("a.mis"));
    EXPECT_THAT(mission.mLoadBanks, ElementsAre("wind"));
    EXPECT_THAT(GetNames<SetupFileSoundEntry>(mission), ElementsAre("Sea", "Wind"));
    EXPECT_THAT(GetNames<SetupFileZoneEntry>(mission), ElementsAre());
}

MissionFile Load(const std::string& engine)
{
    const TestFolder folder;
    TestFolder::Write("a.mis", "<MissionFile><Engine>" + engine + "</Engine></MissionFile>");
    MissionFile mission;
    EXPECT_TRUE(mission.LoadEngine("a.mis"));
    return mission;
}

TEST(SetupObjectLists, FindsInsertionZonesBySide)
{
    MissionFile mission = Load("<ZoneList><Zone Name='a' Insertion='1'/><Zone Name='b'/></ZoneList>"
                               "<ZoneList><Zone Name='c' Insertion='1' MPSide='2'/></ZoneList>");
    EXPECT_EQ(mission.mLists.GetFirstInsertionZone()->mName, "a");
    EXPECT_EQ(mission.mLists.CountInsertionZones(-1), 2);
    EXPECT_EQ(mission.mLists.CountInsertionZones(1), 1);
    EXPECT_EQ(mission.GetInsertionZones(2).front()->mName, "c");
    mission.mLists.SetAssignedInsertionZone(mission.mLists.GetFirstInsertionZone());
    EXPECT_EQ(mission.GetInsertionZones(2).front()->mName, "a");
}

TEST(SetupObjectLists, ZonesWithoutIdsKeepTheirOwnStates)
{
    constexpr const char* kZones = "<ZoneList><Zone Name='a' Insertion='1'/><Zone Name='b' VeskId='4'/>"
                                   "<Zone Name='c' Extraction='1'/></ZoneList>";
    const MissionFile played = Load(kZones);
    MissionFile loaded = Load(kZones);
    played.mLists.Find<SetupFileZoneEntry>(4)->mInsertion = true;
    std::stringstream states;
    played.mLists.WriteZoneStates(states);
    loaded.mLists.ReadZoneStates(states);
    std::string flags;
    for (const SetupFileZoneEntry& zone : loaded.mLists.Objects<SetupFileZoneEntry>()) {
        flags += zone.mInsertion ? 'i' : '-';
        flags += zone.mExtraction ? 'x' : '-';
    }
    EXPECT_EQ(flags, "i-i--x");
}

TEST(SetupObjectLists, PlansWithoutIdsAreNotMixedUp)
{
    const MissionFile mission = Load("<PlanList><Plan/><Plan VeskId='3'/><Plan/></PlanList>"
                                     "<CameraList><Camera/></CameraList>");
    for (const SetupFilePlanEntry& plan : mission.mLists.Objects<SetupFilePlanEntry>()) {
        EXPECT_EQ(mission.mLists.Find<SetupFilePlanEntry>(plan.mVeskId), &plan);
    }
    EXPECT_FALSE(mission.mLists.Find<SetupFilePlanEntry>(-1)) << "-1 refers to none";
    EXPECT_FALSE(mission.mLists.Find<SetupFileCameraEntry>(-1)) << "most respawn zones have none";
}

TEST(SetupObjectLists, ListItemsMayHaveAnyName)
{
    const MissionFile mission = Load(
        "<Units><Company><PlatoonList><Squad><Team><Actor VeskId='1'>"
        "<ActorPositions><At Facing='1'/><Position Facing='2'/></ActorPositions>"
        "<ActorSpawnData><Data ModelFile='a.cms'/></ActorSpawnData></Actor></Team></Squad></PlatoonList>"
        "</Company></Units><SpawnAreaList><SpawnArea><AreaList><Area Facing='3'/></AreaList></SpawnArea>"
        "</SpawnAreaList><SoundList><Sound><PointList><At Pos='1;2;3;'/></PointList></Sound></SoundList>");
    const SetupFileActorEntry* const actor = mission.mLists.Find<SetupFileActorEntry>(1);
    ASSERT_TRUE(actor);
    ASSERT_EQ(actor->mPositions.GetSize(), 2u);
    EXPECT_EQ(actor->mPositions[0].mFacing, 1);
    EXPECT_EQ(actor->mSpawnData.mModelFile, "a.cms");
    const SetupFileSpawnAreaEntry& area = *mission.mLists.Objects<SetupFileSpawnAreaEntry>().begin();
    ASSERT_EQ(area.mAreas.GetSize(), 1u);
    EXPECT_EQ(area.mAreas[0].mFacing, 3);
    const SetupFileSoundEntry& sound = *mission.mLists.Objects<SetupFileSoundEntry>().begin();
    ASSERT_EQ(sound.mPoints.GetSize(), 1u);
    EXPECT_EQ(sound.mPoints[0].mPos.y, 2);
}

TEST(SetupObjectLists, RenumbersDuplicateUnitsAndRemovesOwnedOnes)
{
    // Two actors and two teams have the same id.
    MissionFile mission =
        Load("<Units><Company VeskId='1'><PlatoonList><Platoon VeskId='1'>"
             "<Team VeskId='1' Plan='9'><Actor VeskId='1' Name='a'/><Actor VeskId='1'/></Team>"
             "<Team VeskId='1'><Actor VeskId='2'/></Team>"
             "</Platoon></PlatoonList></Company></Units><PlanList><Plan VeskId='9'/></PlanList>");
    SetupObjectLists& lists = mission.mLists;
    SetupFilePlatoonEntry& platoon = *lists.Find<SetupFilePlatoonEntry>(1);
    ASSERT_EQ(platoon.mTeamIds.GetSize(), 2);
    EXPECT_EQ(lists.Find<SetupFileTeamEntry>(platoon.mTeamIds[1])->mActorIds[0], 2);
    const auto& actors = lists.Find<SetupFileTeamEntry>(1)->mActorIds;
    EXPECT_NE(actors[0], actors[1]);

    lists.Find<SetupFileActorEntry>(1)->RemoveReferences(lists);
    EXPECT_EQ(actors.GetSize(), 1);

    std::vector<std::string> removed;
    lists.mEntryRemoved = [&](const char* type, std::int32_t) { removed.push_back(type); };
    lists.Find<SetupFileCompanyEntry>(1)->RemoveOwned(lists);
    EXPECT_THAT(removed, ElementsAre("Actor", "Plan", "Team", "Actor", "Team", "Platoon"));
    EXPECT_THAT(GetNames<SetupFileActorEntry>(mission), ElementsAre("a")); // belongs to no team any more
}

} // namespace

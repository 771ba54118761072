/*
 * Loads small hand-written XML files through LoadText and checks what the data classes make of
 * them. The tests cover values that are derived from others, omitted, unknown or contradictory,
 * and some save the data and load it again. Each test has its own TestFolder, which must exist
 * before LoadText writes to it.
 */
#include "code/data/AICombatModelFile.h"
#include "code/data/CampaignFile.h"
#include "code/data/CollisionSoundDBFile.h"
#include "code/data/CombatModelFile.h"
#include "code/data/TestDataFile.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

// Mission 1 has no hunt file and gets no entry, mission 2 is matched through its second file name,
// and the hunt for t01 doesn't count because it is training. The reversed hunts are listed
// although no such files were written.
TEST(CampaignFile, FindsTheTerroristHunts)
{
    const TestFolder folder;
    for (const char* file : {"m02b_th_nor.mis", "m03_th_nor.mis", "t01_th_nor.mis"}) {
        TestFolder::Write("data/mission/" + std::string(file));
    }
    // Must follow the writing of the files and come before the load, which looks for them.
    BFFileSystem::Get().BuildRoots("data/");
    CampaignFile campaign;
    ASSERT_TRUE(LoadText(campaign, R"(<CampaignFile>
        <Campaign missionNumber="1" filename="m01.mis"/>
        <Campaign missionNumber="2" filename="m02.mis" filename="mission/m02b.mis"/>
        <Training missionNumber="1" filename="t01.mis"/>
        <Campaign missionNumber="3" filename="m03.mis"/></CampaignFile>)"));
    EXPECT_EQ(campaign.mCampaign.GetSize(), 3);
    EXPECT_EQ(campaign.mTraining.GetSize(), 1);
    ASSERT_EQ(campaign.mTerroristHuntNormal.GetSize(), 2);
    EXPECT_EQ(campaign.mTerroristHuntNormal[0].mFiles[0], "m02b_th_nor.mis");
    ASSERT_EQ(campaign.mTerroristHuntReversed.GetSize(), 2);
    EXPECT_EQ(campaign.mTerroristHuntReversed[1].mFiles[0], "m03_th_rev.mis");
    EXPECT_EQ(campaign.mTerroristHuntReversed[1].mMissionNumber, 3);

    ASSERT_TRUE(campaign.Save("saved.xml") && campaign.Load("saved.xml"));
    EXPECT_EQ(campaign.mCampaign[1].mFiles.GetSize(), 2);
}

TEST(CombatModelFile, KeepsValuesThatAFileOmits)
{
    const TestLog log;
    const TestFolder folder;
    CombatModelFile model;
    ASSERT_TRUE(LoadText(
        model, R"(<CombatModelFile><Other/><GlobalData><Wounded><Head Value="5"/></Wounded></GlobalData>
                                  </CombatModelFile>)"));
    EXPECT_THAT(TestLog::Take(), HasSubstr("CombatModelFile::Load"));
    // An empty file leaves the 5 from the first load in place. The AI model below does the
    // opposite: its second load brings the value back to 0.
    ASSERT_TRUE(LoadText(model, "<CombatModelFile/>"));
    EXPECT_EQ(model.mWounds.mLocations[0].mValue, 5);

    AICombatModelFile team;
    ASSERT_TRUE(LoadText(team, R"(<AICombatModelFile><VersionNumber>3</VersionNumber>
        <AITeamAccuracyData><Combat PointBlank="9"/></AITeamAccuracyData></AICombatModelFile>)"));
    EXPECT_THAT(TestLog::Take(), HasSubstr(" AICombatModelFile(test.xml): Invalid XML tag: VersionNumber\n"));
    EXPECT_EQ(team.mAccuracy.mPointBlank, 9);
    ASSERT_TRUE(LoadText(team, "<AICombatModelFile/>"));
    EXPECT_EQ(team.mAccuracy.mPointBlank, 0);
}

TEST(CollisionSoundDBFile, SavesCompleteEntriesOnly)
{
    const std::string whole = R"(<LookupEntry collisionSoundID="3" count="1" types="2">
        <ObjectA><WeightClasses count="1" classes="2"/><SurfaceTypes><Surface type="1"/></SurfaceTypes></ObjectA>
        <ObjectB><WeightClasses count="1" classes="2"/><SurfaceTypes><Surface type="1"/></SurfaceTypes></ObjectB>
        </LookupEntry>)";
    const std::string entries = "<LookupEntries><LookupEntry count=\"1\"/>" + whole + "</LookupEntries>";
    const TestFolder folder;
    CollisionSoundDBFile sounds;
    // The count is far above the two entries present and must not add any.
    ASSERT_TRUE(LoadText(sounds, "<CollisionSoundDBFile><TotalNumEntries>4000000000</TotalNumEntries>" +
                                     entries + "</CollisionSoundDBFile>"));
    EXPECT_EQ(sounds.mEntries.GetSize(), 2);
    ASSERT_TRUE(sounds.Save("saved.xml") && sounds.Load("saved.xml"));
    // Saving drops the first entry, which has neither ObjectA nor ObjectB.
    ASSERT_EQ(sounds.mEntries.GetSize(), 1);
    EXPECT_EQ(sounds.mEntries[0].mCollisionSoundID, 3);
    EXPECT_EQ(sounds.mVersion, 666);

    // Here the count follows the entries, and 0 still empties the list.
    ASSERT_TRUE(LoadText(sounds, "<CollisionSoundDBFile>" + entries +
                                     "<TotalNumEntries>0</TotalNumEntries></CollisionSoundDBFile>"));
    EXPECT_TRUE(sounds.mEntries.IsEmpty());
}

} // namespace

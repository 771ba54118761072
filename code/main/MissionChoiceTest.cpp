#include "code/main/TestGameData.h"
#include "code/main/UIMissionData.h"
#include "code/script/OzeScriptMgr.h"
#include "common/code/ui/BFStrMgr.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using Info = OzeGameInfo;

class MissionChoice : public testing::Test { // two campaign missions with their terrorist hunts
protected:
    MissionChoice() : info(game.state.GetGameInfo())
    {
        Write("c01.mis", "CoOp Mission");
        Write("c02.mis", "CoOp Mission");
        for (const char* const hunt :
             {"c01_th_nor.mis", "c01_th_rev.mis", "c02_th_nor.mis", "c02_th_rev.mis"}) {
            Write(hunt, "Terrorist Hunt");
        }
        Write("mp02.mis", "Team Adversarial", "<TrainingMode>1</TrainingMode>");
        TestFolder::Write("data/campaignfile.xml", R"(<CampaignFile>
            <Campaign missionNumber="1" filename="c01.mis"/>
            <Campaign missionNumber="16" filename="c02.mis"/>
            <Campaign missionNumber="3" filename="gone.mis"/></CampaignFile>)");
        SampleFolder::Scan();
        data = &game.Start();
        game.state.SetState(BFGameStateMgr::MakeState(3, BFGameStateMgr::kHost));
    }
    static void Write(const std::string& name, const std::string& type, const std::string& more = {})
    {
        TestFolder::Write("data/mission/" + name,
                          "<MissionFile><Shell MultiPlayerMissionType=\"" + type + "\"><Name>Name of " +
                              name + "</Name><MapName>Map</MapName>" + more + "</Shell></MissionFile>");
    }
    std::vector<std::string> GetMissions(std::int32_t type, bool normalHunts = true) const
    {
        std::vector<const UIMissionData*> missions;
        data->GetMissionsForGameType(type, missions, normalHunts);
        std::vector<std::string> names;
        for (const UIMissionData* const mission : missions) {
            names.emplace_back(mission->mFileName.View());
        }
        return names;
    }

    TestGameData game;
    Info& info;
    OzeDataMgr* data;
};

TEST_F(MissionChoice, FollowsTheGameType)
{
    EXPECT_EQ(game.status, 0);
    EXPECT_THAT(GetMissions(Info::kTeamAdversarial), ElementsAre("mp01.mis"));
    EXPECT_THAT(GetMissions(Info::kCoOpMission), ElementsAre("c01.mis", "c02.mis"));
    EXPECT_THAT(GetMissions(Info::kTerroristHunt), ElementsAre("c01_th_nor.mis", "c02_th_nor.mis"));
    EXPECT_THAT(GetMissions(Info::kTerroristHunt, false), ElementsAre("c01_th_rev.mis", "c02_th_rev.mis"));
    EXPECT_TRUE(data->FindUIMissionData("c02.mis")->mIsInCampaign);
    EXPECT_EQ(data->FindUIMissionData("c02.mis")->mCampaignMission, 16);
}

TEST_F(MissionChoice, RandomMissionFitsTheGameType)
{
    info.Reset();
    EXPECT_EQ(info.mCurrentMap, "mp01.mis");
    info.mGameType = Info::kUnknownMissionType;
    info.SetCurrentRound(1);
    EXPECT_EQ(info.mCurrentMap, "");
}

TEST_F(MissionChoice, CompletedMissionLeadsToTheNext)
{
    TestListener listener{kMsgSetMissionName};
    OzeScriptMgr& script = *OzeScriptMgr::Create();
    info.mGameType = Info::kCoOpMission;
    info.SetNumberOfRounds(2);
    info.mMapList[0] = info.mMapList[1] = "c02.mis"; // the last one of the campaign
    info.SetCurrentRound(0);
    game.state.AdvanceMatch(); // the mission was lost
    EXPECT_EQ(info.mCurrentMap, "c02.mis");
    script.DeclareOutcome(OzeScriptMgr::kComplete);
    game.state.AdvanceMatch();
    EXPECT_EQ(info.mCurrentMap, "c01.mis");
    EXPECT_EQ(info.mCampaignMission, 1);
    EXPECT_EQ(listener.Take().size(), 1u);
    game.state.AdvanceMatch(); // mission 2 doesn't exist, so the next round follows
    EXPECT_EQ(info.mCurrentMap, "c02.mis");

    info.mGameType = Info::kTerroristHunt;
    info.mCurrentMap = "c02_th_rev.mis";
    game.state.AdvanceMatch();
    EXPECT_EQ(info.mCurrentMap, "c01_th_rev.mis");
    OzeScriptMgr::Destroy();
}

TEST_F(MissionChoice, LostMissionIsRepeated)
{
    info.mGameType = Info::kCoOpMission;
    info.SetNumberOfRounds(2);
    for (const char* const chosen : {"c02.mis", Info::kRandomMission}) {
        info.mMapList[0] = chosen;
        info.mMapList[1] = "c01.mis";
        info.SetCurrentRound(0);
        game.state.LaunchMatch();
        const BFString lost = info.mCurrentMap;
        info.mCurrentMap = "c01b.mis"; // its second map
        game.state.AdvanceMatch();
        EXPECT_EQ(info.mCurrentMap, lost);
        EXPECT_EQ(info.GetRoundMission(), lost) << "the ready room must show it";
    }
}

TEST_F(MissionChoice, HostsChoiceOverridesTheCampaign)
{
    OzeScriptMgr& script = *OzeScriptMgr::Create();
    info.mGameType = Info::kCoOpMission;
    std::ranges::fill(info.mMapList, "c02.mis");
    info.SetCurrentRound(0);
    game.state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kHost));
    game.rules.RunRemoteCommand({"password", "open"});
    game.rules.RunRemoteCommand({"nextmap", "c02.mis"});
    script.DeclareOutcome(OzeScriptMgr::kComplete);
    game.state.AdvanceMatch();
    EXPECT_EQ(info.mCurrentMap, "c02.mis");
    game.state.AdvanceMatch(); // the choice only counts once
    EXPECT_EQ(info.mCurrentMap, "c01.mis");
    OzeScriptMgr::Destroy();
}

TEST_F(MissionChoice, PreviewAndServerFilterUseTheRoundsMission)
{
    EXPECT_EQ(info.GetMapPreview().picture, "brimwall_small.bfb");
    OzeServerFilter filter;
    filter.SetMap(data->FindUIMissionData("c02.mis"));
    EXPECT_FALSE(filter.Matches(info)); // any mission may be played there
    info.mMapList[0] = "mp01.mis";
    EXPECT_FALSE(filter.Matches(info));
    EXPECT_EQ(info.GetMapPreview().picture, "mp01_snapshot.bfb");
    EXPECT_EQ(info.GetMapPreview().name, "The Yard");
    info.mMapList[0] = "c02.mis";
    info.mGameType = Info::kCoOpMission;
    EXPECT_TRUE(filter.Matches(info));
    EXPECT_EQ(info.GetMapPreview().picture, "c02_snapshot.bfb");
    EXPECT_EQ(info.GetMapPreview().name, "Name of c02.mis");
    filter.SetMap(nullptr);
    EXPECT_EQ(filter.mMapHash, -1);
}

TEST_F(MissionChoice, NamesAreInThePlayersLanguage)
{
    BFStrMgr::Create();
    BFStrMgr::Get()->LoadStrings("shell/german/");
    Write("own.mis", "Team Adversarial", "<MapNameId>119537686</MapNameId><NameId>119600000</NameId>");
    SampleFolder::Scan();
    data->Reload(false, false);
    EXPECT_EQ(data->FindUIMissionData("own.mis")->mMapName, "Der Hof");
    EXPECT_EQ(data->FindUIMissionData("own.mis")->mName, "Name of own.mis");     // there is no such text
    EXPECT_EQ(info.GetMapPreview().name, BFStrMgr::Get()->GetString(108003505)); // any mission
    info.mMapList[0] = "mp01.mis";
    EXPECT_EQ(info.GetMapPreview().name, "Der Hof");
    BFStrMgr::Destroy();
}

} // namespace

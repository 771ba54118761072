// Saved games as files and in the list. Their contents are tested with each manager.
#include "code/main/OzeSaveGameHeader.h"
#include "code/main/TestGameMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/script/TestScript.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/TestThings.h"
#include "platform/os/Files.h"

#include <cstring>
#include <gmock/gmock.h>

namespace {

class OzeSavesTest : public testing::Test {
protected:
    OzeSavesTest()
    {
        state.SetGameMgr(&game);
        state.SetActiveMission("m01.mis");
        state.GetPlayer(0).mObjectID = MakeHuman({6, 9, 0}, 0, 0)->GetObjectID();
    }
    std::vector<std::string> GetList() const // files and titles
    {
        std::vector<std::string> list;
        for (const OzeSaveGameHeader& save : OzeDataMgr::Get()->GetSaveHeaders()) {
            list.push_back(save.mFileName.GetText() + std::string(" ") + save.mTitle.GetText());
        }
        return list;
    }

    TestThings things;
    TestGameMgr game;
    OzeStateMgr& state = *OzeStateMgr::Get();
    SinglePlayerChoice& choice = OzeRulesMgr::Get()->mChoice;
};

TEST_F(OzeSavesTest, SavedGameIsListedAndLoaded)
{
    choice = {.mMission = "m01.mis", .mNumber = 3, .mPart = 2, .mIsCampaign = true, .mIsAlone = true};
    EXPECT_TRUE(state.SaveGame("First", "../../One.sav"));
    EXPECT_TRUE(state.SaveGame("Second", "two.sav"));
    EXPECT_TRUE(state.SaveGame("Again", "one.sav"));
    const std::vector<std::string> expected = {"two.sav Second", "one.sav Again"};
    EXPECT_EQ(GetList(), expected);
    EXPECT_TRUE(OzeDataMgr::Get()->LoadSaveHeaders());
    EXPECT_EQ(GetList().size(), 2u);

    choice = {};
    game.value = 'y';
    ASSERT_TRUE(state.LoadGame("one.sav"));
    EXPECT_EQ(choice.mNumber, 3);
    EXPECT_EQ(choice.mPart, 2);
    EXPECT_EQ(choice.mRow, 2); // selected in the menu after a defeat
    EXPECT_TRUE(choice.mIsAlone);
    EXPECT_TRUE(choice.mIsCampaign);
    PostToLocalSlot(kMsgLoadGameFromBuffer);
    EXPECT_EQ(game.value, 'x');
    EXPECT_FALSE(state.mIsLoading);
}

TEST_F(OzeSavesTest, AutosaveOnlyReportsFailure)
{
    TestListener told({kMsgGameSaved});
    for (const std::size_t count : {0u, 1u}) {
        PostToLocalSlot(kMsgSaveGame, std::uint16_t(0), BFString("Start"), BFString("autosave.sav"));
        EXPECT_EQ(told.Take().size(), count);
        std::filesystem::remove_all("data/save/game");
        TestFolder::Write("data/save/game"); // a file in place of the folder
    }
}

TEST_F(OzeSavesTest, LoadingRestoresWhetherTheCampaignIsPlayed)
{
    const struct {
        const char *name, *mission;
        bool isCampaign;
    } cases[] = {{"a campaign's map from the list of all", "m01.mis", false},
                 {"the second map of a campaign's mission", "drill.mis", true}};
    for (const auto& [name, mission, isCampaign] : cases) {
        SCOPED_TRACE(name);
        state.SetActiveMission(mission);
        choice.mIsCampaign = isCampaign;
        ASSERT_TRUE(state.SaveGame("Game", "game.sav"));
        choice.mIsCampaign = !isCampaign;
        ASSERT_TRUE(state.LoadGame("game.sav"));
        EXPECT_EQ(choice.mIsCampaign, isCampaign);
    }
}

TEST_F(OzeSavesTest, SavedStartOnlyMatchesTheMissionBeingPlayed)
{
    const SinglePlayerChoice campaign = {.mMission = "m01.mis", .mIsCampaign = true};
    SinglePlayerChoice alone = campaign, another = campaign;
    alone.mIsAlone = true;
    another.mIsCampaign = false;
    choice = campaign;
    ASSERT_TRUE(state.SaveGame("Start", "autosave.sav"));
    const OzeSaveGameHeader start = OzeDataMgr::Get()->GetSaveHeaders().back();
    const auto isPlayed = [&start] {
        OzeSaveGameHeader played;
        played.TakeMission();
        return start.HasMissionOf(played);
    };
    EXPECT_TRUE(isPlayed());
    for (const SinglePlayerChoice& other : {alone, another}) {
        choice = other;
        EXPECT_FALSE(isPlayed());
    }
    choice = campaign;
    state.SetActiveMission("m01_th_nor.mis"); // has the same number in its list
    EXPECT_FALSE(isPlayed());
}

TEST_F(OzeSavesTest, LostGameCannotBeSaved)
{
    OzeScriptMgr& scripts = *OzeScriptMgr::Create();
    ASSERT_TRUE(LoadTestScript(AssembleTestScript("block 1 Tick \n call DeclareMissionFailed \n end")));
    state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kAlone));
    EXPECT_TRUE(state.SaveGame("Start", "autosave.sav")); // before the script has begun
    scripts.Update();
    EXPECT_FALSE(state.SaveGame("Lost", "lost.sav"));
    OzeScriptMgr::Destroy();
}

TEST_F(OzeSavesTest, CopiedFileIsListedSeparately)
{
    ASSERT_TRUE(state.SaveGame("First", "one.sav"));
    const std::string path = state.GetSavePath("one.sav").GetText();
    std::filesystem::copy(path, state.GetSavePath("copy.sav").GetText());
    SampleFolder::Scan();
    EXPECT_TRUE(OzeDataMgr::Get()->LoadSaveHeaders());
    EXPECT_THAT(GetList(), testing::UnorderedElementsAre("one.sav First", "copy.sav First"));
}

TEST_F(OzeSavesTest, WriteTimeOrdersSavesOfTheSameMinute)
{
    ASSERT_TRUE(state.SaveGame("First", "one.sav"));
    const auto getPath = [this](const char* file) { return std::string(state.GetSavePath(file).GetText()); };
    std::filesystem::copy(getPath("one.sav"), getPath("two.sav"));
    SampleFolder::Scan();
    auto time = std::filesystem::last_write_time(getPath("two.sav"));
    for (const char* const newest : {"one.sav", "two.sav"}) {
        std::filesystem::last_write_time(getPath(newest), time += std::chrono::seconds(1));
        EXPECT_TRUE(OzeDataMgr::Get()->LoadSaveHeaders());
        EXPECT_EQ(OzeDataMgr::Get()->GetSaveHeaders().back().mFileName, newest);
    }
}

TEST_F(OzeSavesTest, InvalidFileChangesNothing)
{
    ASSERT_TRUE(state.SaveGame("Good", "good.sav"));
    const std::string path = state.GetSavePath("good.sav").GetText(), good = LoadFile(path);
    std::string old = good, unknown = good, damaged = good;
    damaged.back() = char(damaged.back() ^ 1);
    constexpr float kOldVersion = 1.48f;
    std::memcpy(old.data(), &kOldVersion, sizeof kOldVersion);
    unknown.replace(good.rfind("m01.mis"), 7, "m99.mis");
    unknown.replace(good.find("m01.mis"), 7, "m99.mis");
    const std::pair<const char*, std::string> kCases[] = {
        {"cut in its head", good.substr(0, 40)},
        {"empty", ""},
        {"too old", old},
        {"of another game's mission", unknown},
        {"too long", good + std::string(6 << 20, ' ')},
        {"damaged in a bit", damaged},
        {"cut behind its head", good.substr(0, good.size() - 1)},
    };
    choice.mNumber = 7;
    for (const auto& [name, bytes] : kCases) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(SaveFile(path, bytes));
        EXPECT_FALSE(state.LoadGame("good.sav"));
        EXPECT_FALSE(state.mIsLoading);
        EXPECT_EQ(choice.mNumber, 7);
    }
    ASSERT_TRUE(SaveFile(path, good.substr(0, good.find("Dgst")) + good.substr(good.find("Dgst") + 20)));
    EXPECT_TRUE(state.LoadGame("good.sav")) << "older versions wrote no digest";
    state.mIsLoading = false;
    EXPECT_FALSE(state.LoadGame("none.sav"));
    EXPECT_FALSE(state.SaveGame("No name", "folder/"));
    state.GetPlayer(0).mObjectID = -1;
    EXPECT_FALSE(state.SaveGame("The player is dead", "dead.sav"));
}

} // namespace

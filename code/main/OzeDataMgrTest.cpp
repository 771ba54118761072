#include "code/main/OzeDataMgr.h"

#include "code/data/CampaignFile.h"
#include "code/data/GunFile.h"
#include "code/data/TestDataFile.h"
#include "code/data/UserProfile.h"
#include "code/main/TestGameData.h"
#include "code/main/UIMissionData.h"
#include "common/code/framework/BFEnvironmentFile.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

TEST(OzeDataMgr, LoadsSavesAndSendsEverySampleFile)
{
    TestGameData game;
    const OzeDataMgr& data = game.Start();
    EXPECT_EQ(game.status, 0);
    EXPECT_EQ(TestLog::Take(), "");
    int count = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator("data")) {
        const std::string extension = entry.path().extension();
        if (std::string(".cms.cgs.wsf.itm.prj.gun.acm").find(extension) == std::string::npos ||
            !entry.is_regular_file() || extension.empty()) {
            continue;
        }
        SCOPED_TRACE(entry.path());
        ++count;
        BFDataFile* const file = data.GetDataFile(BFString(entry.path().filename().string()));
        ASSERT_TRUE(file);
        std::stringstream stream;
        BFClassUtils::Get()->WriteObject(file, stream);
        const BFRef<BFStreamable> sent = BFClassUtils::Get()->ReadObject(stream);
        const std::string bytes = GetBytes(*file);
        ASSERT_TRUE(sent);
        EXPECT_EQ(GetBytes(dynamic_cast<BFDataFile&>(*sent)), bytes);

        ASSERT_TRUE(file->Save("saved"));
        const BFRef<BFDataFile> saved = OzeDataMgr::CreateDataFile(file->GetClassID());
        ASSERT_TRUE(saved->Load("saved"));
        saved->SetPath(file->GetPath());
        EXPECT_EQ(GetBytes(*saved), bytes);
    }
    EXPECT_GE(count, 14);
    EXPECT_EQ(data.GetCampaign().mCampaign.GetSize(), 1u);
    EXPECT_GE(data.GetUIMissions().size(), 2u);
    EXPECT_EQ(OzeDataMgr::Get()->GetEnvironmentFile("yard.env").mMapFile, "yard.map");
}

TEST(OzeDataMgr, StartsOnlyWithTheRequiredFiles)
{
    const struct {
        const char* file;
        const char* text;
        int status;
        const char* record;
    } kCases[] = {
        {"data/equip/as9.gun", "<GunFile version=", 0, "Failed to load BFDataFile: '"},
        {"data/save/brimwall.pro", "<UserProfile><Gen", 0, "Could not load user profile brimwall.pro"},
        {"data/cmbtmodl.xml", "<CombatModelFile>", -1, "Failed to load combat model"},
        {"mods/a/mission/cmbtmodl.xml", "<CombatModelFile>", 0, "mods/a/mission/cmbtmodl.xml"},
        {"data/mission/m01.mis", "", 0, "Could not load mission lobby file "},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.file);
        TestGameData game;
        TestFolder::Write("ModsSet.txt", "\"mods/a/\"");
        TestFolder::Write(c.file, c.text);
        SampleFolder::Scan();
        OzeDataMgr& data = game.Start();
        EXPECT_EQ(game.status, c.status);
        EXPECT_THAT(TestLog::Take(), HasSubstr(c.record));
        EXPECT_EQ(data.GetUserProfile().mFileName, "brimwall.pro");
    }
}

TEST(OzeDataMgr, DamagedFileRemovesTheLoadedOne)
{
    TestGameData game;
    OzeDataMgr& data = game.Start();
    const BFRef<BFDataFile> held = data.GetDataFilePtr(GunFile::kClassID, "m9.gun");
    TestFolder::Write("new/M9.gun", TestFolder::Read("data/equip/as9.gun"));
    EXPECT_TRUE(data.LoadDataFile(GunFile::kClassID, "new/M9.gun"));
    EXPECT_EQ(data.FindDataFile<GunFile>("m9.gun"), held.Get()); // existing references see the new content
    EXPECT_TRUE(data.FindDataFile<GunFile>("m9.gun")->mIsPrimary);

    TestFolder::Write("new/M9.gun", "<GunFile>");
    EXPECT_FALSE(data.LoadDataFile(GunFile::kClassID, "new/M9.gun"));
    EXPECT_FALSE(data.LoadDataFile(MissionFile::kClassID, "data/mission/m01.mis")) << "not in the catalogue";
    TestLog::Take();
    EXPECT_FALSE(data.GetDataFile("m9.gun"));
    EXPECT_THAT(TestLog::Take(), HasSubstr("Failed to get BFDataFile with key: m9.gun"));
    EXPECT_FALSE(data.GetDataFile(GunFile::kClassID, "m9.gun"));
    EXPECT_THAT(TestLog::Take(), HasSubstr("with ClassID: 144, key: (m9.gun)"));
}

TEST(OzeDataMgr, ReloadsUnloadedFiles)
{
    TestGameData game;
    OzeDataMgr& data = game.Start();
    const BFDataFile* const gun = data.GetDataFile("m9.gun");
    data.Reload(false, true);
    EXPECT_EQ(data.GetDataFile("m9.gun"), gun);

    game.state.SetState(BFGameStateMgr::MakeState(3, BFGameStateMgr::kAlone));
    const auto change = [](BFGameStateMgr::GameMode mode) {
        PostToLocalSlot(kMsgSetGameState, BFGameStateMgr::MakeState(BFGameStateMgr::kTypeFrontEnd, mode));
    };
    change(BFGameStateMgr::kClient); // the host sends its own characters
    EXPECT_FALSE(data.GetDataFile("guard.cgs"));
    EXPECT_TRUE(data.GetDataFile("m9.gun"));
    game.state.SetActiveMission("m01.mis");
    for (const auto mode : {BFGameStateMgr::kClient, BFGameStateMgr::kHost}) {
        change(mode);
        const auto sent = BFRef<GunFile>::Take(new GunFile);
        sent->SetPath("sent.gun");
        data.AddDataFile(sent);
        change(BFGameStateMgr::kAlone);
        EXPECT_TRUE(data.GetDataFile("guard.cgs"));
        EXPECT_FALSE(data.GetDataFile("sent.gun"));
        EXPECT_EQ(data.GetActiveMission().GetKey(), "m01.mis"); // the mission may be about to start
    }
    data.ClearCatalog();
    EXPECT_FALSE(data.GetDataFile("m9.gun"));
    data.Reload(false, true);
    EXPECT_TRUE(data.GetDataFile("m9.gun") && data.GetDataFile("guard.cgs"));
}

TEST(OzeDataMgr, DetectsModifiedEquipment)
{
    TestGameData game;
    game.Start();
    EXPECT_TRUE(OzeDataMgr::IsDataModified()); // there are no digests to compare with

    DataDigests digests;
    for (const auto& file : std::filesystem::directory_iterator("data/equip")) {
        digests.Add(file.path().string());
    }
    std::filesystem::create_directory("data/motion");
    ASSERT_TRUE(digests.Save(DataDigests::kFile));
    game.Start();
    EXPECT_FALSE(OzeDataMgr::IsDataModified());

    const std::string gun = TestFolder::Read("data/equip/m9.gun");
    TestFolder::Write("data/equip/m9.gun", gun + ' ');
    game.Start();
    EXPECT_TRUE(OzeDataMgr::IsDataModified());

    TestFolder::Write("data/equip/m9.gun", gun);
    std::string list = TestFolder::Read(DataDigests::kFile);
    list.back() = char(list.back() + 1);
    TestFolder::Write(DataDigests::kFile, list);
    game.Start();
    EXPECT_TRUE(OzeDataMgr::IsDataModified());
}

} // namespace

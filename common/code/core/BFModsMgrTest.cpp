#include "common/code/core/BFModsMgr.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/SharedFile.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

namespace {

constexpr const char* kHeader = "// MODS SETTINGS - LIST OF MODS ACTIVE ON THIS SYSTEM\n";

class BFModsMgrTest : public testing::Test {
protected:
    void Scan()
    {
        for (const char* file :
             {"data/m.mis", "mods/A/x/m.mis", "mods/b/x/m.mis", "mods/c/x/m.mis", "mods/.git/x/m.mis"}) {
            TestFolder::Write(file);
        }
        BFFileSystem::Get().BuildRoots("data/");
        mMods.ScanMods();
    }
    std::string GetSearchOrder() const // lists the enabled roots; checks that the manager's entries match
    {
        std::string order;
        for (int i = 0; i < mMods.GetModCount(); ++i) {
            const BFSearchRoot& root = *BFFileSystem::Get().GetRoots()[std::size_t(i)];
            EXPECT_EQ(mMods.GetModPath(i, true), root.GetPath());
            order += root.IsEnabled() ? root.GetPath() + " " : BFString();
        }
        return order;
    }
    std::string Find(const char* name) const
    {
        BFString path;
        BFFileSystem::Get().FindFile(name, path);
        return path.IsEmpty() ? "" : path.From(int(mFolder.GetPath().size())).GetText();
    }

    TestFolder mFolder;
    BFModsMgr& mMods = BFModsMgr::Get();
};

TEST_F(BFModsMgrTest, ListedModsTakePrecedenceInTheirOrder)
{
    TestFolder::Write("ModsSet.txt",
                      std::string(kHeader) + "\"mods/b/\"\n\"mods/a/\"\n\"mods/gone/\"\n\"data/\"\n");
    Scan();
    EXPECT_EQ(GetSearchOrder(), "mods/b/ mods/a/ data/ ");
    EXPECT_EQ(mMods.GetActiveModCount(), 2);
    EXPECT_EQ(Find("m.mis"), "mods/b/x/m.mis");

    mMods.DisableMod(mMods.FindMod("b/"));
    EXPECT_EQ(Find("m.mis"), "mods/a/x/m.mis");
    mMods.SaveSettings();
    EXPECT_EQ(TestFolder::Read("ModsSet.txt"), std::string(kHeader) + "\"mods/a/\"\n\"data/\"\n");

    TestFolder::Write("ModsSet.txt", "\"mods/c/\""); // another copy of the game turns a off and c on
    mMods.EnableModByName("b/");
    mMods.SaveSettings();
    EXPECT_EQ(TestFolder::Read("ModsSet.txt"),
              std::string(kHeader) + "\"mods/b/\"\n\"mods/c/\"\n\"data/\"\n");

    TestFolder::Write("Other.txt", "mods/c/ a");
    mMods.LoadSettings("Other.txt");
    EXPECT_EQ(GetSearchOrder(), "mods/c/ mods/a/ data/ ");
    mMods.LoadSettings("missing.txt");
    EXPECT_EQ(GetSearchOrder(), "mods/c/ mods/a/ data/ ");
}

TEST_F(BFModsMgrTest, ListIsKeptAsEditorsSaveIt)
{
    const std::string folder = "mods/\xC3\xB3\xC5\x82/"; // Latin-1 lacks the last letter
    TestFolder::Write(folder + "x/m.mis");
    TestFolder::Write("ModsSet.txt",
                      "\"mods/\xFC/\"\n\"M" + folder.substr(1) + "\""); // older versions mix both
    Scan();
    EXPECT_EQ(GetSearchOrder(), "mods/\xF3\xC5\x82/ data/ ");
    mMods.SaveSettings();
    EXPECT_EQ(TestFolder::Read("ModsSet.txt"), kHeader + ("\"" + folder) + "\"\n\"data/\"\n");
}

TEST_F(BFModsMgrTest, CallersCanSetTheOrder)
{
    Scan();
    EXPECT_EQ(GetSearchOrder(), "data/ ");
    for (const auto& [mod, order] : {std::pair{"c/", 1}, {"mods/a/", 2}, {"mods/../", 3}}) {
        mMods.EnableModByName(mod);
        mMods.SetModOrder(mod, order);
    }
    mMods.SortMods();
    EXPECT_EQ(GetSearchOrder(), "mods/c/ mods/a/ data/ ");
    for (const int index : {-1, 4}) {
        mMods.EnableMod(index);
        mMods.SetModOrder(index, 1);
        EXPECT_EQ(mMods.GetModPath(index, true), "");
        EXPECT_EQ(mMods.GetModTitle(index), "");
        EXPECT_FALSE(mMods.IsModEnabled(index));
    }
}

TEST_F(BFModsMgrTest, DelayedSaveKeepsThePlayersChoice)
{
    Scan();
    mMods.EnableModByName("a/");
    std::filesystem::create_directory("ModsSet.txt"); // can't be written, as on a full disk
    mMods.SaveSettings();
    mMods.DisableMod(mMods.FindMod("a/"));
    mMods.EnableModByName("b/");
    std::filesystem::remove("ModsSet.txt");
    SaveUnsavedAtEnd();
    EXPECT_EQ(TestFolder::Read("ModsSet.txt"), std::string(kHeader) + "\"mods/a/\"\n\"data/\"\n");
}

TEST_F(BFModsMgrTest, DescriptionIsCutToItsLimits)
{
    TestFolder::Write("mods/a/modscont.txt", "name \"" + std::string(70, 'n') +
                                                 "\"\njunk AUTHOR \"A. B.\" // who\n"
                                                 "SUPPORT \"" +
                                                 std::string(300, 's') +
                                                 "\"\nMULTIPLAYER server-side VERSION");
    Scan();
    const int mod = mMods.FindMod("a/");
    EXPECT_EQ(mMods.GetModPath(mod, false), "a/");
    EXPECT_EQ(mMods.GetModTitle(mod), BFString(std::string(63, 'n')));
    EXPECT_EQ(mMods.GetModAuthor(mod), "A. B.");
    EXPECT_EQ(mMods.GetModSupport(mod), BFString(std::string(255, 's')));
    EXPECT_EQ(mMods.GetModVersion(mod), "");
}

TEST_F(BFModsMgrTest, ModsBesideAPrebuiltIndexAreAdded)
{
    Scan();
    std::ostringstream index;
    BFString(mFolder.GetPath()).WriteBin(index);
    BFString("data/").WriteBin(index);
    WriteBytes(index, std::uint64_t(0)); // neither folders nor files
    TestFolder::Write("maps.bin", index.str());
    ASSERT_TRUE(BFFileSystem::Get().LoadIndex("maps.bin"));
    mMods.ScanMods();
    EXPECT_EQ(mMods.GetModCount(), 4);
    EXPECT_EQ(Find("m.mis"), "mods/a/x/m.mis");
}

TEST_F(BFModsMgrTest, DeletedFilesAreForgotten)
{
    Scan();
    mMods.RemoveFile("M.mis", "Data");
    EXPECT_EQ(Find("m.mis"), "");
}

} // namespace

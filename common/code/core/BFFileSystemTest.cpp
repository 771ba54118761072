#include "common/code/core/BFFileSystem.h"

#include "common/code/core/BFBinaryStream.h"
#include "platform/os/Files.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

namespace {

TEST(BFStringPath, SettersReplaceOnePart)
{
    using S = BFString;
    const struct {
        const char* path;
        void (S::*set)(std::string_view);
        const char* value;
        const char* expected;
    } kCases[] = {
        {"d:/maps.v2/town", &S::SetExtension, "TXT", "d:/maps.v2/town.txt"},
        {"d:/maps.v2/town.a.b", &S::SetExtension, "txt", "d:/maps.v2/town.a.txt"},
        {"d:/maps.v2/town", &S::SetDirectory, "e:/x", "e:/x/town"},
        {"d:/maps.v2/town", &S::SetDirectory, "x/", "d:x/town"},
        {"d:/maps.v2/town", &S::SetDirectory, "e:", "d:/maps.v2/town"},
        {"d:/maps.v2/town.map", &S::SetFileName, "yard.env", "d:/maps.v2/yard.env"},
        {"d:town.map", &S::SetFileName, "yard.env", "d:yard.env"},
        {"maps/town.map", &S::SetBaseName, "yard", "maps/yard.map"},
        {"maps/town", &S::SetBaseName, "yard", "maps/yard"},
        {"Maps/Town", &S::SetBaseName, "", "Maps/Town"},
    };
    for (const auto& c : kCases) {
        BFString path = c.path;
        (path.*c.set)(c.value);
        EXPECT_EQ(path, c.expected) << c.path << " with " << c.value;
    }
}

TEST(BFStringPath, GettersSplitThePath)
{
    const struct {
        const char *path, *drive, *directory, *name, *base, *extension;
    } kCases[] = {
        {"d:/maps.v2/town", "d:", "/maps.v2/", "town", "town", ""},
        {"maps/town.env.xml", "", "maps/", "town.env.xml", "town.env", "xml"},
        {"/home/my:game/a.txt", "", "/home/my:game/", "a.txt", "a", "txt"},
        {"town", "", "", "town", "town", ""},
    };
    for (const auto& c : kCases) {
        const BFString path = c.path;
        EXPECT_EQ(path.GetDrive(), c.drive);
        EXPECT_EQ(path.GetDirectory(), c.directory);
        EXPECT_EQ(path.GetFileName(), c.name);
        EXPECT_EQ(path.GetBaseName(), c.base);
        EXPECT_EQ(path.GetExtension(), c.extension);
    }
}

// A data folder and a mod, in the mixed case that players use.
class BFFileSystemTest : public testing::Test {
protected:
    void Build()
    {
        for (const char* file :
             {"Data/model/Guns/M4.POB", "Data/model/old/m4.pob", "Data/audio/m4.wav", "Data/shell/click.wav",
              "Data/mission/m01.mis", "Data/mission/m02.MIS", "Data/mission/vssver.scc",
              "mods/Desert/mission/m02.mis", "mods/Desert/mission/m03.mis", "mods/Desert/top.txt"}) {
            TestFolder::Write(file);
        }
        mFiles.BuildRoots("data");
    }
    std::string Find(const BFString& name) const // below the base folder
    {
        BFString path;
        const bool found = mFiles.FindFile(name, path);
        EXPECT_EQ(found, !path.IsEmpty());
        return path.IsEmpty() ? "" : path.From(int(mFolder.GetPath().size())).GetText();
    }
    std::string List(const char* fileSuffix, const char* directorySuffix) const
    {
        std::string names;
        for (BFFINDFILE list = mFiles.CreateFileList(fileSuffix, directorySuffix); list.HasNext();) {
            names += list.Next().From(int(mFolder.GetPath().size())).GetText() + std::string(" ");
        }
        return names;
    }

    TestFolder mFolder;
    BFFileSystem& mFiles = BFFileSystem::Get();
};

TEST_F(BFFileSystemTest, FindsFilesByNameAlone)
{
    Build();
    for (const char* name : {"M4.POB", "m4.pob", "anything/m4.pob"}) {
        EXPECT_EQ(Find(name), "data/model/guns/m4.pob") << name;
    }
    for (const char* name : {"model\\m4.pob", "vssver.scc", "top.txt", "", "guns"}) {
        EXPECT_EQ(Find(name), "") << name;
    }
    BFString path;
    mFiles.FindFile("m4.pob", path);
    EXPECT_TRUE(path.StartsWith(mFolder.GetPath())) << path; // the base folder keeps its spelling
    EXPECT_TRUE(FileExists(path));

    EXPECT_FALSE(mFiles.FindFileInDirectory("click.wav", "audio/", path, false));
    EXPECT_TRUE(mFiles.FindFileInDirectory("click.wav", "audio/", path, true));
    EXPECT_TRUE(mFiles.FindFileInDirectory("m4.pob", "old/", path, false));
    EXPECT_TRUE(path.EndsWith("data/model/old/m4.pob"));
}

TEST_F(BFFileSystemTest, EarlierEnabledRootsWin)
{
    Build();
    EXPECT_EQ(Find("m02.mis"), "data/mission/m02.mis");
    EXPECT_EQ(List("MIS", "mission/"),
              "data/mission/m02.mis data/mission/m01.mis mods/desert/mission/m03.mis ");
    mFiles.SwapRoots(0, 1);
    EXPECT_EQ(Find("m02.mis"), "mods/desert/mission/m02.mis");
    mFiles.GetRoots()[0]->SetEnabled(false);
    EXPECT_EQ(Find("m02.mis"), "data/mission/m02.mis");
    EXPECT_EQ(Find("m03.mis"), "");
    EXPECT_EQ(List("mis", "mission/"), "data/mission/m02.mis data/mission/m01.mis ");
}

TEST_F(BFFileSystemTest, WrittenFilesAreFound)
{
    Build();
    TestFolder::Write("Data/save/game/one.sav");
    EXPECT_TRUE(mFiles.PrepareWritePath("One.sav", "data/save/game/")); // a new folder
    EXPECT_EQ(Find("one.sav"), "data/save/game/one.sav");
    EXPECT_FALSE(mFiles.PrepareWritePath("Two.sav", mFolder.GetPath() + "data/save/game"));
    EXPECT_EQ(Find("two.sav"), "data/save/game/two.sav");
    mFiles.PrepareWritePath("m4.pob", "data/save/game/"); // a folder added later is searched first
    EXPECT_EQ(Find("m4.pob"), "data/save/game/m4.pob");
}

TEST_F(BFFileSystemTest, OpensModFilesWithNonASCIINames)
{
    TestFolder::Write("data/known.txt");
    TestFolder::Write("mods/Gr\xC3\xBCner Hof/M\xC3\xBCll/Fa\xC3\x9F.gun", "text"); // UTF-8, as on disk
    TestFolder::Write("data/\xC5\x81\xC3\xB3.gun", "text"); // Latin-1 lacks the first letter
    mFiles.BuildRoots("data");
    for (const char* const name : {"fa\xDF.gun", "\xC5\x81\xF3.gun"}) {
        BFString path;
        EXPECT_TRUE(mFiles.FindFile(name, path)) << name;
        EXPECT_EQ(LoadFile(path.GetText()), "text") << path;
    }
}

TEST_F(BFFileSystemTest, ScanSurvivesCircularLinks)
{
    std::filesystem::create_directories("Data/a");
    std::filesystem::create_directory_symlink("..", "Data/a/up");
    std::filesystem::create_directory_symlink("../a", "Data/a/again");
    Build();
    EXPECT_EQ(Find("m4.pob"), "data/model/guns/m4.pob");
}

std::string MakeIndex(const std::string& base, const std::vector<std::string>& directories, char number,
                      const std::string& file)
{
    std::ostringstream out;
    BFString(base).WriteBin(out);
    BFString("Data/").WriteBin(out);
    WriteBytes(out, std::uint32_t(directories.size()));
    for (const std::string& directory : directories) {
        BFString(directory).WriteBin(out);
    }
    WriteBytes(out, std::uint32_t(1));
    WriteBytes(out, number);
    BFString(file).WriteBin(out);
    return out.str();
}

TEST_F(BFFileSystemTest, IndexReplacesTheScan)
{
    const std::string base = mFolder.GetPath();
    TestFolder::Write("maps.bin", MakeIndex(base, {"data/", "data/map/"}, 1, "Anything\\Town.map"));
    ASSERT_TRUE(mFiles.LoadIndex("maps.bin"));
    EXPECT_EQ(Find("town.map"), "data/map/town.map");
    EXPECT_EQ(mFiles.GetRoots()[0]->GetPath(), "data/");

    TestFolder::Write("maps.bin", MakeIndex(base, {"data/save/"}, 0, "deleted.sav"));
    TestFolder::Write("Data/save/brimwall.pro"); // newer than the index
    TestFolder::Write("Data/save/game/one.sav");
    ASSERT_TRUE(mFiles.LoadIndex("maps.bin"));
    EXPECT_EQ(Find("brimwall.pro"), "data/save/brimwall.pro");
    EXPECT_EQ(Find("one.sav"), "data/save/game/one.sav");
    EXPECT_EQ(Find("deleted.sav"), "");

    const std::string whole = TestFolder::Read("maps.bin");
    const std::string kDamaged[] = {
        "",
        whole.substr(0, whole.size() - 1),
        MakeIndex(base, {"data/"}, 1, "town.map"),       // no such directory
        MakeIndex(base, {"data/../../"}, 0, "town.map"), // outside the base folder
        MakeIndex(base, {"data\\..\\..\\"}, 0, "town.map"),
        MakeIndex(base, {"data/"}, 0, ".."),
    };
    for (const std::string& index : kDamaged) {
        TestFolder::Write("bad.bin", index);
        EXPECT_FALSE(mFiles.LoadIndex("bad.bin")) << index.size();
    }
    EXPECT_FALSE(mFiles.LoadIndex("missing.bin"));
}

TEST_F(BFFileSystemTest, FindsAndComparesFilesOnDisk)
{
    TestFolder::Write("Map/Old.map");
    TestFolder::Write("Map/new.sht");
    std::filesystem::last_write_time("Map/Old.map",
                                     std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
    EXPECT_TRUE(FileExists("map\\old.map"));
    EXPECT_TRUE(FileExists("map/*.sht"));
    EXPECT_FALSE(FileExists("map/*.mis"));
    EXPECT_TRUE(IsFileNewer("map/old.map", "map/new.sht"));
    EXPECT_FALSE(IsFileNewer("map/new.sht", "map/old.map"));
    EXPECT_FALSE(IsFileNewer("map/missing", "map/new.sht"));
    EXPECT_FALSE(IsFileNewer("map/old.map", "map/missing"));
}

} // namespace

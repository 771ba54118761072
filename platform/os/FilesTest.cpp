#include "platform/os/Files.h"

#include "platform/os/TestFolder.h"

#include <csignal>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

TEST(Files, PathsAreFoundInAnyLetterCase)
{
    const TestFolder folder;
    TestFolder::Write("Data/Save/One.SAV");
    TestFolder::Write("Data/Save/two.sav");
    TestFolder::Write("Data/Save/TWO.sav");
    const std::pair<std::string, std::string> kCases[] = {
        {"data/save/one.sav", "Data/Save/One.SAV"},
        {"Data/Save/two.sav", "Data/Save/two.sav"},     // an exact match comes first
        {"data/save/new.sav", "Data/Save/new.sav"},     // doesn't exist yet
        {"data/save/", "Data/Save/"},                   // folders keep their '/'
        {"data//save/one.sav", "Data//Save/One.SAV"},   // double slashes are kept
        {"data/new/one.sav", "Data/new/one.sav"},       // no match below a missing folder
        {"data/save/one.sav/x", "Data/Save/One.SAV/x"}, // a file isn't a folder
        {"", ""},
    };
    for (const auto& [path, real] : kCases) {
        EXPECT_EQ(FindRealPath(path), real);
        EXPECT_EQ(FindRealPath(folder.GetPath() + path), folder.GetPath() + real);
    }
}

TEST(Files, FoldersAreAlwaysListedInTheSameOrder)
{
    const TestFolder folder;
    for (const char* name : {"b.txt", "C.TXT", "a[1].txt", "noend", ".hidden", "A/x"}) {
        TestFolder::Write(name);
    }
    using Names = std::vector<std::string>;
    EXPECT_EQ(ListFolder(folder.GetPath(), "*.*"),
              (Names{".hidden", "A", "a[1].txt", "b.txt", "C.TXT", "noend"}));
    EXPECT_EQ(ListFolder("", "?.txt"), (Names{"b.txt", "C.TXT"}));
    EXPECT_EQ(ListFolder("", "a[1].*"), Names{"a[1].txt"});
    EXPECT_EQ(ListFolder("missing", "*.*"), Names{});
}

TEST(Files, NamesAreUtf8OnDiskAndLatin1InTheGame)
{
    const TestFolder folder;
    EXPECT_TRUE(SaveFile("Gr\xFC\xDF"
                         "e.sav",
                         "1"));
    EXPECT_EQ(TestFolder::Read("Gr\xC3\xBC\xC3\x9F"
                               "e.sav"),
              "1");
    EXPECT_EQ(ListFolder("", "gr\xFC*").size(), 1u); // patterns are Latin-1, too
    TestFolder::Write("alt\xFC.sav", "2");           // older versions wrote Latin-1 names
    TestFolder::Write("\xE2\x98\x85.sav", "3");
    EXPECT_EQ(ListFolder("", "*.*"), (std::vector<std::string>{"alt\xFC.sav",
                                                               "Gr\xFC\xDF"
                                                               "e.sav",
                                                               "\xE2\x98\x85.sav"}));
    EXPECT_EQ(LoadFile("gr\xFC\xDF"
                       "e.SAV") +
                  LoadFile("Alt\xFC.sav") + LoadFile("\xE2\x98\x85.SAV"),
              "123");
}

TEST(Files, SavingReplacesTheWholeFileOrNothing)
{
    const TestFolder folder;
    TestFolder::Write("Game.sav", "the old text");
    std::filesystem::create_symlink("Game.sav", "last.sav");
    EXPECT_TRUE(SaveFile("game.sav", "new"));
    EXPECT_EQ(TestFolder::Read("Game.sav"), "new");
    EXPECT_TRUE(SaveFile("last.sav", "newer"));
    EXPECT_EQ(TestFolder::Read("Game.sav"), "newer");

    const std::string longest(255, 'x');
    EXPECT_TRUE(SaveFile(longest, "x"));
    std::filesystem::remove(longest);

    EXPECT_FALSE(SaveFile(".", "x"));
    EXPECT_FALSE(SaveFile("missing/x.sav", "x"));

    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit small = {100, before.rlim_max};
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small); // acts like a full disk
    const bool saved = SaveFile("Game.sav", std::string(1000, 'x'));
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    EXPECT_FALSE(saved);
    EXPECT_EQ(TestFolder::Read("Game.sav"), "newer");
    EXPECT_EQ(ListFolder("", "*.*"), (std::vector<std::string>{"Game.sav", "last.sav"})); // nothing left over
}

TEST(Files, WaitingForAFolderLockTimesOut)
{
    const TestFolder folder;
    const FolderLock held("options.xml"); // a suspended copy of the game may hold such a lock
    const FolderLock other("keys.xml");
}

TEST(Files, UnfinishedFilesOfKilledProgramsAreRemoved)
{
    const TestFolder folder;
    const pid_t killed = fork();
    if (killed == 0) {
        _exit(0);
    }
    waitpid(killed, nullptr, 0);
    const std::string running = "saves/a.sav." + std::to_string(getpid()) + ".new";
    for (const std::string& file :
         {running, "saves/a.sav." + std::to_string(killed) + ".new", std::string("saves/brand.new")}) {
        TestFolder::Write(file, "x");
    }
    RemoveUnfinishedFiles("saves/");
    EXPECT_THAT(ListFolder("saves", "*.*"), testing::UnorderedElementsAre(running.substr(6), "brand.new"));
}

} // namespace

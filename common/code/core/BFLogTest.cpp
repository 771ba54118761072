/*
 * Drives the main log channel and compares what reaches its file with what reaches its callback.
 * The fixture creates a fresh channel for each test and replaces it at the end, so no callback,
 * file or setting carries over. The last test checks the lock by itself with two threads.
 */
#include "common/code/core/BFLog.h"

#include "common/code/core/BFErrorRecord.h"
#include "platform/os/TestFolder.h"

#include <csignal>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>
#include <sys/resource.h>

namespace {

// A global, because the callback is a plain function pointer and its lambda can't capture the
// fixture.
std::string gFlushed;

class BFLogTest : public testing::Test {
protected:
    BFLogTest()
    {
        gFlushed.clear();
        mLog->SetEcho(false);
        mLog->SetCallback([](const std::string& text) { gFlushed += text; });
    }
    ~BFLogTest() override { BFLog::Create(BFLog::kMain); }
    std::string ReadFile() const
    {
        std::ostringstream text;
        text << std::ifstream(mPath).rdbuf();
        return text.str();
    }

    const TestFolder mFolder;
    const std::string mPath = "BFLogTest.log";
    BFLog* mLog = BFLog::Create(BFLog::kMain);
};

TEST_F(BFLogTest, FileIsFlushedAfterEachRecordAndCanBeDisabled)
{
    ASSERT_EQ(mLog->OpenFile(mPath), 0);
    BFErrorRecord("BFThing::Load", 12) << "No file " << 7 << '\n';
    EXPECT_EQ(ReadFile(), "[ERROR | BFThing::Load | 12] No file 7\n");
    mLog->SetFileEnabled(false);
    BFLog::Printf("%s", std::string(2000, 'x').c_str());
    mLog->SetFileEnabled(true);
    BFLog::Printf("%d\n", 5);
    EXPECT_EQ(ReadFile(), "[ERROR | BFThing::Load | 12] No file 7\n5\n");
    // 39 is the length of the first record, and 1023 is what Printf's buffer of 1024 holds beside
    // the terminator. The long text reached the callback but not the file, which was disabled.
    EXPECT_EQ(gFlushed, ReadFile().insert(39, 1023, 'x'));
}

TEST_F(BFLogTest, ResumesWhenTheDiskHasRoomAgain)
{
    ASSERT_EQ(mLog->OpenFile(mPath), 0);
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // A write beyond the limit raises SIGXFSZ, which would end the process. When it is ignored,
    // the write fails instead, as on a full disk. Only the soft limit drops, so it can be raised
    // again.
    const auto old = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit full = {10, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    for (int i = 0; i < 20; ++i) {
        BFLog::Printf("%s\n", std::string(1000, 'x').c_str());
    }
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, old);
    BFLog::Printf("There is room again\n");
    EXPECT_TRUE(ReadFile().ends_with("There is room again\n"));
}

TEST_F(BFLogTest, ReportsAFileThatCannotBeOpened)
{
    EXPECT_NE(mLog->OpenFile("/no/such/folder/a.log"), 0);
    EXPECT_EQ(gFlushed, "Unable to open the file [/no/such/folder/a.log]\n");
}

TEST_F(BFLogTest, RecordsOfTwoThreadsNeverMix)
{
    const auto write = [](const char* word) {
        for (int i = 0; i < 2000; ++i) {
            // Each word goes in twice, so a switch of threads inside a record would show.
            BFErrorRecord("A::B", 1) << word << word << '\n';
        }
    };
    std::thread other(write, "one");
    write("two");
    other.join();
    std::istringstream lines(gFlushed);
    int count = 0;
    for (std::string line; std::getline(lines, line); ++count) {
        ASSERT_TRUE(line == "[ERROR | A::B | 1] oneone" || line == "[ERROR | A::B | 1] twotwo") << line;
    }
    EXPECT_EQ(count, 4000);
}

TEST(BFCriticalSection, NeedsOneLeavePerEnter)
{
    BFCriticalSection section;
    int entered = 0;
    section.Enter();
    section.Enter();
    std::thread other([&] {
        section.Leave(); // not the owner: does nothing
        const std::scoped_lock lock(section);
        ++entered;
    });
    section.Leave();
    // Gives the other thread time to enter too early, as it would if one Leave were enough.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_EQ(entered, 0);
    section.Leave();
    other.join();
    EXPECT_EQ(entered, 1);
    // Leaving a free section must not upset the next Enter.
    section.Leave();
    section.Enter();
    section.Leave();
}

} // namespace

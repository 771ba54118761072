#include "common/code/core/BFMemoryLog.h"

#include "common/code/core/BFLog.h"
#include "common/code/core/BFMemoryPool.h"
#include "common/code/core/BFObjectPool.h"
#include "common/code/core/BFTrackedObject.h"
#include "common/code/core/MemoryStatistics.h"

#include <filesystem>
#include <gmock/gmock.h>
#include <sstream>

namespace {

using testing::HasSubstr;
using testing::StartsWith;

// Enables the memory log and captures its output.
class BFMemoryLogTest : public testing::Test {
protected:
    BFMemoryLogTest()
    {
        const std::filesystem::path here = std::filesystem::current_path();
        std::filesystem::current_path(testing::TempDir()); // the log file may stay there
        mFile = BFMemoryLog::Get().rdbuf(mText.rdbuf());
        std::filesystem::current_path(here);
        BFMemoryLog::SetEnabled(true);
    }
    ~BFMemoryLogTest() override
    {
        BFMemoryLog::SetEnabled(false);
        BFMemoryLog::Get().rdbuf(mFile);
    }
    std::string TakeText() { return std::exchange(mText, std::ostringstream()).str(); }

    std::ostringstream mText;
    std::streambuf* mFile;
};

class BFSample {
    [[maybe_unused]] int mValue;
};

TEST_F(BFMemoryLogTest, PoolsReportTheirGrowth)
{
    BFMemoryPool<BFSample> pool(16, 1, 1, std::string(70, 'n'));
    TakeText();
    for (int i = 0; i < 17; ++i) {
        pool.Allocate();
    }
    const std::string name = "class (anonymous namespace)::BFSample";
    EXPECT_THAT(TakeText(), StartsWith("BFMemoryPool<" + name + ">::ExtendPool:BFMemoryPool::ExtendPool " +
                                       std::string(63, 'n') + " to 2 at 128 total bytes = "));
}

class Tracked : public BFTrackedObject {
    [[maybe_unused]] int mValue;
};

TEST_F(BFMemoryLogTest, ReportListsLeaks)
{
    pellmar::MemoryStatistics& statistics = pellmar::MemoryStatistics::getInstance();
    const std::size_t before = statistics.getTotalMemory();
    BFObjectPool pool(1, "Sample", "Script", 4, 100);
    void* leaked = pool.Get();
    auto* tracked = new (BFSourceLine::Here()) Tracked;
    const int line = __LINE__ - 1;
    EXPECT_EQ(statistics.getTotalMemory(), before + pool.GetMemory() + sizeof(Tracked));
    statistics.report();
    const std::string text = TakeText();
    EXPECT_THAT(text, HasSubstr("\nSystem : Script\n\t   FreeList : '                        Sample', "
                                "nodeSize= 100, nbNodesCreated=   4, nbFree=   3, growthFactor=   1, "
                                "nbBlocks=  1, mem=    448b LEAKED 1 nodes\n"));
    EXPECT_THAT(text, HasSubstr(std::to_string(line) + ",\t FILE = '" __FILE__ "'\n"));
    delete tracked;
    pool.Release(leaked);
    statistics.report();
    EXPECT_THAT(TakeText(), testing::Not(HasSubstr("leak")));
}

TEST(MemoryStatistics, ReportsTheDeletionOfAnUnknownObject)
{
    static std::string logged;
    BFLog::Create(BFLog::kMain)->SetCallback([](const std::string& text) { logged += text; });
    pellmar::MemoryStatistics::getInstance().removeAllocation(&logged);
    BFLog::Get(BFLog::kMain)->SetCallback(nullptr);
    EXPECT_EQ(logged, "[ERROR | pellmar::MemoryStatistics::removeAllocation | 395] "
                      "Attempt to delete naked alloc that is not tracked!\n");
}

} // namespace

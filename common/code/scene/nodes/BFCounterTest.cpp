/*
 * Drives the counters through frames and the console, using the global counter list and display
 * state. Frames must end before the commands run, because a command clears the maxima that the
 * earlier checks read.
 */
#include "common/code/scene/nodes/BFCounter.h"
#include "common/code/core/BFConsole.h"

#include <gmock/gmock.h>

using namespace BFE::Counter;

TEST(BFCounter, CountsAndHandlesConsoleCommands)
{
    CounterData& range = Create("Draw_Range_0");
    Create("Draw_Calls");
    Create("Tris");
    EXPECT_EQ(&Create("Draw_Range_0"), &range);
    std::vector<std::string> names;
    // Other code in the same program may have created counters too, so the test looks for a subset
    // and relative order.
    for (const CounterData* counter : GetCounters()) {
        names.push_back(counter->mName);
    }
    EXPECT_THAT(names, testing::IsSupersetOf({"Draw_Range_0", "Tris", "Draw_Calls"}));
    EXPECT_LT(std::ranges::find(names, "Tris"), std::ranges::find(names, "Draw_Calls"));

    range.Count(1);
    range.Count(1);
    EndFrame();
    EndFrame();
    // The two frames count 2 and then 0, which gives this maximum and minimum.
    EXPECT_EQ(range.mMax, 2u);
    EXPECT_EQ(range.mMin, 0u);

    BFConsole& console = BFConsole::Get();
    console.Initialize();
    const struct {
        const char* line;
        const char* answer;
    } kCases[] = {
        {"counters", "for help: counters help"}, {"counters draw", "draw On"},
        {"counters draw", "draw Off"},           {"counters Draw", "Draw : Not Found!"},
        {"timers ai", "ai : Not Found!"},        {"timers", "for help: timers help"},
    };
    for (const auto& c : kCases) {
        EXPECT_TRUE(console.Execute(false, "%s", c.line));
        EXPECT_STREQ(console.GetLine(0), c.answer);
    }
    // No frame has ended since the commands, so the cleared maximum is still 0.
    EXPECT_EQ(range.mMax, 0u);
    EXPECT_TRUE(GetDisplay().counters);
    console.Shutdown();
}

/*
 * Checks how two array types manage capacity and order. BFArray rounds SetSize up to whole steps,
 * while BFShortArray takes exactly what is needed; both keep their capacity when items go and drop
 * items when it is cut.
 */
#include "common/code/core/BFArray.h"

#include "common/code/core/BFLog.h"
#include "common/code/core/BFShortArray.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

TEST(BFArray, GrowsInWholeStepsAndKeepsItsCapacity)
{
    BFArray<int*> array(2); // raised to 4: a step holds at least 16 bytes
    array.SetSize(0);
    EXPECT_EQ(array.GetCapacity(), 4);
    array.SetSize(5);
    EXPECT_EQ(array.GetCapacity(), 8);
    array.SetSize(3);
    EXPECT_EQ(array.GetCapacity(), 8);
    EXPECT_EQ(array.GetSize(), 3);
    array.SetSize(8);
    // All 8 places are taken, and InsertAt reserves one more item instead of a whole step, hence
    // 9.
    array.InsertAt(0, nullptr);
    EXPECT_EQ(array.GetCapacity(), 9);
    array.SetCapacity(2);
    EXPECT_EQ(array.GetCapacity(), 4);
    EXPECT_EQ(array.GetSize(), 4);
    array.SetCapacity(0);
    EXPECT_EQ(array.GetCapacity(), 0);
    EXPECT_EQ(array.GetSize(), 0);
}

TEST(BFArray, InsertingAndRemovingKeepTheOrder)
{
    BFArray<int> array;
    for (const int value : {1, 2, 3, 2}) {
        array.Append(value);
    }
    EXPECT_EQ(array.AddUnique(2), 1);
    EXPECT_EQ(array.AddUnique(5), 4);
    array.InsertAt(1, 9);
    array.RemoveAt(0);
    // Five items are left, so index 5 is past the end and ignored.
    array.RemoveAt(5);
    EXPECT_THAT(array, ElementsAre(9, 2, 3, 2, 5));
    EXPECT_EQ(array.Find(7), -1);
    EXPECT_EQ(array.Get(4), 5);
    EXPECT_EQ(array.Get(5), 0);
}

TEST(BFArray, ReportsAStepOfZero)
{
    // Static, so the callback can use it without a capture.
    static std::string logged;
    BFLog::Create(BFLog::kMain)->SetCallback([](const std::string& text) { logged += text; });
    BFArray<std::uint16_t> array(0);
    BFLog::Get(BFLog::kMain)->SetCallback(nullptr);
    EXPECT_EQ(logged, "[ERROR | BFArray<unsigned short>::__ctor | 246] add size is zero!\n");
    // The step of 0 was raised to 16 / 2 = 8 items.
    array.SetSize(1);
    EXPECT_EQ(array.GetCapacity(), 8);
}

TEST(BFShortArray, HasExactlyTheRequestedCapacity)
{
    BFShortArray<int> array;
    array.SetCapacity(2);
    for (const int value : {1, 2, 3, 4, 5}) {
        array.Append(value);
    }
    EXPECT_EQ(array.GetCapacity(), 5);
    // RemoveAt returns the number of items left, also when the index is past the end.
    EXPECT_EQ(array.RemoveAt(0), 4);
    EXPECT_EQ(array.RemoveAt(4), 4);
    EXPECT_EQ(array.GetCapacity(), 5);
    array.SetCapacity(2);
    EXPECT_EQ(array.GetCapacity(), 2);
    EXPECT_THAT(array, ElementsAre(2, 3));
}

} // namespace

/*
 * Checks which entries the map keeps, how it orders them and what its calls return, and that
 * iterators of the pointer list stay valid while other items come and go.
 */
#include "common/code/core/BFMap.h"

#include "common/code/core/BFPointerList.h"
#include "common/code/core/BFString.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::Pair;

TEST(BFMap, KeepsExistingValuesAndSortsByBytes)
{
    BFMap<BFString, int> map;
    EXPECT_EQ(map.FindByName("abc"), map.End());
    map.Insert("abc", 1);
    map.Insert("Abc", 2);
    // The byte 0xE9 must compare as unsigned to sort behind the ASCII letters; as a signed char it
    // would come first.
    EXPECT_EQ(map.Insert("\xe9t\xe9", 3)->second, 3);
    EXPECT_EQ(map.Insert("abc", 4), map.End());
    EXPECT_THAT(map, ElementsAre(Pair("Abc", 2), Pair("abc", 1), Pair("\xe9t\xe9", 3)));
    EXPECT_TRUE(map.Remove("Abc"));
    EXPECT_FALSE(map.Remove("Abc"));
    EXPECT_EQ(map.Begin()->second, 1);
}

TEST(BFPointerList, IteratorsSurviveOtherRemovals)
{
    int a = 0, b = 0, c = 0;
    BFPointerList<int> list;
    EXPECT_EQ(list.GetLast(), list.End());
    const auto last = list.Append(&c);
    auto middle = list.Prepend(&b);
    list.Prepend(&a);
    EXPECT_THAT(list, ElementsAre(&a, &b, &c));
    EXPECT_TRUE(list.Remove(middle));
    EXPECT_FALSE(list.Remove(middle));
    EXPECT_EQ(list.GetLast(), last);
    // The copy has a list of its own, so emptying the first one leaves it with both pointers.
    BFPointerList<int> copy;
    copy.CopyFrom(list);
    list.RemoveAll();
    EXPECT_TRUE(list.IsEmpty());
    EXPECT_THAT(copy, ElementsAre(&a, &c));
}

} // namespace

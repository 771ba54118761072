/*
 * Checks the generator against its own recurrence and the spread of its ranges, then the picker in
 * its random and ordered modes. The picker seeds itself from the clock, so its random tests rely
 * on rules that hold for any seed, or on wide margins.
 */
#include "common/code/core/BFRandomPicker.h"

#include <gmock/gmock.h>

namespace {

TEST(BFRandom, SeedDeterminesTheNumbers)
{
    // The expected values follow the definition: t[k] = 31 t[k-1] + 1, then sums of two entries.
    std::array<std::uint64_t, 55> t = {0};
    for (std::size_t k = 1; k < t.size(); ++k) {
        // 64-bit entries can't overflow here, so this also checks that wrapping in the generator's
        // 32-bit table does no harm.
        t[k] = (31 * t[k - 1] + 1) % (1 << 30);
    }
    BFRandom random;
    random.Seed(0);
    EXPECT_EQ(random.Next(), (t[54] + t[23]) % (1 << 30));
    const std::uint64_t first = (t[54] + t[23]) % (1 << 30);
    EXPECT_EQ(random.Next(), (first + t[24]) % (1 << 30));
}

TEST(BFRandom, RangesWorkInEitherOrder)
{
    BFRandom random;
    random.Seed(7);
    std::array<int, 4> drawn{};
    int heads = 0;
    for (int i = 0; i < 4000; ++i) {
        const int value = random.GetIntInRange(i % 2 ? 5 : 2, i % 2 ? 2 : 5);
        ASSERT_TRUE(2 <= value && value <= 5);
        ++drawn[std::size_t(value - 2)];
        const float number = random.GetFloatInRange(1, 0);
        ASSERT_TRUE(0 <= number && number < 1);
        heads += random.GetBool();
        // The widest range that starts at 0; its span doesn't fit in an int.
        ASSERT_GE(random.GetIntInRange(0, std::numeric_limits<int>::max()), 0);
    }
    // Each value is expected 1000 times with a standard deviation of about 27, so 850 leaves ample
    // room.
    EXPECT_THAT(drawn, testing::Each(testing::Gt(850)));
    EXPECT_NEAR(heads, 2000, 200);
    EXPECT_EQ(random.GetIntInRange(3, 3), 3);
}

TEST(BFRandomPicker, NeverRepeatsUnlessAllowed)
{
    BFRandomPicker picker;
    picker.Set(0, 1, false);
    const int first = picker.Next();
    for (int i = 1; i < 20; ++i) {
        // With two values and no repeats, the indices must alternate.
        EXPECT_EQ(picker.Next(), (first + i) % 2);
    }
    picker.Set(4, 4, false);
    EXPECT_EQ(picker.Next() + picker.Next(), 8);
    picker.Set(0, 1, true);
    int repeats = 0;
    for (int i = 0, last = 0; i < 100; ++i) {
        const int index = picker.Next();
        repeats += index == last;
        last = index;
    }
    // About 50 repeats are expected.
    EXPECT_GT(repeats, 20);
}

TEST(BFRandomPicker, TestRandomWalksInOrder)
{
    BFRandomPicker::SetTestRandom(true);
    BFRandomPicker picker;
    picker.Set(2, 4, false);
    for (const int expected : {2, 3, 4, 2}) {
        EXPECT_EQ(picker.Next(), expected);
    }
    // The switch is static and would otherwise change the pickers of later tests.
    BFRandomPicker::SetTestRandom(false);
}

} // namespace

/*
 * Checks the sequence arithmetic and the tracker around the point where numbers wrap and plain
 * comparisons would fail.
 */
#include "common/code/network/transport/BFKTPReceiveTracker.h"

#include <gtest/gtest.h>

namespace {

using Numbers = std::vector<std::uint16_t>;

TEST(BFKTPReceiveTracker, SequenceNumbersWrapAround)
{
    EXPECT_TRUE(SeqBefore(0xFFF0, 5));
    EXPECT_FALSE(SeqBefore(5, 0xFFF0));
    // Exactly 0x8000 apart, where the numeric order decides.
    EXPECT_TRUE(SeqBefore(1, 0x8001));
    EXPECT_FALSE(SeqBefore(0x8001, 1));
    EXPECT_FALSE(SeqBefore(3, 3));
    EXPECT_EQ(SeqAdvance(0xFFFE, 1), 0);
    // 0xFFFE + 256 is 65790, and 65790 modulo 65535 is 255.
    EXPECT_EQ(SeqAdvance(0xFFFE, 256), 0xFF);
}

TEST(BFKTPReceiveTracker, ListsMissingPackets)
{
    BFKTPReceiveTracker tracker;
    tracker.Reset(0xFFFD);
    tracker.Record(2);
    EXPECT_EQ(tracker.GetHighest(), 2);
    EXPECT_EQ(tracker.GetMissing(), (Numbers{0, 1, 0xFFFE}));
    EXPECT_FALSE(tracker.IsDuplicate(0));
    tracker.Record(0);
    // 0xFFF0 never arrived, but counts as a duplicate since it is neither above the highest nor
    // missing.
    EXPECT_TRUE(tracker.IsDuplicate(0) && tracker.IsDuplicate(2) && tracker.IsDuplicate(0xFFF0));
    EXPECT_FALSE(tracker.IsDuplicate(3));
    EXPECT_EQ(tracker.GetMissing(), (Numbers{1, 0xFFFE}));
}

TEST(BFKTPReceiveTracker, RejectsPacketsBeyondTheWindow)
{
    BFKTPReceiveTracker tracker;
    tracker.Reset(0xFFF0);
    // From 0xFFF0 to 1 it is 16 steps, as 0xFFFF is skipped.
    for (const int inside : {0xFFF0, 0xFFFE, 0, 1}) {
        EXPECT_TRUE(tracker.InWindow(std::uint16_t(inside)));
    }
    EXPECT_FALSE(tracker.InWindow(2));

    // A sender that keeps leaving gaps is stopped.
    std::uint16_t next = 0xFFF0;
    for (int steps = 0; steps < 10; ++steps) {
        next = SeqAdvance(next, 16);
        // The first jump leaves 15 gaps. The second would bring them to 30, beyond the limit of
        // 16, and later ones are further ahead still.
        if (tracker.InWindow(next)) {
            tracker.Record(next);
        }
    }
    EXPECT_EQ(tracker.GetMissing().size(), 15);
}

} // namespace

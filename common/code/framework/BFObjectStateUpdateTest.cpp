/*
 * Writes updates to a memory stream, checks their size and reads them back into an object with
 * other values, which covers the three kinds of update.
 */
#include "common/code/framework/BFObjectStateUpdate.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

TEST(BFObjectStateUpdate, EqualTimesAreWrittenOnceAndInvalidUpdatesAsOneByte)
{
    struct Times : BFObjectStateUpdate {
        // Sets the fields directly because SetObjectID would make the update valid, and the
        // invalid case needs an id that must not come back.
        Times(bool valid, float state, float event)
        {
            mValid = valid;
            mStateTime = state;
            mEventTime = event;
            mObjectID = 300;
        }
        bool Capture(const BFObjectState&) override { return true; }
        void ApplyTo(BFObjectState&) const override {}
        bool IsKeyFrame() const override { return true; }
        std::uint16_t GetMessageID() const override { return 0; }
        std::uint16_t GetClassID() const override { return 0; }
    };
    const struct {
        bool valid;
        float state, event;
        std::size_t size;
    } kCases[] = {{false, 1, 2, 1}, {true, 1.5f, 1.5f, 8}, {true, 1, 2, 12}};
    for (const auto& c : kCases) {
        std::stringstream stream;
        Times(c.valid, c.state, c.event).WriteBin(stream);
        EXPECT_EQ(stream.str().size(), c.size);
        // Starts out valid with times of 9, so values that ReadBin fails to replace or clear show
        // up below.
        Times read(true, 9, 9);
        read.ReadBin(stream);
        EXPECT_EQ(read.IsValid(), c.valid);
        EXPECT_EQ(read.GetObjectID(), c.valid ? 300 : -1);
        EXPECT_EQ(read.GetStateTime(), c.valid ? c.state : 0);
        EXPECT_EQ(read.GetEventTime(), c.valid ? c.event : 0);
    }
}

} // namespace

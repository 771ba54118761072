#include "common/code/animation/BFAnimatedXform.h"

#include "common/code/core/BFBinaryStream.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

void WritePositions(std::ostream& out, std::initializer_list<std::pair<float, BFVector3>> keys)
{
    WriteBytes(out, std::uint32_t(keys.size()));
    for (const auto& [time, value] : keys) {
        AnimationKey{.time = time, .value = {value, {}}}.WriteBin(out);
    }
    WriteBytes(out, std::uint32_t(0)); // no rotations
}

// Two clips: one moves along x, the other does not move at all.
void LoadDoor(BFAnimatedXform& door)
{
    std::stringstream stream;
    door.WriteSettings(stream);
    WriteBytes(stream, std::uint32_t(2));
    WritePositions(stream, {{10, {1, 0, 0}}, {14, {9, 0, 0}}});
    WritePositions(stream, {});
    ASSERT_TRUE(door.ReadTrack(stream, 2));
    door.mTiming.anchor = 1;
}

} // namespace

TEST(BFAnimatedXform, PlaysTheSelectedClip)
{
    BFAnimatedXform door;
    LoadDoor(door);
    door.SelectClip(5); // no such clip
    door.SelectClip(0);
    EXPECT_EQ(door.GetLocal().position, BFVector3(1, 0, 0));
    door.Update(100);
    door.Update(101);
    EXPECT_EQ(door.GetWorld().position, BFVector3(3, 0, 0));
    float moving = 0, turning = 0;
    door.SampleAnimation(moving, turning, false);
    EXPECT_EQ(moving, 2);
    EXPECT_EQ(turning, 0);

    door.SelectClip(1);
    EXPECT_EQ(door.GetLocal().position, BFVector3());
    door.Update(102);
    EXPECT_EQ(door.GetLocal().position, BFVector3());
}

TEST(BFAnimatedXform, ReadsBackItsRecord)
{
    BFAnimatedXform door, read;
    LoadDoor(door);
    door.Update(0);
    std::stringstream stream;
    ASSERT_TRUE(door.WriteBinary(stream));
    ASSERT_TRUE(read.ReadBinary(stream));
    EXPECT_EQ(read.GetClipCount(), 2u);
    read.Update(2);
    EXPECT_EQ(read.GetLocal().position, BFVector3(5, 0, 0));

    std::string bytes = stream.str();
    bytes[bytes.size() - 4] = 2; // the current clip: out of range
    std::istringstream damaged(bytes);
    EXPECT_FALSE(BFAnimatedXform().ReadBinary(damaged));
}

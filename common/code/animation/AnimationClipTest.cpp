#include "common/code/animation/AnimationClip.h"

#include "common/code/core/BFBinaryStream.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

PositionKey Place(PositionKey::Type type, float time, const BFVector3& value)
{
    PositionKey key;
    key.type = type;
    key.time = time;
    key.value = value;
    return key;
}

RotationKey Turn(float time, const BFQuaternion& value)
{
    RotationKey key;
    key.time = time;
    key.value = value;
    return key;
}

// By way of a file, like all clips.
bool Read(AnimationClip& clip, const std::vector<PositionKey>& positions,
          const std::vector<RotationKey>& rotations)
{
    std::stringstream stream;
    WriteBytes(stream, std::uint32_t(positions.size()));
    for (const PositionKey& key : positions) {
        key.WriteBin(stream);
    }
    WriteBytes(stream, std::uint32_t(rotations.size()));
    for (const RotationKey& key : rotations) {
        key.WriteBin(stream);
    }
    return clip.ReadBin(stream);
}

} // namespace

TEST(AnimationClip, FillsTheWayBetweenPositions)
{
    constexpr auto kLine = PositionKey::kLine, kSpline = PositionKey::kSpline,
                   kNothing = PositionKey::kNothing;
    const struct {
        const char* name;
        PositionKey::Type type;
        float time;
        BFVector3 expected;
    } kCases[] = {
        {"before the first", kLine, -1, {0, 0, 0}}, {"line", kLine, 0.5f, {1, 0, 0}},
        {"at a key", kLine, 1, {2, 0, 0}},          {"after the last", kLine, 9, {2, 4, 0}},
        {"nothing", kNothing, 0.5f, {0, 0, 0}},     {"nothing at a key", kNothing, 1, {2, 0, 0}},
        {"spline at a key", kSpline, 1, {2, 0, 0}}, {"spline", kSpline, 1.5f, {2.125f, 1.75f, 0}},
    };
    for (const auto& c : kCases) {
        AnimationClip clip;
        ASSERT_TRUE(Read(
            clip, {Place(c.type, 0, {0, 0, 0}), Place(c.type, 1, {2, 0, 0}), Place(c.type, 2, {2, 4, 0})},
            {}));
        std::uint32_t found = 0;
        EXPECT_EQ(clip.positions.Evaluate(c.time, found), c.expected) << c.name;
        EXPECT_EQ(found, c.time >= 1 && c.time < 2 ? 1u : 0u) << c.name;
    }
}

TEST(AnimationClip, LastsAsLongAsBothTracks)
{
    AnimationClip clip;
    ASSERT_TRUE(Read(clip, {Place(PositionKey::kLine, 0, {}), Place(PositionKey::kLine, 2, {})},
                     {Turn(1, {0, 0, 0, 5}), Turn(3, {0, 0, 2, 0})}));
    EXPECT_EQ(clip.firstTime, 0);
    EXPECT_EQ(clip.lastTime, 3);
    EXPECT_NEAR(clip.rotations.GetKeys()[1].value.z, 1, 1e-5); // of unit length again
}

TEST(AnimationClip, RefusesKeysThatCannotBe)
{
    AnimationClip clip;
    EXPECT_FALSE(Read(clip, {Place(PositionKey::Type(2), 0, {})}, {}));
    EXPECT_FALSE(Read(clip, {}, {Turn(0, {0, 0, 0, 0})}));
    std::stringstream endless;
    WriteBytes(endless, 0xFFFFFFFFu);
    EXPECT_FALSE(clip.ReadBin(endless));
}

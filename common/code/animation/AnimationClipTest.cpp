#include "common/code/animation/AnimationClip.h"

#include "common/code/core/BFBinaryStream.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

using Key = AnimationKey;

Key Place(Key::Type type, float time, const BFVector3& position)
{
    return {.type = type, .time = time, .value = {position, {}}};
}

Key Turn(float time, const BFQuaternion& rotation)
{
    return {.type = Key::kTurn, .time = time, .value = {{}, rotation}};
}

// Writes and reads the clip, as reading prepares its keys.
bool Read(AnimationClip& clip, const std::vector<Key>& positions, const std::vector<Key>& rotations)
{
    std::stringstream stream;
    AnimationClip{0, 0, positions, rotations}.WriteBin(stream);
    return clip.ReadBin(stream);
}

} // namespace

TEST(AnimationClip, InterpolatesBetweenPositions)
{
    constexpr auto kLine = Key::kLine, kSpline = Key::kSpline, kNothing = Key::kPosition;
    const struct {
        const char* name;
        Key::Type type;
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
        EXPECT_EQ(clip.EvaluatePosition(c.time, found), c.expected) << c.name;
        EXPECT_EQ(found, c.time >= 1 && c.time < 2 ? 1u : 0u) << c.name;
    }
}

TEST(AnimationClip, CoversTheTimeRangeOfBothTracks)
{
    AnimationClip clip;
    ASSERT_TRUE(Read(clip, {Place(Key::kLine, 0, {}), Place(Key::kLine, 2, {})},
                     {Turn(1, {0, 0, 0, 5}), Turn(3, {0, 0, 2, 0})}));
    EXPECT_EQ(clip.firstTime, 0);
    EXPECT_EQ(clip.lastTime, 3);
    EXPECT_NEAR(clip.rotations[1].value.rotation.z, 1, 1e-5); // normalised
}

TEST(AnimationClip, RejectsInvalidKeys)
{
    AnimationClip clip;
    EXPECT_FALSE(Read(clip, {Place(Key::Type(2), 0, {})}, {}));
    EXPECT_FALSE(Read(clip, {}, {Turn(0, {0, 0, 0, 0})}));
    std::stringstream endless;
    WriteBytes(endless, 0xFFFFFFFFu);
    EXPECT_FALSE(clip.ReadBin(endless));
}

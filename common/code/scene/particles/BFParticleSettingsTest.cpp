/*
 * Checks the particle settings with small numbers that can be worked out by hand. Each test fills
 * in only the fields it needs and relies on the defaults for the rest, such as a frame period and
 * a frame aspect of 1. The evaluation tests run tables of cases through one settings object, so
 * the curve or mode of the last case stays set afterwards.
 */
#include "common/code/scene/particles/BFParticleSettings.h"
#include "common/code/core/BFBProperties.h"

#include <gmock/gmock.h>

using S = BFParticleSettings;

TEST(BFParticleSettings, ColoursFollowTheirKeys)
{
    S settings;
    settings.mMainColour = {0, 1, 0, 0.8f};
    settings.mBirthColour = {1, 0, 0, 0.4f};
    settings.mDeathColour = {0, 0, 1, 0};
    // Evenly spaced keys put the cases at 0.125, 0.375, 0.625 and 0.75 halfway through a blend. At
    // 0.125, alpha is half of 0.4 plus half of 0.8, which is 0.6.
    settings.mKeys = {{{0.25f, 0.25f}, {0.5f, 0.5f}, {0.75f, 0.75f}}};
    const struct {
        S::Curve curve;
        float life;
        BFColor expected;
    } kCases[] = {
        {S::kConstant, 0.5f, {0, 1, 0, 0.8f}},
        {S::kConstant, 0.75f, {0, 1, 0, 0.5f}},
        {S::kConstant, 1, {0, 1, 0, 0}},
        {S::kStayBetween, 0, {1, 0, 0, 0.4f}},
        {S::kStayBetween, 0.125f, {0.5f, 0.5f, 0, 0.6f}},
        {S::kStayBetween, 0.4f, {0, 1, 0, 0.8f}},
        {S::kStayBetween, 0.75f, {0, 0.5f, 0.5f, 0.4f}},
        {S::kPassThrough, 0.1f, {1, 0, 0, 0.4f}},
        {S::kPassThrough, 0.375f, {0.5f, 0.5f, 0, 0.6f}},
        {S::kPassThrough, 0.625f, {0, 0.5f, 0.5f, 0.4f}},
        {S::kPassThrough, 0.9f, {0, 0, 1, 0}},
    };
    for (const auto& c : kCases) {
        settings.mColourCurve = settings.mAlphaCurve = c.curve;
        // Life is a fraction, so it is multiplied by the lifetime of 4 to get an age.
        EXPECT_EQ(settings.EvaluateColour(4 * c.life, 4).ToARGB(), c.expected.ToARGB())
            << c.curve << ' ' << c.life;
    }
}

TEST(BFParticleSettings, SizesAndFramesFollowTheAge)
{
    S settings;
    settings.mGrowTime = 0.5f;
    settings.mShrinkTime = 1;
    EXPECT_EQ(settings.EvaluateSize(0.25f, 4, 2), 1);
    EXPECT_EQ(settings.EvaluateSize(2, 4, 2), 2);
    // A quarter of a second is left of a shrink time of 1, so the size is 2 * 0.25.
    EXPECT_EQ(settings.EvaluateSize(3.75f, 4, 2), 0.5f);

    settings.mFrameCount = 4;
    // With a period of 1, ages equal turns. In the second turn the modes part: 0.1 and 0.6 of it
    // give frames 0 and 2 when looping, 3 and 1 when mirrored, and the last frame for kOnce.
    const float ages[] = {0.1f, 0.6f, 1.1f, 1.6f};
    const struct {
        S::FrameMode mode;
        std::vector<int> frames;
    } kCases[] = {{S::kLoop, {0, 2, 0, 2}}, {S::kPingPong, {0, 2, 3, 1}}, {S::kOnce, {0, 2, 3, 3}}};
    for (const auto& c : kCases) {
        settings.mFrameMode = c.mode;
        std::vector<int> frames;
        for (const float age : ages) {
            frames.push_back(settings.EvaluateFrame(age));
        }
        EXPECT_EQ(frames, c.frames);
    }
    settings.mFramePeriod = 0; // from a damaged file
    // The mode is still kOnce, so the infinite number of turns counts as past the end and gives
    // frame 3.
    EXPECT_LT(settings.EvaluateFrame(1), 4);
}

TEST(BFParticleSettings, ReadsProperties)
{
    S settings;
    settings.mFixedFrame = 7;
    // The longer key comes first to show that the search for "numberOfFrames=" does not stop at
    // it. The aspect is empty because its line ends at once, and the 1 on the next line is not
    // read. The last value has no line break and runs to the end of the text.
    settings.mPropertyText = "numberOfFramesPerRow=4\nframeAspect=\n1\nnumberOfFrames=300 ";
    settings.ReadProperties();
    EXPECT_EQ(settings.mFramesPerRow, 4);
    EXPECT_EQ(settings.mFrameCount, 44); // the low byte
    EXPECT_EQ(settings.mFrameAspect, 0);
    EXPECT_EQ(settings.mFixedFrame, 7);
}

TEST(BFParticleSettings, SpreadsAcrossTheDirection)
{
    S settings;
    settings.SetEmissionDirection({0, 0, 5});
    EXPECT_EQ(settings.mDirection, BFVector3(0, 0, 1));
    EXPECT_EQ(settings.mSpreadU, BFVector3(1, 0, 0));
    EXPECT_EQ(settings.mSpreadV, BFVector3(0, 1, 0));
    settings.SetEmissionDirection({0, 0, -1}); // the largest component counts, not the largest magnitude
    // The zeros of x and y tie above -1, which leads to the last branch.
    EXPECT_EQ(settings.mSpreadU, BFVector3(0, 0, 1));
    EXPECT_EQ(settings.mSpreadV, BFVector3(1, 0, 0));
}

TEST(BFParticleSettings, TakesFramesFromTheImageProperties)
{
    BFBProperties image;
    image.mFlags[BFBProperties::kIsAnimated] = true;
    image.mFramePeriod = 3;
    image.mAnimationMode = S::kOnce;
    S settings;
    settings.mFrameCount = 16;
    settings.mFramesPerRow = 4;
    settings.UseImage(image, 256, 128);
    // The height is 256 / 128 * 0.25 / 1 = 0.5.
    EXPECT_EQ(settings.mFrameSize, BFVector2(0.25f, 0.5f));
    EXPECT_EQ(settings.mFramePeriod, 3);
    EXPECT_EQ(settings.mFrameMode, S::kOnce);
    // One missing count is enough to clear the other, here 16.
    settings.mFramesPerRow = 0;
    settings.UseImage(image, 256, 128);
    EXPECT_EQ(settings.mFrameCount, 0);
}

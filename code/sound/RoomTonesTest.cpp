#include "code/sound/RoomTones.h"

#include "code/sound/SoundZones.h"
#include "common/code/sound/TestSound.h"

#include <gtest/gtest.h>

namespace {

constexpr const char* kEvents = R"(
    <Bank Name="Tones" IsStream="true" BankMode="1">
        <Event Name="wind" ID="65536" Looping="true"><Resource/></Event>
        <Event Name="hum" ID="65537" Looping="true"><Resource/></Event>
    </Bank>)";

class RoomTonesTest : public testing::Test {
protected:
    RoomTonesTest()
    {
        snd::probe::WriteBank("data/audio/wind.fsb", {{.hertz = 300}});
        snd::probe::WriteBank("data/audio/hum.fsb", {{.hertz = 500}});
        mSound.Start();
    }
    float Hear(const SoundMix& mix, int frames)
    {
        mTones.Update(mix);
        mSound.Listen(frames);
        return mSound.Level();
    }

    TestSound mSound{kEvents};
    RoomTones mTones;
    const SoundZone mYard{.box = {}, .tone = "wind"}, mStreet = mYard, mHall{.box = {}, .tone = "hum"};
};

TEST_F(RoomTonesTest, SharedToneContinuesBetweenZones)
{
    const float alone = Hear({.here = &mYard}, 14);
    EXPECT_GT(alone, 0.1f);
    EXPECT_NEAR(Hear({&mYard, &mStreet, 0, 1, 1}, 4), alone, 0.01f);
    EXPECT_EQ(Hear({&mYard, &mHall, 0, 0, 0}, 4), 0);
}

TEST_F(RoomTonesTest, TonesFadeSlowlyWhenComingFromOutside)
{
    const float alone = Hear({.here = &mYard, .isOutside = true}, 14);
    EXPECT_NEAR(Hear({.here = &mHall}, 5), std::hypot(alone / 2, alone / 2), 0.05f);
    EXPECT_NEAR(Hear({.here = &mYard}, 5), alone, 0.01f);
}

TEST_F(RoomTonesTest, VolumeOptionAppliesAtOnce)
{
    mSound.mOptions.mAudio.mSfxVolume = 0;
    EXPECT_EQ(Hear({.here = &mYard}, 14), 0);
    mSound.mOptions.mAudio.mSfxVolume = 10;
    SndMgr::Get()->ApplyAudioOptions();
    EXPECT_GT(Hear({.here = &mYard}, 2), 0.1f);
}

TEST_F(RoomTonesTest, DamagedFileIsNotRetriedInTheSameZone)
{
    const std::string good = TestFolder::Read("data/audio/wind.fsb");
    TestFolder::Write("data/audio/wind.fsb", "damaged");
    EXPECT_EQ(Hear({.here = &mYard}, 4), 0);
    TestFolder::Write("data/audio/wind.fsb", good);
    EXPECT_EQ(Hear({.here = &mYard}, 14), 0);
    Hear({.here = &mHall}, 1);
    EXPECT_GT(Hear({.here = &mYard}, 14), 0.1f);
}

} // namespace

#include "code/sound/SoundZones.h"

#include "code/sound/RoomEcho.h"
#include "common/code/core/BFBinaryExchange.h"
#include "common/code/core/records/TestLog.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

// Two rooms with a transition across their door, and a third one that overlaps the second.
class SoundZonesTest : public testing::Test {
protected:
    SoundZonesTest()
    {
        mZones.Load({{{{0, 0, 0}, {10, 10, 4}}, "yard", 1},
                     {{{10, 0, 0}, {20, 10, 4}}, "hall", 2},
                     {{{9, 4, 0}, {11, 6, 4}}, "", 0, true},
                     {{{17, 0, 0}, {30, 10, 4}}, "store", 3}});
    }
    SoundZones mZones;
};

TEST_F(SoundZonesTest, TonesFadeIntoEachOther)
{
    const struct {
        const char* name;
        BFVector3 listener;
        const char *here, *other;
        float hereTone, otherTone, otherEcho;
    } cases[] = {
        {"one zone", {5, 5, 2}, "yard", "", 1, 0, 0},
        {"begin of the door", {9, 5, 2}, "yard", "hall", 1, 0, 0},
        {"half-way to its middle", {9.5f, 5, 2}, "yard", "hall", 1, 0.25f, 0.25f},
        {"just before the middle", {9.999f, 5, 2}, "yard", "hall", 1, 0.999f, 0.4995f},
        {"just behind it", {10.001f, 5, 2}, "hall", "yard", 1, 0.999f, 0.4995f},
        {"the hall", {13, 5, 2}, "hall", "", 1, 0, 0},
        {"a bit into the store", {18, 5, 2}, "hall", "store", 0.5f, 0.5f, 0.5f},
        {"deep in it", {19.5f, 5, 2}, "hall", "store", 0, 1, 1},
        {"only in the store", {25, 5, 2}, "store", "", 1, 0, 0},
        {"back where both are", {19, 5, 2}, "store", "hall", 0.5f, 0.5f, 0.5f},
        {"outside the last tone stays", {50, 50, 2}, "store", "hall", 0.5f, 0.5f, 0.5f},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const SoundMix& mix = mZones.Mix(c.listener);
        ASSERT_TRUE(mix.here);
        EXPECT_EQ(mix.here->tone, c.here);
        EXPECT_EQ(mix.other ? mix.other->tone : "", c.other);
        EXPECT_NEAR(mix.hereTone, c.hereTone, 0.01f);
        EXPECT_NEAR(mix.otherTone, c.otherTone, 0.01f);
        EXPECT_NEAR(mix.otherEcho, c.otherEcho, 0.01f);
        EXPECT_EQ(mix.isOutside, c.listener.x == 50);
    }
}

TEST_F(SoundZonesTest, LastZoneSurvivesALoadOutsideAllZones)
{
    mZones.Mix({13, 5, 2});
    std::stringstream saved;
    BFBinaryExchange out(static_cast<std::ostream&>(saved)), in(static_cast<std::istream&>(saved));
    mZones.Exchange(out);
    SoundZones loaded;
    loaded.Exchange(in);
    loaded.Load({{{{0, 0, 0}, {10, 10, 4}}, "yard", 1}, {{{10, 0, 0}, {20, 10, 4}}, "hall", 2}});
    const SoundMix& mix = loaded.Mix({50, 50, 2});
    ASSERT_TRUE(mix.here);
    EXPECT_EQ(mix.here->tone, "hall");
}

TEST_F(SoundZonesTest, MapErrorsAreLoggedOnceAndHaveNoEffect)
{
    const TestLog log;
    const SoundZone bath{.box = {}, .tone = "bath", .reverb = 128};
    RoomEcho echo;
    echo.Update({.here = &bath}, 1);
    echo.Update({.here = &bath}, 1);
    mZones.Load({{{{0, 0, 0}, {9, 9, 9}}, "yard"},
                 {{{5, 0, 0}, {9, 9, 9}}, "hall"},
                 {{{8, 0, 0}, {9, 9, 9}}, "store"}});
    mZones.Mix({2, 2, 2});
    mZones.Mix({8.5f, 2, 2});
    EXPECT_EQ(mZones.Mix({8.6f, 2, 2}).here->tone, "yard");
    const std::string text = TestLog::Take();
    for (const std::string_view fault : {"currReverbID out of range!\n", "Too many sound zones!\n"}) {
        EXPECT_NE(text.find(fault), text.npos);
        EXPECT_EQ(text.find(fault), text.rfind(fault));
    }
}

} // namespace

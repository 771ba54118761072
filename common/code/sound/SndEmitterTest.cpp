#include "common/code/sound/ResidentSndEmitter.h"
#include "common/code/sound/TestSound.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

constexpr std::int32_t kShort = 0x10000, kRepeated = 0x10001, kLoop = 0x10002, kStopAndGo = 0x10003,
                       kOften = 0x10004;
constexpr const char* kEvents = R"(
    <Bank Name="World">
        <Event Name="short" ID="65536" Min="2" Max="50"><Resource Index="0"/></Event>
        <Event Name="repeated" ID="65537" Min="2" Max="50" RndDelayMin="1.15" RndDelayMax="1.16">
            <Resource Index="0"/></Event>
        <Event Name="loop" ID="65538" Min="2" Max="50" Looping="true"><Resource Index="0"/></Event>
        <Event Name="engine" ID="65539" Type="stopngo" Min="2" Max="2" Rolloff="2" Looping="true">
            <Resource Index="0"/><Resource Index="1"/></Event>
        <Event Name="often" ID="65540" Min="2" Max="50" RndDelayMax="0.1"><Resource Index="0"/></Event>
    </Bank>)";

class SndEmitterTest : public testing::Test {
protected:
    SndEmitterTest()
    {
        snd::probe::WriteBank("data/audio/world.fsb", {{.seconds = 0.3f}, {.hertz = 880, .seconds = 0.3f}});
        mSound.Start();
        mMgr = SndMgr::Get();
        mMgr->LoadBank("World", true, false);
        mMgr->UpdateListener({}, {1, 0, 0});
    }
    ResidentSndEmitter& Take(std::int32_t id)
    {
        ResidentSndEmitter* emitter = mMgr->GetResidentSndEmitterFromPool();
        emitter->SetSoundEvent(id);
        return *emitter;
    }
    // Returns for each half second whether anything is heard, as "#" or ".".
    std::string Hear(int halves)
    {
        std::string heard;
        for (int i = 0; i < halves; ++i) {
            heard += mSound.Level(5) > 0.05f ? '#' : '.';
        }
        return heard;
    }

    TestSound mSound{kEvents};
    SndMgr* mMgr = nullptr;
};

TEST_F(SndEmitterTest, LastingSoundsAreHeardWhenTheFocusReturns)
{
    const struct {
        std::int32_t id;
        std::string heard;
    } kCases[] = {{kLoop, "###"}, {kRepeated, "#..#"}, {kShort, "..."}};
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.id);
        PostToLocalSlot(kMsgWindowFocus, false);
        ResidentSndEmitter& emitter = Take(c.id);
        emitter.SetPosition({2, 0, 0});
        emitter.Play();
        EXPECT_EQ(Hear(3), "...");
        PostToLocalSlot(kMsgWindowFocus, true);
        EXPECT_EQ(Hear(int(c.heard.size())), c.heard);
        emitter.ReturnToPool();
    }
}

TEST_F(SndEmitterTest, PlaysWaitsAndRepeats)
{
    const struct {
        const char* name;
        std::int32_t id;
        std::uint16_t flags;
        float delay;
        std::string heard;
    } kCases[] = {
        {"at once", kShort, 0, 0, "#....."},
        {"later", kShort, 0, 1.04f, "..#..."},
        {"again and again", kRepeated, 0, 0, "#..#..#"},
        {"first a pause", kRepeated, SndEmitter::kRandomRepeat, 0.24f, "...#..#"},
        {"a loop", kLoop, 0, 0, "####"},
        {"unknown", 0x770000, 0, 0, ".."},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        ResidentSndEmitter& emitter = Take(c.id);
        emitter.Play();
        EXPECT_EQ(Hear(1), "."); // it has no position yet
        emitter.SetPosition({2, 0, 0});
        emitter.SetFlags(c.flags, true);
        emitter.PlayDelayed(c.delay);
        EXPECT_EQ(Hear(int(c.heard.size())), c.heard);
        emitter.ReturnToPool();
        EXPECT_EQ(Hear(1), ".");
    }
}

TEST_F(SndEmitterTest, SoundsOfOneEmitterNeverOverlap)
{
    const auto count = [this] { return mMgr->GetDevice()->GetStats().channels; };
    ResidentSndEmitter& often = Take(kOften);
    often.SetFlags(SndEmitter::kRandomRepeat, true);
    often.SetPosition({2, 0, 0});
    often.PlayDelayed(0.04f);
    mSound.Listen(20);
    EXPECT_LE(count(), 1);
    often.ReturnToPool();

    ResidentSndEmitter& loop = Take(kLoop);
    loop.SetPosition({2, 0, 0});
    loop.Play();
    loop.Play();
    EXPECT_EQ(count(), 1);
}

TEST_F(SndEmitterTest, FadesOutAndStops)
{
    ResidentSndEmitter& emitter = Take(kLoop);
    emitter.SetPosition({2, 0, 0});
    emitter.Play();
    mSound.Listen(2);
    emitter.FadeOut(2);
    mSound.Listen(10);
    EXPECT_NEAR(mSound.Level(), 0.15f, 0.03f);
    mSound.Listen(10);
    EXPECT_FALSE(emitter.IsActive());
    EXPECT_EQ(mSound.Level(), 0);
    emitter.PlayDelayed(0.5f);
    emitter.Stop();
    EXPECT_EQ(Hear(2), "..");
}

TEST_F(SndEmitterTest, IsSilentBehindClosedDoors)
{
    bool isOpen = false;
    mMgr->SetPropagation([&](SndEmitter& emitter) { emitter.SetHeard(isOpen ? 1 : 0); });
    ResidentSndEmitter& emitter = Take(kLoop);
    emitter.SetPosition({2, 0, 0});
    emitter.Play();
    EXPECT_EQ(Hear(1), ".");
    isOpen = true;
    mMgr->InvalidateEmitterPropagation();
    EXPECT_EQ(Hear(2), "##");
    isOpen = false;
    emitter.SetPosition({2.2f, 0, 0}); // too small a move to change anything
    EXPECT_EQ(Hear(1), "#");
    emitter.SetPosition({2.3f, 0, 0});
    mSound.Listen(1);
    EXPECT_EQ(Hear(1), ".");
}

TEST_F(SndEmitterTest, NewPartOfAnEngineSoundEndsTheOldOne)
{
    ResidentSndEmitter& emitter = Take(kLoop);
    emitter.SetPosition({0, 2, 0});
    emitter.Play();
    mSound.Listen(2);
    emitter.SetSoundEvent(kStopAndGo);
    emitter.Play();
    mSound.Listen(2);
    EXPECT_NEAR(snd::probe::Pitch(mSound.Listen(5), 0), 880, 0.5f);
    EXPECT_NEAR(emitter.GetRolloffDb(1), 0, 0.01f);
    EXPECT_NEAR(emitter.GetRolloffDb(24), -6.02f, 0.01f); // twice the near distance of such events
    EXPECT_EQ(emitter.GetRolloffDb(500), emitter.GetRolloffDb(120));
}

TEST_F(SndEmitterTest, ReturnsToItsPoolWhenItHasPlayed)
{
    ResidentSndEmitter& emitter = Take(kShort);
    emitter.SetFlags(SndEmitter::kAutoRelease, true);
    emitter.SetPosition({2, 0, 0});
    emitter.PlayDelayed(1.04f);
    EXPECT_EQ(Hear(4), "..#.");
    EXPECT_EQ(&Take(kShort), &emitter);

    MovingSndEmitter* bullet = mMgr->GetMovingSndEmitterFromPool();
    bullet->SetSoundEvent(kLoop);
    bullet->SetPosition({0, 15, 0});
    bullet->SetMovement({0, -1, 0}, 50);
    bullet->Play();
    mSound.Listen(1);
    const std::vector<float> left = mSound.Listen(1);
    mSound.Listen(3);
    const std::vector<float> right = mSound.Listen(1);
    EXPECT_GT(snd::probe::Level(left, 0), 10 * snd::probe::Level(left, 1));
    EXPECT_GT(snd::probe::Level(right, 1), 10 * snd::probe::Level(right, 0));
    bullet->Stop();
    mSound.Listen(1);
    EXPECT_EQ(mMgr->GetMovingSndEmitterFromPool(), bullet);

    mMgr->SetPropagation([](SndEmitter& emitter) { emitter.SetHeard(0); });
    bullet->SetSoundEvent(kLoop);
    bullet->SetPosition({0, 15, 0});
    bullet->Play();
    mSound.Listen(1);
    EXPECT_EQ(mMgr->GetMovingSndEmitterFromPool(), bullet); // although it was inaudible

    bullet->ReturnToPool();
    EXPECT_EQ(TestLog::Take(), "");
    bullet->ReturnToPool();
    EXPECT_THAT(TestLog::Take(), HasSubstr("Couldn't find MovingSndEmitter ["));
}

} // namespace

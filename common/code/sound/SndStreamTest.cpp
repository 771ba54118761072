/*
 * Plays generated tones through the sound manager and listens to the result, covering streams,
 * music, pauses, deafness and emitters. Recordings that a test must tell apart differ in pitch, so
 * Hear can identify what is audible. Delays and fades are given in seconds, while Listen counts
 * tenths of a second; a tone at full volume has a level of 0.3. The fixture writes the files,
 * starts the sound and then fetches the manager.
 */
#include "common/code/sound/StreamSndEmitter.h"
#include "common/code/sound/TestSound.h"

#include <gmock/gmock.h>
#include <thread>

namespace {

using testing::HasSubstr;

// The upper 16 bits of an ID are its bank: 65537 belongs to 65536, and 5636097 to 0x560000, the
// interface bank. The ringing at -90 dB comes out as volume 0, so it starts deafness without
// disturbing the measured tones. Index picks a recording within a file, so index 2 is beyond the
// two in the speech file.
constexpr const char* kEvents = R"(
    <Bank Name="Shell"><Event ID="5636097"><Resource Index="0"/></Event></Bank>
    <Bank Name="Music" IsStream="true" BankMode="1">
        <Event Name="music_shell" ID="65536" VolumeLine="1" Looping="true"><Resource/></Event>
        <Event Name="music_briefing" ID="65537" VolumeLine="1" Looping="true"><Resource/></Event>
        <Event Name="music_briefing_jazzed" ID="65538" VolumeLine="1" Looping="true"><Resource/></Event>
        <Event Name="music_actionwon" ID="65539" VolumeLine="1"><Resource/></Event>
        <Event Name="music_victory01" ID="65542" Looping="true"><Resource/></Event>
        <Event Name="music_victory02" ID="65543" Looping="true"><Resource/></Event>
        <Event Name="music_victory03" ID="65544" Looping="true"><Resource/></Event>
        <Event Name="missing" ID="65540"/>
        <Event Name="damaged" ID="65541"/>
    </Bank>
    <Bank Name="Speech" IsStream="true">
        <Event Name="hello" ID="131072" Min="2" Max="100"><Resource Index="1"/></Event>
        <Event Name="varnell_yes" ID="131073"><Resource Index="0"/></Event>
        <Event Name="nobody" ID="131074"><Resource Index="2"/></Event>
    </Bank>
    <Bank Name="World"><Event Name="tone" ID="196608"><Resource Index="0"/></Event></Bank>
    <Bank Name="Ears"><Event Name="ringing" ID="65546"><Resource Index="0" Volume="-90"/></Event></Bank>)";

class SndStreamTest : public testing::Test {
protected:
    SndStreamTest()
    {
        using snd::probe::WriteBank;
        WriteBank("data/audio/shell.fsb", {{.hertz = 200, .seconds = 3}});
        WriteBank("data/audio/music_shell.fsb", {{.hertz = 300, .seconds = 2}});
        WriteBank("data/audio/music_briefing.fsb", {{.hertz = 500, .seconds = 2}});
        WriteBank("data/audio/music_briefing_jazzed.fsb", {{.hertz = 600, .seconds = 2}});
        WriteBank("data/audio/music_actionwon.fsb", {{.hertz = 700, .seconds = 0.5f}});
        for (const char* const number : {"1", "2", "3"}) {
            // One pitch for all three, so that no test depends on which victory piece is played.
            WriteBank(std::string("data/audio/music_victory0") + number + ".fsb",
                      {{.hertz = 400, .seconds = 2}});
        }
        WriteBank("data/audio/speech.fsb", {{.hertz = 800, .seconds = 1}, {.hertz = 900, .seconds = 1}});
        WriteBank("data/audio/world.fsb", {{.hertz = 1000, .seconds = 20}});
        WriteBank("data/audio/ears.fsb", {{.seconds = 9}});
        TestFolder::Write("data/audio/damaged.fsb", std::string(2000, 'x'));
        mSound.Start(TestSound::kInShell);
        mMgr = SndMgr::Get();
    }

    // Returns the pitch, or 0 for silence, after giving a stream time to start.
    float Hear()
    {
        // Four steps are discarded and five measured, so each call moves the sound on by nine
        // steps, which tests with exact timing must count in.
        mSound.Listen(4);
        const std::vector<float> heard = mSound.Listen(5);
        return snd::probe::Level(heard, 0) > 0.01f ? std::round(snd::probe::Pitch(heard, 0)) : 0;
    }

    TestSound mSound{kEvents};
    SndMgr* mMgr = nullptr;
};

TEST_F(SndStreamTest, PlaysItsFileOrSubstream)
{
    const struct {
        const char* name;
        float pitch;
        const char* log;
    } kCases[] = {
        {"music_briefing", 500, ""},
        {"hello", 900, ""},
        {"varnell_yes", 800, ""},
        {"nobody", 0, "Trying to use an Invalid Substream [nobody], index 2, numSub 2\n"},
        {"missing", 0, "( missing ) has no file missing.fsb\n"},
        {"damaged", 0, "( damaged ) has a damaged file\n"},
        {"unknown", 0, "no event could be found for 'unknown'\n"},
        {"x", 0, ""},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        const SndStreamRef stream = mMgr->PlayStream(c.name);
        // Has to come before the log is read: the file is opened meanwhile, and errors in it may
        // appear only then.
        EXPECT_EQ(Hear(), c.pitch);
        EXPECT_THAT(TestLog::Take(), HasSubstr(c.log));
        EXPECT_EQ(stream && stream->mStream, c.pitch > 0);
        mMgr->StopStream(c.name);
        EXPECT_EQ(Hear(), 0);
    }
}

TEST_F(SndStreamTest, EndsUnlessItLoops)
{
    const SndStreamRef won = mMgr->PlayStream("music_actionwon");
    mSound.Listen(10);
    EXPECT_FALSE(won->mStream);
    mMgr->PlayStream("music_briefing");
    // The piece lasts two seconds, so hearing it after three proves that it loops.
    mSound.Listen(30);
    EXPECT_EQ(Hear(), 500);
}

TEST_F(SndStreamTest, WaitsForItsDelayAndForDeafnessToEnd)
{
    mMgr->PlayStream("hello", 2);
    // At 1.9 seconds the two-second delay still holds; Hear then measures from about 2.3 to 2.8
    // seconds, within the one-second recording.
    mSound.Listen(19);
    EXPECT_EQ(mSound.Level(), 0);
    EXPECT_EQ(Hear(), 900);

    // Deafness counts down only during play, so without this the voice line would wait on. The
    // bank must be loaded before StartDeafening, which needs the ringing to play.
    TestSound::SetGameType(TestSound::kPlaying);
    mMgr->LoadBank("Ears", true, true);
    mMgr->StartDeafening(2);
    mMgr->PlayStream("varnell_yes");
    mSound.Listen(18);
    EXPECT_EQ(mSound.Level(), 0);
    EXPECT_EQ(Hear(), 800);
}

TEST_F(SndStreamTest, StopsAtAnyTimeWhileOpening)
{
    for (const char* name : {"music_briefing", "hello", "damaged"}) {
        // Stops after zero to four steps catch the opening at different stages; without a fade,
        // mStream must be null at once.
        for (int frames = 0; frames < 5; ++frames) {
            const SndStreamRef stream = mMgr->PlayStream(name);
            mSound.Listen(frames);
            mMgr->StopStream(name, 0);
            EXPECT_FALSE(stream->mStream);
            mSound.Listen(1); // the sound dies away
            EXPECT_EQ(mSound.Level(), 0);
        }
    }
}

// A worker thread opens the files while a sound device plays.
TEST_F(SndStreamTest, StopsWhileAnotherThreadOpensIt)
{
    // SDL's dummy driver needs no sound hardware. It has to be chosen before Start opens the
    // device.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    mSound.Start(TestSound::kInShell, "device");
    mMgr = SndMgr::Get();
    ASSERT_TRUE(mMgr->IsUp());
    const char* const names[] = {"music_briefing", "hello", "varnell_yes", "damaged", "music_shell"};
    for (int i = 0; i < 300; ++i) {
        const char* name = names[std::size_t(i) % std::size(names)];
        mMgr->PlayStream(name);
        // The pause varies between 0 and 1499 microseconds, so the stop meets the worker at
        // changing moments. Nothing is asserted in the loop; the test passes if it ends without a
        // crash or hang.
        std::this_thread::sleep_for(std::chrono::microseconds(i * 37 % 1500));
        mMgr->Update();
        mMgr->StopStream(name, i % 3 == 0 ? 0.5f : 0);
    }
}

TEST_F(SndStreamTest, MusicFadesFromOnePieceToTheNext)
{
    mMgr->PlayMusic("music_shell", 0);
    EXPECT_TRUE(mMgr->IsShellMusicPlaying());
    EXPECT_EQ(Hear(), 300);
    mMgr->PlayMusic("music_shell", 1); // continues
    EXPECT_NEAR(mSound.Level(), 0.3f, 0.01f);

    mMgr->PlayMusic("music_briefing", 1);
    EXPECT_TRUE(mMgr->IsBriefingMusicPlaying());
    mSound.Listen(5);
    // Halfway through the fade, both pieces are at half of 0.3. Tones of different pitch add up as
    // powers, which gives about 0.21.
    EXPECT_NEAR(mSound.Level(), std::hypot(0.15f, 0.15f), 0.05f);
    mSound.Listen(6);
    EXPECT_NEAR(mSound.Level(), 0.3f, 0.01f);
    EXPECT_EQ(Hear(), 500);

    mMgr->StopMusic(1);
    // The music counts as inactive as soon as it starts to fade out, though it is still heard.
    EXPECT_FALSE(mMgr->IsMusicActive());
    mSound.Listen(5);
    EXPECT_NEAR(mSound.Level(), 0.15f, 0.05f);
    mSound.Listen(6);
    EXPECT_EQ(mSound.Level(), 0);

    mMgr->PlayMusic("music_shell", 0); // a start beyond the end of this short piece is ignored
    EXPECT_EQ(Hear(), 300);
    EXPECT_EQ(TestLog::Take(), "");
}

TEST_F(SndStreamTest, MenuMusicReplacesEndMusicThatIsStillOpening)
{
    mMgr->PlayEndMusic(true);
    mMgr->PlayMusic("music_shell", 0);
    EXPECT_EQ(Hear(), 300);
    EXPECT_NEAR(mSound.Level(), 0.3f, 0.01f);
}

TEST_F(SndStreamTest, PauseSilencesAllButMusic)
{
    TestSound::SetGameType(TestSound::kPlaying);
    mMgr->LoadBank("World", true, true);
    mMgr->PlaySound(196608);
    EXPECT_EQ(Hear(), 1000);

    BFClockMgr::Get()->Hold();
    mMgr->StartFadeOut();
    // The fade is reversed after one second, before any music has started.
    mSound.Listen(10);
    mMgr->StartFadeIn(); // reverses the fade
    mSound.Listen(12);
    EXPECT_FALSE(mMgr->IsMusicActive());
    EXPECT_EQ(Hear(), 1000);

    mMgr->LoadBank("Ears", true, true);
    mMgr->StartDeafening(2);
    mMgr->StartFadeOut();
    mSound.Listen(21);
    EXPECT_TRUE(mMgr->IsJazzedMusicPlaying());
    EXPECT_EQ(Hear(), 600);
    EXPECT_NEAR(mSound.Level(), 0.3f, 0.01f); // deafness doesn't affect menu music
    mMgr->EndDeafening(true);
    mMgr->PlayInterfaceSound(11); // interface sounds are heard, too
    mSound.Listen(1);
    EXPECT_NEAR(mSound.Level(), std::hypot(0.3f, 0.3f), 0.02f);
    // Lets the three-second interface tone end, so that only the world's tone is left to hear.
    mSound.Listen(30);

    BFClockMgr::Get()->Unhold();
    mMgr->StartFadeIn();
    mSound.Listen(32);
    EXPECT_EQ(Hear(), 1000);
    EXPECT_NEAR(mSound.Level(), 0.3f, 0.01f);
}

TEST_F(SndStreamTest, EmittersGiveStreamsAPosition)
{
    TestSound::SetGameType(TestSound::kPlaying);
    for (const bool in3D : {true, false}) {
        mMgr->UpdateListener({}, {1, 0, 0});
        StreamSndEmitter* emitter = mMgr->GetStreamSndEmitterFromPool();
        emitter->SetStream("hello");
        emitter->SetFlags(SndEmitter::kIn3D, in3D);
        emitter->SetPosition({0, -4, 0}); // on the right, twice the near distance
        emitter->Play();
        // Only seven steps pass until the last measurement, so the one-second recording is still
        // playing.
        mSound.Listen(3);
        const std::vector<float> heard = mSound.Listen(2);
        // Without 3D both sides get 0.3 * 2 / 4 = 0.15. The move below doubles the distance to 8,
        // which halves the levels.
        EXPECT_NEAR(snd::probe::Level(heard, 0), in3D ? 0 : 0.15f, 0.01f);
        EXPECT_NEAR(snd::probe::Level(heard, 1), in3D ? 0.25f : 0.15f, 0.01f);
        mMgr->UpdateListener({0, 4, 0}, {1, 0, 0});
        mSound.Listen(1);
        EXPECT_NEAR(snd::probe::Level(mSound.Listen(1), 1), in3D ? 0.125f : 0.075f, 0.01f);
        emitter->ReturnToPool();
        mSound.Listen(1);
        EXPECT_EQ(mSound.Level(), 0);
    }
}

} // namespace

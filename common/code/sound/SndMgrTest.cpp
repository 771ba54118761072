#include "common/code/core/BFBinaryExchange.h"
#include "common/code/sound/ResidentSndEmitter.h"
#include "common/code/sound/TestSound.h"

#include <functional>
#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

constexpr std::int32_t kTone = 0x10001, kFaint = 0x10002, kGrenade = 0x10003, kRadio = 0x10004;
constexpr std::int32_t kShort = 0x10006, kNever = 0x10007, kHuge = 0x10008, kOwnSound = 0x5B0000;
constexpr std::int32_t kRinging = 0x1000A;
constexpr const char* kEvents = R"(
    <Bank Name="World">
        <Event Name="tone" ID="65537" Min="2" Max="100"><Resource Index="0"/></Event>
        <Event Name="faint" ID="65538" Min="2" Max="100"><Resource Index="0" Volume="-6"/></Event>
        <Event Name="frag_1" ID="65539" Min="2" Max="100"><Resource Index="0" Volume="6"/></Event>
        <Event Name="radio" ID="65540" VolumeLine="2"><Resource Index="0"/></Event>
        <Event Name="huge" ID="65544"><Resource Index="0" Volume="32767"/></Event>
        <Event Name="short" ID="65542" Min="2" Max="100"><Resource Index="1"/></Event>
        <Event Name="never" ID="65543" PercentChance="0"><Resource Index="0"/></Event>
        <Event Name="ringing" ID="65546"><Resource Index="2"/></Event>
    </Bank>
    <Bank Name="Shell"><Event ID="5636096"><Resource Index="0"/></Event>
                       <Event ID="5636100"><Resource Index="1"/></Event></Bank>
    <Bank Name="Weapons_mono"><Event Name="w_m_1" ID="5963776" Min="2" Max="100"><Resource Index="0"/></Event>
    </Bank>)";

class SndMgrTest : public testing::Test {
protected:
    SndMgrTest()
    {
        snd::probe::WriteBank(
            "data/audio/world.fsb",
            {{.hertz = 440, .seconds = 5}, {.hertz = 440, .seconds = 0.25f}, {.hertz = 880}});
        snd::probe::WriteBank("data/audio/shell.fsb",
                              {{.hertz = 440, .seconds = 2}, {.hertz = 880, .seconds = 2}});
        snd::probe::WriteBank("data/audio/weapons_mono.fsb", {{.hertz = 440, .seconds = 2}});
        Start();
    }
    void Start(const char* driver = "manual")
    {
        mSound.Start(TestSound::kPlaying, driver);
        SndMgr::Get()->LoadBank("World", true, false);
        SndMgr::Get()->UpdateListener({}, {1, 0, 0});
    }
    static ResidentSndEmitter& Play(std::int32_t id, const BFVector3& position, std::uint16_t flags = 0)
    {
        ResidentSndEmitter* emitter = SndMgr::Get()->GetResidentSndEmitterFromPool();
        emitter->SetSoundEvent(id);
        emitter->SetPosition(position);
        emitter->SetFlags(flags, true);
        emitter->Play();
        return *emitter;
    }

    TestSound mSound{kEvents};
};

TEST_F(SndMgrTest, SoundsFollowTheirEventsAndPositions)
{
    const struct {
        const char* name;
        std::function<void(BFAudioOptions&)> play;
        float left, right; // as shares of the recording
    } kCases[] = {
        {"flat", [](auto&) { SndMgr::Get()->PlaySound(kTone); }, 0.6f, 0.6f},
        {"no louder than recorded", [](auto&) { SndMgr::Get()->PlaySound(kHuge); }, 0.6f, 0.6f},
        {"panned", [](auto&) { SndMgr::Get()->PlaySound(kTone, {.pan = 0}); }, 1, 0},
        {"6 dB fainter", [](auto&) { SndMgr::Get()->PlaySound(kFaint); }, 0.3f, 0.3f},
        {"effects follow the master volume twice",
         [](auto& options) {
             options.mMasterVolume = 5;
             SndMgr::Get()->ApplyAudioOptions();
             SndMgr::Get()->PlaySound(kTone);
         },
         0.15f, 0.15f},
        {"the radio has a volume of its own",
         [](auto& options) {
             options.mSfxVolume = 0;
             options.mRadioVolume = 5;
             SndMgr::Get()->ApplyAudioOptions();
             SndMgr::Get()->PlaySound(kRadio);
         },
         0.3f, 0.3f},
        {"at the right, twice the near distance", [](auto&) { Play(kTone, {0, -4, 0}); }, 0, 0.5f},
        {"the listener has turned around",
         [](auto&) {
             Play(kTone, {0, -4, 0});
             SndMgr::Get()->UpdateListener({}, {-1, 0, 0});
         },
         0.5f, 0},
        {"moved", [](auto&) { Play(kTone, {0, -4, 0}).SetPosition({0, 8, 0}); }, 0.25f, 0},
        {"a grenade is no louder than recorded", [](auto&) { Play(kGrenade, {0, -4, 0}); }, 0, 0.5f},
        {"behind a door",
         [](auto&) {
             SndMgr::Get()->SetPropagation(
                 [](SndEmitter& emitter) { emitter.SetHeard(0.5f, BFVector3{0, 4, 0}); });
             Play(kTone, {0, -4, 0});
         },
         0.25f, 0},
        {"the player's own weapon",
         [](auto&) {
             SndMgr::Get()->LoadBank("Weapons_mono_2D", true, true);
             Play(kOwnSound, {0, -40, 0});
         },
         0.6f, 0.6f},
        {"not loaded", [](auto&) { Play(kOwnSound, {0, -4, 0}); }, 0, 0},
        {"unknown", [](auto&) { Play(0x770000, {0, -4, 0}); }, 0, 0},
        {"never by chance", [](auto&) { SndMgr::Get()->PlaySound(kNever); }, 0, 0},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        BFAudioOptions& options = mSound.mOptions.mAudio;
        options = {};
        options.mMasterVolume = 10;
        Start();
        c.play(options);
        mSound.Listen(2);
        const std::vector<float> heard = mSound.Listen(5);
        EXPECT_NEAR(snd::probe::Level(heard, 0) / 0.5f, c.left, 0.01f);
        EXPECT_NEAR(snd::probe::Level(heard, 1) / 0.5f, c.right, 0.01f);
        EXPECT_NEAR(snd::probe::Pitch(heard, c.left > c.right ? 0 : 1), c.left + c.right > 0 ? 440 : 0, 0.2f);
    }
}

TEST_F(SndMgrTest, InterfaceSoundsOnlyPlayInTheShellAndInMissions)
{
    const struct {
        std::uint8_t gameType;
        int kind;
        bool on;
        int level;
        float heard;
    } kCases[] = {
        {3, 1, true, 255, 0.6f}, {7, 1, true, 255, 0.6f}, {3, 1, true, 128, 0.3f}, {5, 1, true, 255, 0},
        {3, 10, true, 255, 0},   {3, 99, true, 255, 0},   {3, 1, false, 255, 0}, // no event for "off" here
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.kind);
        mSound.Start(c.gameType);
        SndMgr::Get()->PlayInterfaceSound(c.kind, c.on, c.level);
        mSound.Listen(2);
        const std::vector<float> heard = mSound.Listen(5);
        EXPECT_NEAR(snd::probe::Level(heard, 0) / 0.5f, c.heard, 0.01f);
        EXPECT_NEAR(snd::probe::Pitch(heard, 0), c.heard > 0 ? 880 : 0, 0.2f);
    }
}

TEST_F(SndMgrTest, DamagedAndMissingBanksAreReportedAndSilent)
{
    TestLog::Take();
    const auto load = [](const char* name) {
        SndMgr::Get()->LoadBank(name, true, false);
        return TestLog::Take();
    };
    EXPECT_THAT(load("World"), HasSubstr("( World) is already loaded! Not loading.\n"));
    EXPECT_THAT(load("Doors"), HasSubstr("( Doors ) couldn't find the bank in the list of banks\n"));

    SndMgr::Get()->UnLoadBank("World");
    TestFolder::Write("data/audio/world.fsb", TestFolder::Read("data/audio/world.fsb").substr(0, 5000));
    EXPECT_THAT(load("World"),
                AllOf(HasSubstr("( World ) could not load. Error: "), HasSubstr("world.fsb\n")));
    std::filesystem::remove("data/audio/world.fsb");
    EXPECT_THAT(load("World"), HasSubstr("( World ) could not load. Error: "));
    SndMgr::Get()->PlaySound(kTone);
    EXPECT_EQ(mSound.Level(3), 0);
}

TEST_F(SndMgrTest, BanksAreKeptForTheNextMission)
{
    const auto endMission = [] {
        PostToLocalSlot(kMsgResetMission, false, false);
        TestSound::Listen(1); // the last tone dies away
    };
    const auto hear = [](const char* bank) {
        SndMgr::Get()->LoadBank(bank, true, false);
        SndMgr::Get()->PlaySound(kTone);
        return TestSound::Level(3);
    };
    std::filesystem::remove("data/audio/world.fsb");
    endMission();
    EXPECT_EQ(hear("Weapons_mono"), 0);
    EXPECT_GT(hear("World"), 0);
    endMission();
    TestSound::SetGameType(TestSound::kInShell);
    TestSound::SetGameType(TestSound::kPlaying);
    EXPECT_EQ(hear("World"), 0); // the bank was released
}

TEST_F(SndMgrTest, IgnoresAllRequestsWithoutSound)
{
    for (const char* driver : {"manual", "no such card"}) {
        mSound.mOptions.mAudio.mDisableSound = driver == std::string("manual");
        mSound.Start(TestSound::kPlaying, driver);
        SndMgr& sound = *SndMgr::Get();
        EXPECT_FALSE(sound.IsInitialized());
        EXPECT_EQ(sound.GetResidentSndEmitterFromPool(), nullptr);
        EXPECT_EQ(sound.PlaySound(kTone), nullptr);
        EXPECT_EQ(sound.PlayStream("music_shell"), nullptr);
        sound.PlayMusic("music_shell", 1);
        sound.StopMusic(1);
        sound.PlayInterfaceSound(1);
        sound.PlayLFE(kTone);
        sound.StartDeafening(2);
        sound.EndDeafening(false);
        sound.StartFadeOut();
        sound.LoadBank("World", true, false);
        sound.UpdateListener({}, {1, 0, 0});
        sound.ApplyAudioOptions();
        sound.InvalidateEmitterPropagation();
        sound.Update();
        sound.Release();
    }
}

TEST_F(SndMgrTest, NothingIsHeardWhileAnotherWindowHasTheFocus)
{
    const auto focus = [](bool focused) { PostToLocalSlot(kMsgWindowFocus, focused); };
    SndMgr::Get()->PlaySound(kTone);
    focus(false);
    mSound.Listen(1);
    EXPECT_EQ(SndMgr::Get()->PlaySound(kTone), nullptr);
    EXPECT_EQ(mSound.Level(), 0);
    focus(true);
    mSound.Listen(2);
    EXPECT_NEAR(mSound.Level(), 0.3f, 0.01f);
}

TEST_F(SndMgrTest, DeafnessMufflesAllButTheRinging)
{
    SndMgr::Get()->PlaySound(kTone);
    Play(kTone, {0, -4, 0});
    SndMgr::Get()->StartDeafening(3);
    mSound.Listen(1);
    // The ringing (880 Hz) is as loud as ever and dies away later.
    EXPECT_NEAR(mSound.Level(), std::hypot(0.3f * 0.5f, 0.3f), 0.02f);
    mSound.Listen(28);
    SndMgr::Get()->PlaySound(kRinging)->mFade.TurnOut(0.1f);
    mSound.Listen(2);
    EXPECT_NEAR(mSound.Level(), 0.3f, 0.01f);
}

TEST_F(SndMgrTest, DeafnessContinuesInALoadedGame)
{
    constexpr std::uint8_t kLoading = 5;
    const SndMgr& sound = *SndMgr::Get();
    TestSound::Listen(1);
    SndMgr::Get()->StartDeafening(3);
    std::stringstream saved;
    BFBinaryExchange out(static_cast<std::ostream&>(saved)), in(static_cast<std::istream&>(saved));
    SndMgr::Get()->ExchangeDeafness(out);
    TestSound::SetGameType(kLoading);
    TestSound::Listen(1);
    EXPECT_FALSE(sound.IsDeafened());
    SndMgr::Get()->ExchangeDeafness(in);
    TestSound::Listen(50); // however long loading takes
    TestSound::SetGameType(TestSound::kPlaying);
    TestSound::Listen(25);
    EXPECT_TRUE(sound.IsDeafened());
    TestSound::Listen(10);
    EXPECT_FALSE(sound.IsDeafened());
}

TEST_F(SndMgrTest, NewBlastReplacesTheRingingOfTheLast)
{
    SndMgr::Get()->StartDeafening(0.3f);
    mSound.Listen(4);
    EXPECT_FALSE(SndMgr::Get()->IsDeafened());
    SndMgr::Get()->StartDeafening(0.3f);
    EXPECT_EQ(SndMgr::Get()->GetDevice()->GetStats().channels, 1);
}

TEST_F(SndMgrTest, RumbleUsesTheLowFrequencySpeakerAndItsOwnRate)
{
    Start("manual 5.1");
    SndMgr::Get()->PlayLFE(kShort); // 11025 samples, played at 12000 a second
    const auto listen = [](float seconds) {
        SndMgr::Get()->Update();
        const std::vector<float> heard = snd::probe::Listen(*SndMgr::Get()->GetDevice(), seconds, 6);
        EXPECT_EQ(snd::probe::Level(heard, 0, 6), 0);
        return snd::probe::Level(heard, 3, 6);
    };
    EXPECT_GT(listen(0.9f), 0.1f);
    listen(0.1f);
    EXPECT_EQ(listen(0.1f), 0);

    mSound.mOptions.mAudio.mSoundQuality = 0;
    SndMgr::Get()->PlayLFE(kShort);
    EXPECT_EQ(listen(0.1f), 0);
}

} // namespace

#include "platform/os/TestAwait.h"
#include "platform/os/TestFolder.h"
#include "platform/sound/SoundProbe.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <sys/stat.h>
#include <thread>

using namespace snd;

namespace {

constexpr int kMono = 0;
constexpr int kStereo = 1;
constexpr int kShort = 2;

class SoundDevice : public testing::Test {
protected:
    SoundDevice()
    {
        probe::WriteBank(mPath, {{.hertz = 440, .seconds = 3},
                                 {.hertz = 440, .seconds = 2, .level = 0.25f, .right = 0.5f},
                                 {.hertz = 1000, .seconds = 0.1f}});
    }

    TestFolder mFolder;
    const std::string mPath = "sounds.fsb";
    std::unique_ptr<Device> mDevice = Device::Open("manual", 2);
};

struct Case {
    const char* name;
    std::uint32_t mode;
    int sample;
    std::function<void(Device&, int channel)> setUp;
    float left, right, pitch; // levels relative to 0.5
};

const Case kCases[] = {
    {"flat", Soft2D, kMono, [](Device&, int) {}, 0.6f, 0.6f, 440},
    {"panned left", Soft2D, kMono, [](Device& d, int c) { d.SetPan(c, 0); }, 1, 0, 440},
    {"stereo as recorded", Soft2D, kStereo, [](Device&, int) {}, 0.5f, 1, 440},
    {"a flat sound has no place", Hard2D, kMono, [](Device& d, int c) { d.SetPosition(c, {9, 0, 0}); }, 0.6f,
     0.6f, 440},
    {"stereo in the world is mixed", Soft3D, kStereo, [](Device& d, int c) { d.SetPosition(c, {0, 0, 1}); },
     0.45f, 0.45f, 440},
    {"at the right, twice the near distance", Hard3D, kMono,
     [](Device& d, int c) {
         d.SetDistances(c, 5, 100);
         d.SetPosition(c, {10, 0, 0});
     },
     0, 0.5f, 440},
    {"no fainter beyond the far distance", Hard3D, kMono,
     [](Device& d, int c) {
         d.SetDistances(c, 5, 10);
         d.SetPosition(c, {1000, 0, 0});
     },
     0, 0.5f, 440},
    {"the listener turns around", Hard3D, kMono,
     [](Device& d, int c) {
         d.SetPosition(c, {11, 0, 10});
         d.SetListener(0, 1, {10, 0, 10}, {0, 0, -1}, {0, 1, 0});
         d.Update();
     },
     1, 0, 440},
    {"the nearer of two listeners counts", Hard3D, kMono,
     [](Device& d, int c) {
         d.SetPosition(c, {102, 0, 0});
         d.SetListener(1, 2, {100, 0, 0}, {0, 0, 1}, {0, 1, 0});
         d.Update();
     },
     0, 0.5f, 440},
    {"volume under a lower master", Soft2D, kMono,
     [](Device& d, int c) {
         d.SetVolume(c, 128);
         d.SetMasterVolume(64);
     },
     0.0756f, 0.0756f, 440},
    {"absolute volume", Soft2D, kMono,
     [](Device& d, int c) {
         d.SetMasterVolume(0);
         d.SetVolume(c, 128, true);
     },
     0.301f, 0.301f, 440},
    {"an octave up", Soft2D, kMono, [](Device& d, int c) { d.SetFrequency(c, 2 * d.GetFrequency(c)); }, 0.6f,
     0.6f, 880},
    {"looped without a gap", Soft2D, kShort, [](Device& d, int c) { d.SetLoop(c, true); }, 0.6f, 0.6f, 1000},
    {"ended", Soft2D, kShort, [](Device&, int) {}, 0, 0, 0},
    {"started at its end", Soft2D, kMono, [](Device& d, int c) { d.SetOffset(c, 132200); }, 0, 0, 0},
    {"behind a wall", Hard3D, kMono,
     [](Device& d, int c) { d.SetReverb(c, {.occlusion = -1000, .occlusionLFRatio = 1}); }, 0.19f, 0.19f,
     440},
    {"paused", Soft2D, kMono, [](Device& d, int) { d.SetPaused(kAllChannels, true); }, 0, 0, 0},
};

TEST_F(SoundDevice, ChannelSettingsAreAudible)
{
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        mDevice.reset();
        mDevice = Device::Open("manual", 1);
        const std::unique_ptr<Bank> bank = mDevice->LoadBank(mPath, c.mode, nullptr);
        const int channel = mDevice->Play(*bank->GetSample(c.sample));
        mDevice->SetPaused(channel, false);
        c.setUp(*mDevice, channel);
        EXPECT_EQ(mDevice->GetError(), "");
        probe::Listen(*mDevice, 0.15f);
        const std::vector<float> heard = probe::Listen(*mDevice, 1);
        EXPECT_NEAR(probe::Level(heard, 0) / 0.5f, c.left, 0.01f);
        EXPECT_NEAR(probe::Level(heard, 1) / 0.5f, c.right, 0.01f);
        EXPECT_NEAR(probe::Pitch(heard, c.left > c.right ? 0 : 1), c.pitch, 0.2f);
        EXPECT_EQ(mDevice->IsPlaying(channel), c.pitch > 0 || c.name == std::string("paused"));
    }
}

TEST_F(SoundDevice, PauseAndStopDoNotClick)
{
    const std::unique_ptr<Bank> bank = mDevice->LoadBank(mPath, Soft2D, nullptr);
    const int channel = mDevice->Play(*bank->GetSample(kMono));
    std::vector<float> heard;
    const auto listen = [&] {
        mDevice->Update();
        const std::vector<float> block = probe::Listen(*mDevice, 0.10057f); // ends at the peak of a wave
        heard.insert(heard.end(), block.begin(), block.end());
        return probe::Level(block, 0);
    };
    for (const bool paused : {false, true, true, false}) {
        mDevice->SetPaused(channel, paused);
        listen();
    }
    mDevice->Stop(channel);
    listen();
    EXPECT_EQ(listen(), 0);
    float step = 0;
    for (std::size_t i = 2; i < heard.size(); ++i) {
        step = std::max(step, std::abs(heard[i] - heard[i - 2]));
    }
    EXPECT_LT(step, 0.03f); // the tone's own steps are 0.02
}

TEST_F(SoundDevice, SoundThatEndsMidWaveDoesNotRingOn)
{
    probe::WriteBank(mPath, {{.seconds = 0.1006f}});
    const std::unique_ptr<Bank> bank = mDevice->LoadBank(mPath, Soft2D, nullptr);
    const std::unique_ptr<Stream> stream = mDevice->OpenStream(mPath, Hard2D);
    for (const int channel : {mDevice->Play(*bank->GetSample(0)), mDevice->Play(*stream)}) {
        mDevice->SetPaused(channel, false);
        EXPECT_GT(probe::Level(probe::Listen(*mDevice, 0.101f), 0), 0.2f);
        EXPECT_EQ(probe::Level(probe::Listen(*mDevice, 0.1f), 0), 0);
    }
}

TEST_F(SoundDevice, EmptyLoopEndsAtOnce)
{
    probe::WriteBank(mPath, {{.seconds = 0}});
    const std::unique_ptr<Bank> bank = mDevice->LoadBank(mPath, Soft2D, nullptr);
    const int channel = mDevice->Play(*bank->GetSample(0));
    mDevice->SetLoop(channel, true);
    mDevice->SetPaused(channel, false);
    EXPECT_FALSE(mDevice->IsPlaying(channel));
}

TEST_F(SoundDevice, HeadphonesAlsoReachTheFarEar)
{
    const std::unique_ptr<Bank> bank = mDevice->LoadBank(mPath, Hard3D, nullptr);
    const int channel = mDevice->Play(*bank->GetSample(kMono));
    mDevice->SetPosition(channel, {3, 0, 0});
    mDevice->SetPaused(channel, false);
    const auto listen = [this](Speakers speakers) {
        mDevice->SetSpeakers(speakers);
        probe::Listen(*mDevice, 0.15f);
        return probe::Level(probe::Listen(*mDevice, 0.2f), 0);
    };
    EXPECT_LT(listen(Speakers::Stereo), 0.01f);
    EXPECT_GT(listen(Speakers::Headphones), 0.03f);
    EXPECT_LT(listen(Speakers::Stereo), 0.01f);
}

TEST_F(SoundDevice, OnlyPositionedSoundsHaveReverb)
{
    for (const std::uint32_t mode : {Hard3D, Hard2D}) {
        mDevice.reset();
        mDevice = Device::Open("manual", 1);
        mDevice->SetReverb({.room = 0, .roomHF = 0, .decay = 3, .reverb = 0});
        const std::unique_ptr<Bank> bank = mDevice->LoadBank(mPath, mode, nullptr);
        mDevice->SetPaused(mDevice->Play(*bank->GetSample(kShort)), false);
        probe::Listen(*mDevice, 0.3f);
        const float tail = probe::Level(probe::Listen(*mDevice, 0.2f), 0);
        EXPECT_EQ(tail > 0.01f, mode == Hard3D) << tail;
    }
}

TEST_F(SoundDevice, LeastImportantAndOldestSoundGivesWay)
{
    const std::unique_ptr<Bank> bank = mDevice->LoadBank(mPath, Soft2D, nullptr);
    const auto play = [&](int priority) {
        const int channel = mDevice->Play(*bank->GetSample(kMono));
        mDevice->SetPriority(channel, priority);
        return channel;
    };
    const int important = play(129);
    const int older = play(10);
    const int newer = play(10);
    for (int i = 3; i < 128; ++i) {
        play(128);
    }
    EXPECT_EQ(mDevice->GetStats().channels, 128);
    play(200);
    EXPECT_FALSE(mDevice->IsPlaying(older));
    EXPECT_FALSE(mDevice->SetVolume(older, 0)); // the old number doesn't affect the new sound
    EXPECT_TRUE(mDevice->IsPlaying(newer));
    for (int i = 0; i < 126; ++i) {
        play(200);
    }
    EXPECT_EQ(mDevice->Play(*bank->GetSample(kMono)), kNoChannel);
    EXPECT_NE(mDevice->GetError(), "");
    EXPECT_TRUE(mDevice->IsPlaying(important));
}

TEST_F(SoundDevice, BankOnlyLoadsTheListedSamples)
{
    const std::vector<int> only = {2, 2, 7};
    std::unique_ptr<Bank> bank = mDevice->LoadBank(mPath, Soft3D, &only);
    EXPECT_EQ(bank->GetSample(kMono), nullptr);
    EXPECT_EQ(bank->GetSample(7), nullptr);
    ASSERT_NE(bank->GetSample(kShort), nullptr);
    EXPECT_EQ(bank->GetSample(kShort)->frames, 4410);
    EXPECT_EQ(bank->GetSample(kShort)->rate, 44100);
    EXPECT_EQ(mDevice->GetStats().memory, 8820u);

    const std::span<const std::int16_t> pcm = bank->GetPcm(kShort);
    ASSERT_EQ(pcm.size(), 4410u);
    EXPECT_EQ(pcm[0], 0);
    EXPECT_EQ(pcm[11], 16383); // a quarter of the wave

    const int channel = mDevice->Play(*bank->GetSample(kShort));
    bank.reset();
    EXPECT_FALSE(mDevice->IsPlaying(channel));
    EXPECT_EQ(mDevice->GetStats().memory, 0u);
}

TEST_F(SoundDevice, DamagedBanksFail)
{
    const std::string good = probe::MakeWav({.seconds = 0.1f});
    const struct {
        const char* name;
        std::vector<std::string> files;
        std::function<void(std::string&)> damage;
    } cases[] = {
        {"missing", {}, [](std::string& tar) { tar.clear(); }},
        {"size past the end", {good}, [](std::string& tar) { tar.replace(124, 11, "77777777777"); }},
        {"size no number", {good}, [](std::string& tar) { tar.replace(124, 11, "-0000000001"); }},
        {"wrong size", {good, good}, [](std::string& tar) { tar.replace(124, 11, "00000001000"); }},
        {"cut off", {good, good}, [](std::string& tar) { tar.resize(12000); }},
        {"no sound", {good, "no sound at all"}, [](std::string&) {}},
        {"header only", {good, good.substr(0, 20)}, [](std::string&) {}},
        {"no channels", {good}, [](std::string& tar) { tar[512 + 22] = 0; }},
        {"no rate", {good}, [](std::string& tar) { tar.replace(512 + 24, 4, 4, '\0'); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        probe::WriteArchive(mPath, c.files);
        std::string tar = TestFolder::Read(mPath);
        c.damage(tar);
        TestFolder::Write(mPath, tar);
        EXPECT_EQ(mDevice->LoadBank(mPath, Soft3D, nullptr), nullptr);
        EXPECT_NE(mDevice->GetError(), "");
        EXPECT_EQ(mDevice->GetStats().memory, 0u);
    }
}

TEST_F(SoundDevice, StreamOpensPlaysAndEnds)
{
    std::unique_ptr<Stream> missing = mDevice->OpenStream("missing.fsb", NonBlocking | Hard2D);
    std::unique_ptr<Stream> stream = mDevice->OpenStream(mPath, NonBlocking | Hard2D);
    EXPECT_EQ(stream->GetState(), Opening);
    EXPECT_EQ(mDevice->Play(*stream), kNoChannel);
    mDevice->Update();
    EXPECT_EQ(missing->GetState(), Failed);
    ASSERT_EQ(stream->GetState(), Ready);
    EXPECT_EQ(stream->CountSubStreams(), 3);
    EXPECT_FALSE(stream->SelectSubStream(3));

    // Plays the last half second of the stereo tone, from a position in bytes.
    ASSERT_TRUE(stream->SelectSubStream(kStereo));
    EXPECT_EQ(mDevice->Play(*stream), kNoChannel);
    mDevice->Update();
    EXPECT_FALSE(stream->SetStart(2 * 4 * 44100));
    ASSERT_TRUE(stream->SetStart(4 * 66150));
    const int channel = mDevice->Play(*stream);
    mDevice->SetPaused(channel, false);
    const std::vector<float> heard = probe::Listen(*mDevice, 0.5f);
    EXPECT_NEAR(probe::Level(heard, 0), 0.25f, 0.01f);
    EXPECT_NEAR(probe::Level(heard, 1), 0.5f, 0.01f);
    probe::Listen(*mDevice, 0.1f);
    EXPECT_FALSE(mDevice->IsPlaying(channel));
    EXPECT_EQ(probe::Level(probe::Listen(*mDevice, 0.5f), 1), 0);

    // Looping can still be switched on when all of a short stream is queued.
    ASSERT_TRUE(stream->SelectSubStream(kShort));
    mDevice->Update();
    const int looped = mDevice->Play(*stream);
    mDevice->Update();
    mDevice->SetLoop(looped, true);
    mDevice->SetPaused(looped, false);
    probe::Listen(*mDevice, 0.15f);
    EXPECT_NEAR(probe::Pitch(probe::Listen(*mDevice, 2), 0), 1000, 0.1f);
    stream.reset();
    EXPECT_FALSE(mDevice->IsPlaying(looped));
}

TEST_F(SoundDevice, RumbleOnlyPlaysOnTheSubwoofer)
{
    const std::vector<std::int16_t> noise(12000, 8000);
    for (const int speakers : {2, 6}) {
        mDevice.reset();
        mDevice = Device::Open(speakers == 6 ? "manual 5.1" : "manual", 2);
        const std::unique_ptr<PcmVoice> voice = mDevice->GetDirectOutput()->CreateVoice(12000, 1, true);
        voice->Write(noise);
        voice->Start();
        probe::Listen(*mDevice, 0.1f, speakers);
        const std::vector<float> heard = probe::Listen(*mDevice, 0.5f, speakers);
        for (int speaker = 0; speaker < speakers; ++speaker) {
            const float level = probe::Level(heard, std::size_t(speaker), std::size_t(speakers));
            EXPECT_EQ(level > 0.1f, speaker == 3) << speaker << ": " << level;
        }
        EXPECT_TRUE(voice->IsPlaying());
        probe::Listen(*mDevice, 0.5f, speakers);
        EXPECT_FALSE(voice->IsPlaying());
    }
}

TEST_F(SoundDevice, ReconnectsWhenTheSoundServerRestarts)
{
    std::signal(SIGPIPE, SIG_IGN); // caused by SDL's file driver, but not by sound servers
    mkfifo("server", 0600);
    std::fstream server("server"); // both ends, else opening would block
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", "server", 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);
    mDevice.reset();
    mDevice = Device::Open("device", 1);
    ASSERT_NE(mDevice, nullptr);

    // SDL must reconnect to the server, not just open another device of the old one.
    setenv("SDL_AUDIODRIVER", "no such driver", 1);
    setenv("SDL_DISKAUDIOFILE", "heard.raw", 1);
    server.close();
    std::unique_ptr<Bank> bank = mDevice->LoadBank(mPath, Soft2D, nullptr);
    const int channel = mDevice->Play(*bank->GetSample(kShort));
    mDevice->SetPaused(channel, false);
    EXPECT_TRUE(Await([&] {
        mDevice->Update();
        return !mDevice->IsPlaying(channel); // the sound ends, though unheard
    }));
    EXPECT_FALSE(std::filesystem::exists("heard.raw"));

    setenv("SDL_AUDIODRIVER", "disk", 1);
    EXPECT_TRUE(Await([this] {
        mDevice->Update();
        return std::filesystem::exists("heard.raw") && std::filesystem::file_size("heard.raw") > 0;
    }));
    bank.reset();
    mDevice.reset();
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    std::signal(SIGPIPE, SIG_DFL);
}

// Tests the whole path, through the worker and the sound card's thread into a file.
TEST_F(SoundDevice, PlaysOnTheSoundCard)
{
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", "heard.raw", 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);
    mDevice.reset();
    EXPECT_EQ(Device::Open("no such driver", 1), nullptr);
    mDevice = Device::Open("device", 1);
    ASSERT_NE(mDevice, nullptr);
    EXPECT_EQ(mDevice->GetDirectOutput(), nullptr);
    std::unique_ptr<Stream> stream = mDevice->OpenStream(mPath, NonBlocking | Hard2D);
    while (stream->GetState() == Opening) {
        mDevice->Update();
    }
    const int channel = mDevice->Play(*stream);
    mDevice->SetPaused(channel, false);
    while (mDevice->IsPlaying(channel)) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    stream.reset();
    mDevice.reset();
    setenv("SDL_AUDIODRIVER", "dummy", 1);

    const std::string bytes = TestFolder::Read("heard.raw");
    std::vector<float> heard(bytes.size() / sizeof(float));
    std::memcpy(heard.data(), bytes.data(), heard.size() * sizeof(float));
    // Counts repeated values once: both speakers play the same, and in an underrun newer OpenAL Soft holds
    // the last value before it falls silent. A missing or extra block would make a difference of 1024.
    const auto again = std::ranges::unique(heard);
    heard.erase(again.begin(), again.end());
    EXPECT_NEAR(double(heard.size()), 3 * 44100, 500);
    EXPECT_NEAR(probe::Level(heard, 0, 1), 0.3f, 0.01f);
}

} // namespace

/*
 * Checks the ring buffer with fed samples, then the whole path from an SDL device to the ring.
 * Both tests record samples that count up from 1, so a value shows which sample landed at a place.
 */
#include "platform/sound/Microphone.h"

#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <numeric>
#include <string>
#include <thread>
#include <vector>

using namespace snd;

namespace {

std::vector<std::int16_t> CountUp(int count)
{
    std::vector<std::int16_t> samples(std::size_t(count), 0);
    std::iota(samples.begin(), samples.end(), std::int16_t(1));
    return samples;
}

std::int16_t SampleAt(std::span<const std::byte> part, std::size_t index)
{
    // Joins the two bytes with the low one first, as little-endian machines store samples.
    return std::int16_t(std::to_integer<int>(part[2 * index]) | std::to_integer<int>(part[2 * index + 1])
                                                                    << 8);
}

TEST(Microphone, BufferWraps)
{
    const std::unique_ptr<Microphone> microphone = Microphone::Open("manual", 16000, 200);
    std::size_t cursor = 0;
    microphone->Feed(CountUp(10)); // ignored before Start
    microphone->Start();
    microphone->Feed(CountUp(80));
    ASSERT_TRUE(microphone->GetCursor(cursor));
    EXPECT_EQ(cursor, 160u);
    microphone->Feed(CountUp(60));
    const auto before = microphone->Lock(0, 200);
    // The second feed has put sample 21 at byte 0, so the live ring would show 26 here.
    EXPECT_EQ(SampleAt(before[0], 5), 6); // later sound doesn't change it
    microphone->GetCursor(cursor);
    EXPECT_EQ(cursor, 80u);
    // The first 20 samples of the second feed fill bytes 160 to 199, and the other 40 begin at
    // byte 0.
    const auto parts = microphone->Lock(160, 120);
    ASSERT_EQ(parts[0].size(), 40u);
    ASSERT_EQ(parts[1].size(), 80u);
    EXPECT_EQ(SampleAt(parts[0], 0), 1);
    EXPECT_EQ(SampleAt(parts[1], 0), 21);
    microphone->Stop();
    microphone->Start();
    microphone->GetCursor(cursor);
    EXPECT_EQ(cursor, 0u);
}

TEST(Microphone, RecordsFromTheSoundCard)
{
    const TestFolder folder;
    const std::vector<std::int16_t> speech = CountUp(4000);
    TestFolder::Write("speech.raw", std::string(reinterpret_cast<const char*>(speech.data()), 8000));
    // SDL's disk driver reads a file in place of a microphone. The variables must be set before
    // SDL audio starts.
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILEIN", "speech.raw", 1);
    setenv("SDL_DISKAUDIODELAY", "1", 1);
    // The ring is far larger than the speech, so the cursor doesn't wrap while the loop waits for
    // it to pass 8000.
    const std::unique_ptr<Microphone> microphone = Microphone::Open("device", 16000, 1 << 20);
    ASSERT_NE(microphone, nullptr);
    ASSERT_TRUE(microphone->Start());
    std::size_t cursor = 0;
    while (microphone->GetCursor(cursor) && cursor < 8000) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(SampleAt(microphone->Lock(0, 8000)[0], 3999), 4000);
    // Keeps later tests in this process off the disk driver.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
}

} // namespace

/*
 * Has espeak-ng write a sound file in a temporary folder, then resamples it by linear
 * interpolation and puts silence on both sides.
 */
#pragma once

#include "platform/os/TestFolder.h"

#include <cstdint>
#include <gtest/gtest.h>
#include <sndfile.h>
#include <string>
#include <vector>

// Synthesises speech for tests, 16000 samples a second, followed by silence.
inline std::vector<std::int16_t> Speak(const std::string& text)
{
    const TestFolder folder;
    EXPECT_EQ(std::system(("espeak-ng -v en-us -s 140 -w spoken.wav \"" + text + "\"").c_str()), 0);
    SF_INFO info = {};
    SNDFILE* file = sf_open("spoken.wav", SFM_READ, &info);
    std::vector<std::int16_t> spoken(std::size_t(info.frames), 0);
    sf_read_short(file, spoken.data(), info.frames);
    sf_close(file);

    // Begins with 0.3 seconds of silence.
    std::vector<std::int16_t> samples(4800, 0);
    const double step = info.samplerate / 16000.0;
    // The condition keeps spoken[i + 1] inside the recording, even an empty one.
    for (double at = 0; at + 1 < double(spoken.size()); at += step) {
        const auto i = std::size_t(at);
        const double part = at - double(i);
        samples.push_back(std::int16_t(spoken[i] * (1 - part) + spoken[i + 1] * part));
    }
    // One second of silence lets a listener notice the end of speech.
    samples.resize(samples.size() + 16000);
    return samples;
}

#pragma once

#include "platform/sound/BankWriter.h"
#include "platform/sound/SoundDevice.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <numbers>

// For tests: writes banks of pure tones and measures what a device without a sound card plays.
namespace snd::probe {

struct Tone {
    float hertz = 440;
    float seconds = 1;
    float level = 0.5f;
    float right = 0; // above zero the file is stereo, with this level at the right
    int rate = 44100;
};

inline std::string MakeWav(const Tone& tone)
{
    const int channels = tone.right > 0 ? 2 : 1;
    std::vector<std::int16_t> samples;
    for (int frame = 0; frame < int(tone.seconds * float(tone.rate)); ++frame) {
        const double wave = std::sin(2 * std::numbers::pi * double(tone.hertz) * frame / tone.rate);
        for (const float level : {tone.level, tone.right}) {
            samples.push_back(std::int16_t(std::lround(32767 * double(level) * wave)));
        }
        samples.resize(samples.size() - (channels == 1 ? 1 : 0));
    }
    return snd::MakeWav(samples, channels, tone.rate);
}

inline void WriteArchive(const std::string& path, const std::vector<std::string>& files)
{
    std::ofstream(path, std::ios::binary) << MakeArchive(files);
}

inline void WriteBank(const std::string& path, const std::vector<Tone>& tones)
{
    std::vector<std::string> files;
    std::ranges::transform(tones, std::back_inserter(files), MakeWav);
    WriteArchive(path, files);
}

inline std::vector<float> Listen(Device& device, float seconds, int speakers = 2)
{
    std::vector<float> block(std::size_t(seconds * 44100) * std::size_t(speakers));
    device.Render(block);
    return block;
}

// Of a pure tone at one speaker, 0 to 1. Levels glide for the first 0.1 seconds after a change.
inline float Level(const std::vector<float>& block, std::size_t speaker, std::size_t speakers = 2)
{
    double sum = 0;
    for (std::size_t i = speaker; i < block.size(); i += speakers) {
        sum += double(block[i]) * double(block[i]);
    }
    const auto level = float(std::sqrt(2 * sum * double(speakers) / double(block.size())));
    constexpr float kLeast = 1e-6f; // filters of newer OpenAL Soft ring on below it; 16 bits end at 3e-5
    return level < kLeast ? 0 : level;
}

// From the zero crossings: over one second it is right to 0.1 Hz. Reverb disturbs it. 0 for silence.
inline float Pitch(const std::vector<float>& block, std::size_t speaker, std::size_t speakers = 2)
{
    double first = 0;
    double last = 0;
    int count = -1;
    for (std::size_t i = speaker + speakers; i < block.size(); i += speakers) {
        const double before = double(block[i - speakers]);
        const double after = double(block[i]);
        if (before < 0 && after >= 0) {
            last = double(i / speakers) - after / (after - before);
            first = ++count == 0 ? last : first;
        }
    }
    return count > 0 ? float(44100 * count / (last - first)) : 0;
}

} // namespace snd::probe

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
    float right = 0; // above 0: makes the file stereo, with this level on the right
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

// Level of a pure tone at one speaker, 0 to 1. It takes 0.1 seconds to settle after a change.
inline float Level(const std::vector<float>& block, std::size_t speaker, std::size_t speakers = 2)
{
    double sum = 0;
    for (std::size_t i = speaker; i < block.size(); i += speakers) {
        sum += double(block[i]) * double(block[i]);
    }
    const auto level = float(std::sqrt(2 * sum * double(speakers) / double(block.size())));
    constexpr float kLeast = 1e-6f; // newer OpenAL Soft's filters ring below it; 16-bit samples end at 3e-5
    return level < kLeast ? 0 : level;
}

// Counts zero crossings: accurate to 0.1 Hz over one second, but not with reverb. 0 for silence.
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

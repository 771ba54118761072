#pragma once

#include <cstdint>
#include <memory>
#include <span>

namespace snd {

// Plays 16-bit samples from the caller, outside the channels: rumble and movie sound.
class PcmVoice {
public:
    virtual ~PcmVoice() = default;
    virtual void Write(std::span<const std::int16_t> samples) = 0; // queued after earlier samples
    virtual void SetGain(float gain) = 0;
    virtual void Start() = 0;
    virtual void Stop() = 0; // drops queued samples
    virtual bool IsPlaying() const = 0;
};

// The sound manager hands this to the rumble channel, the movies and the options screen.
class DirectOutput {
public:
    virtual ~DirectOutput() = default;
    // Mono or stereo. A low-frequency voice only plays on the subwoofer.
    virtual std::unique_ptr<PcmVoice> CreateVoice(int rate, int channels, bool lowFrequency) = 0;
    // Speakers of the sound card: 2 mono, 3 quad, 4 stereo, 6 and 7 surround.
    virtual int GetSpeakers() const = 0;
};

} // namespace snd

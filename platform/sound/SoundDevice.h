#pragma once

#include "platform/sound/DirectOutput.h"
#include "platform/sound/SoundReverb.h"

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

// Main thread only.
namespace snd {

enum Mode : std::uint32_t {
    LoopOff = 0x1,
    LoopOn = 0x2,
    Soft3D = 0x130,
    Hard3D = 0x1000,
    Soft2D = 0x2000, // either 2-D flag makes a sound flat, without a position in the world
    Hard2D = 0x80000,
    NonBlocking = 0x1000000
};
enum class Speakers { Headphones, Mono, Stereo, Surround };
enum OpenState { Ready = 0, Opening = -2, Failed = -3 };
constexpr int kNoChannel = -1;
constexpr int kAllChannels = -3;

struct Stats { // current usage
    int channels;
    std::size_t memory;
    float cpuPercent;
};

struct Sample {
    int frames;
    int rate;
};

// A tar archive of WAV or Ogg files; sample n is file n. Destroying it stops the channels that play from it.
class Bank {
public:
    virtual ~Bank() = default;
    virtual const Sample* GetSample(int index) const = 0;              // null when not loaded
    virtual std::span<const std::int16_t> GetPcm(int index) const = 0; // mono; empty in a flat bank
};

// A bank that is streamed from disk; its files are the substreams. Destroying it stops it.
class Stream {
public:
    virtual ~Stream() = default;
    virtual OpenState GetState() const = 0;
    virtual int CountSubStreams() const = 0;
    virtual bool SelectSubStream(int index) = 0;    // opens it; GetState reports when it is ready
    virtual bool SetStart(std::uint32_t bytes) = 0; // in bytes of 16-bit samples; false past the end
};

// A channel is one playing sound. Its number stays invalid once the sound has ended.
class Device {
public:
    // Driver "device" plays on the sound card; "manual" (stereo) and "manual 5.1" can only be heard through
    // Render. Output 2 adds direct voices to output 1. Null without sound hardware, or when a device is
    // already open.
    static std::unique_ptr<Device> Open(std::string_view driver, int output);
    static std::string GetName(); // the default sound card, for the options screen; empty without one
    virtual ~Device() = default;
    virtual void Render(std::span<float> block) = 0; // mixes the next block: one value per speaker, -1 to 1
    virtual void Update() = 0;                       // once a frame: moves the positioned sounds
    virtual unsigned GetCaps() const = 0;            // 0x13: 3-D mixing and both reverb generations
    virtual Stats GetStats() const = 0;
    virtual std::string_view GetError() const = 0; // empty if the last call succeeded
    virtual DirectOutput* GetDirectOutput() = 0;   // null with output 1
    // What the player listens with, initially Stereo. Without a sound card only headphones make a difference.
    virtual void SetSpeakers(Speakers speakers) = 0;

    // Loads all samples, or only those listed. One damaged sample makes the whole bank fail.
    virtual std::unique_ptr<Bank> LoadBank(const std::string& path, std::uint32_t mode,
                                           const std::vector<int>* only) = 0;
    virtual std::unique_ptr<Stream> OpenStream(const std::string& path, std::uint32_t mode) = 0;
    virtual void SetStreamBuffer(int milliseconds) = 0; // affects streams opened from now on

    // Returns a paused channel, or kNoChannel when all play something more important.
    virtual int Play(const Sample& sample, int priority = 128) = 0;
    virtual int Play(Stream& stream) = 0;
    virtual bool Stop(int channel) = 0; // Stop and SetPaused also take kAllChannels
    virtual bool SetPaused(int channel, bool paused) = 0;
    virtual bool IsPlaying(int channel) const = 0; // also true while paused
    virtual bool SetLoop(int channel, bool loop) = 0;
    virtual bool SetPriority(int channel, int priority) = 0; // the least important sound gives way first
    virtual bool SetVolume(int channel, int volume, bool absolute = false) = 0; // absolute: no master volume
    virtual int GetVolume(int channel) const = 0;                               // as set, 0 to 255
    virtual bool SetPan(int channel, int pan) = 0; // 0 left, 128 middle, 255 right
    virtual bool SetFrequency(int channel, int hertz) = 0;
    virtual int GetFrequency(int channel) const = 0;
    virtual bool SetOffset(int channel, std::uint32_t frames) = 0;
    virtual bool SetDistances(int channel, float min, float max) = 0; // false unless 0 < min <= max
    virtual bool SetPosition(int channel, const BFVector3& position) = 0;
    virtual bool SetReverb(int channel, const ChannelReverb& reverb) = 0;
    virtual void SetMasterVolume(int volume) = 0; // heard at once on every channel that is not absolute
    virtual int GetMasterVolume() const = 0;
    virtual void SetListener(int index, int count, const BFVector3& position, const BFVector3& forward,
                             const BFVector3& up) = 0;
    virtual bool SetReverb(const Reverb& reverb) = 0;
};

} // namespace snd

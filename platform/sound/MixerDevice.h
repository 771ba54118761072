#pragma once

#include "platform/sound/Channel.h"
#include "platform/sound/DirectVoices.h"
#include "platform/sound/Mixer.h"
#include "platform/sound/SpeakerOutput.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <thread>
#include <unordered_map>

namespace snd {

class StreamFeed;

struct SampleBuffer { // a sample in the mixer's memory
    ALuint id;
    int channels;
    bool flat;
};

// The sound card's thread only mixes. A worker opens streams and keeps their channels supplied; without a
// sound card Update and Render do its work. A stream's own lock is always taken before the device's.
class MixerDevice final : public Device {
public:
    MixerDevice(std::unique_ptr<Mixer> mixer, int output, int cardSpeakers);
    bool ConnectSoundCard();

    void Render(std::span<float> block) override;
    void Update() override;
    unsigned GetCaps() const override { return 0x13; }
    Stats GetStats() const override;
    std::string_view GetError() const override { return mError; }
    DirectOutput* GetDirectOutput() override { return mDirect ? &*mDirect : nullptr; }
    void SetSpeakers(Speakers speakers) override;

    std::unique_ptr<Bank> LoadBank(const std::string& path, std::uint32_t mode,
                                   const std::vector<int>* only) override;
    std::unique_ptr<Stream> OpenStream(const std::string& path, std::uint32_t mode) override;
    void SetStreamBuffer(int milliseconds) override { mStreamBuffer = milliseconds; }

    int Play(const Sample& sample, int priority) override;
    int Play(Stream& stream) override;
    bool Stop(int channel) override;
    bool SetPaused(int channel, bool paused) override;
    bool IsPlaying(int channel) const override;
    bool SetLoop(int channel, bool loop) override;
    bool SetPriority(int channel, int priority) override;
    bool SetVolume(int channel, int volume, bool absolute) override;
    int GetVolume(int channel) const override;
    bool SetPan(int channel, int pan) override;
    bool SetFrequency(int channel, int hertz) override;
    int GetFrequency(int channel) const override;
    bool SetOffset(int channel, std::uint32_t frames) override;
    bool SetDistances(int channel, float min, float max) override;
    bool SetPosition(int channel, const BFVector3& position) override;
    bool SetReverb(int channel, const ChannelReverb& reverb) override;
    void SetMasterVolume(int volume) override;
    int GetMasterVolume() const override { return mScene.masterVolume; }
    void SetListener(int index, int count, const BFVector3& position, const BFVector3& forward,
                     const BFVector3& up) override;
    bool SetReverb(const Reverb& reverb) override;

    // For banks.
    void AddSample(const Sample& sample, const SampleBuffer& buffer);
    void RemoveSample(const Sample& sample); // stops its channels first

    // For streams, which may call from the worker. A channel that has ended never wants a piece.
    int BeginChannel(int rate, bool flat, bool loop);
    void EndChannel(int channel);
    bool WantsPiece(int channel, bool& loop);
    void QueuePiece(int channel, std::span<const std::int16_t> samples, int channels, int rate, bool last);
    void RemoveStream(const StreamFeed& stream);

private:
    void OpenOutput(); // uses the mixer's current speakers; mOutput stays null without a sound card
    void KeepConnected();
    void Mix(std::span<float> block);
    void Work(const std::stop_token& stop);
    void ServeStreams();
    Channel* Find(int channel);
    const Channel* Find(int channel) const;
    Channel* TakeChannel(int rate, bool flat, int priority);
    template <class Action> bool Change(int channel, Action action);
    bool Tell(bool success, std::string_view error) const; // remembers the error for GetError
    bool TellFound(bool found) const { return Tell(found, "The sound has ended"); }

    std::unique_ptr<Mixer> mMixer;
    Speakers mSpeakers = Speakers::Stereo;
    int mCardSpeakers;
    Scene mScene;
    std::optional<DirectVoices> mDirect;
    std::unordered_map<const Sample*, SampleBuffer> mSamples;
    std::size_t mMemory = 0;
    int mStreamBuffer = 1000;
    mutable std::string mError;

    mutable std::mutex mMutex; // guards the members up to mWake
    std::deque<Channel> mChannels;
    std::vector<ALuint> mOldBuffers; // buffers of removed samples that are still fading out
    std::uint32_t mPlays = 0;
    std::vector<std::shared_ptr<StreamFeed>> mStreams;
    bool mHasWork = false;
    std::condition_variable_any mWake;

    std::jthread mWorker;
    std::unique_ptr<SpeakerOutput> mOutput;
    std::chrono::steady_clock::time_point mLastUpdate;
    std::chrono::steady_clock::time_point mNextLook; // next search for a lost sound card
};

} // namespace snd

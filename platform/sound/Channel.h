#pragma once

#include "platform/sound/EffectSlot.h"
#include "platform/sound/SoundDevice.h"
#include "platform/sound/Source.h"

#include <array>
#include <atomic>

namespace snd {

struct Listener {
    BFVector3 position;
    BFVector3 right = {1, 0, 0};
    BFVector3 up = {0, 1, 0};
    BFVector3 forward = {0, 0, 1};
};

// State shared by all channels.
struct Scene {
    int masterVolume = 255;
    std::array<Listener, 2> listeners;
    int listenerCount = 1;
    EffectSlot reverb = EffectSlot(AL_EFFECT_EAXREVERB);
    std::atomic<unsigned> blocks = 0; // mixed so far
};

// Plays one sound. The caller must hold the device's lock.
class Channel {
public:
    explicit Channel(const Scene& scene) : mScene(scene) {}

    void Begin(int number, int rate, bool flat); // paused, with nothing to play yet
    void PlaySample(ALuint buffer, int channels);
    void End();                               // fades out
    int GetNumber() const { return mNumber; } // kNoChannel when free
    bool IsPlaying() const;                   // also true while paused
    bool IsDyingAway() const { return mIsDyingAway; }
    ALuint GetSample() const { return mSample; }

    // For streams: a few pieces are always queued ahead.
    bool WantsPiece() { return !mEnded && mSource.CountQueued() < kPieces; }
    void Queue(std::span<const std::int16_t> samples, int channels, int rate, bool last);
    bool IsLooping() const { return mLoop; }
    static constexpr int kPieces = 4;

    bool SetPaused(bool paused);
    bool SetLoop(bool loop);
    bool SetPriority(int priority);
    int GetPriority() const { return mPriority; }
    bool SetVolume(int volume, bool absolute);
    int GetVolume() const { return mVolume; }
    bool SetPan(int pan);
    bool SetFrequency(int hertz);
    int GetFrequency() const { return mFrequency; }
    bool SetOffset(std::uint32_t frames);
    bool SetDistances(float min, float max);
    bool SetPosition(const BFVector3& position);
    bool SetReverb(const ChannelReverb& reverb);
    void ApplyVolume();
    void Update(); // once a frame: follows the listener and completes fades

private:
    void Clear();
    void Place();
    void DieAway();
    BFVector3 GetHeardPosition() const; // relative to the nearest listener: right, up and forward

    const Scene& mScene;
    Source mSource;
    int mNumber = kNoChannel;
    ALuint mSample = 0; // 0 for a stream
    int mRate = 0;
    int mFrequency = 0;
    int mPriority = 0;
    int mVolume = 0;
    int mPan = 0;
    float mMinDistance = 0;
    float mMaxDistance = 0;
    BFVector3 mPosition;
    bool mFlat = false;
    bool mPlaced = false; // plays flat until it has a position
    bool mAbsolute = false;
    bool mPaused = false;
    bool mLoop = false;
    bool mEnded = false; // the whole stream is queued
    bool mIsDyingAway = false;
    unsigned mLastBlock = 0; // number of mixed blocks when the fade began
};

} // namespace snd

#pragma once

#include "platform/sound/OpenAL.h"

#include <cstdint>
#include <span>
#include <vector>

namespace snd {

// A source of the mixer. It plays one whole sample, or pieces of sound that are queued on it.
class Source {
public:
    Source() { alGenSources(1, &mID); }
    ~Source();
    Source(const Source&) = delete;
    Source& operator=(const Source&) = delete;

    ALuint GetID() const { return mID; }
    void SetSample(ALuint buffer) { alSourcei(mID, AL_BUFFER, ALint(buffer)); }
    void Queue(std::span<const std::int16_t> samples, int channels, int rate);
    int CountQueued(); // pieces that have not ended
    void Play();       // goes on where it paused; nothing happens without sound
    void Pause() { alSourcePause(mID); }
    void Clear(); // stops and forgets all sound
    bool IsPlaying() const { return Get(AL_SOURCE_STATE) == AL_PLAYING; }

private:
    ALint Get(ALenum field) const;
    void TakeBack(int count);

    ALuint mID = 0;
    std::vector<ALuint> mPieces; // buffers for queued sound, used again and again
    std::vector<ALuint> mFree;
};

} // namespace snd

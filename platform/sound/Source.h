#pragma once

#include "platform/sound/OpenAL.h"

#include <cstdint>
#include <span>
#include <vector>

namespace snd {

// An OpenAL source. Plays one whole sample, or a queue of pieces.
class Source {
public:
    Source() { alGenSources(1, &mID); }
    ~Source();
    Source(const Source&) = delete;
    Source& operator=(const Source&) = delete;

    ALuint GetID() const { return mID; }
    void SetSample(ALuint buffer) { alSourcei(mID, AL_BUFFER, ALint(buffer)); }
    void Queue(std::span<const std::int16_t> samples, int channels, int rate);
    int CountQueued(); // pieces not yet played
    void Play();       // resumes after a pause; does nothing without sound
    void Pause() { alSourcePause(mID); }
    void Clear(); // stops and drops all sound
    bool IsPlaying() const { return Get(AL_SOURCE_STATE) == AL_PLAYING; }

private:
    ALint Get(ALenum field) const;
    void TakeBack(int count);

    ALuint mID = 0;
    std::vector<ALuint> mPieces; // reusable buffers for queued sound
    std::vector<ALuint> mFree;
};

} // namespace snd

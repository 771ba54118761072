#include "platform/sound/Source.h"

namespace snd {

Source::~Source()
{
    alDeleteSources(1, &mID);
    alDeleteBuffers(ALsizei(mPieces.size()), mPieces.data());
}

void Source::Queue(std::span<const std::int16_t> samples, int channels, int rate)
{
    if (mFree.empty()) {
        alGenBuffers(1, &mFree.emplace_back());
        mPieces.push_back(mFree.back());
    }
    const ALuint piece = mFree.back();
    mFree.pop_back();
    alBufferData(piece, channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                 ALsizei(samples.size_bytes()), rate);
    alSourceQueueBuffers(mID, 1, &piece);
    if (Get(AL_SOURCE_STATE) == AL_STOPPED) {
        // After an underrun, everything queued on the stopped source counts as played, even the new piece.
        TakeBack(Get(AL_BUFFERS_QUEUED) - 1);
        alSourceRewind(mID);
    }
}

int Source::CountQueued()
{
    TakeBack(Get(AL_BUFFERS_PROCESSED));
    return Get(AL_BUFFERS_QUEUED);
}

void Source::Play()
{
    if (!IsPlaying() && Get(AL_BUFFERS_QUEUED) > 0) {
        alSourcePlay(mID);
    }
}

void Source::Clear()
{
    alSourceRewind(mID);
    alSourcei(mID, AL_BUFFER, 0);
    mFree = mPieces;
}

ALint Source::Get(ALenum field) const
{
    ALint value = 0;
    alGetSourcei(mID, field, &value);
    return value;
}

void Source::TakeBack(int count)
{
    for (; count > 0; --count) {
        ALuint piece = 0;
        alSourceUnqueueBuffers(mID, 1, &piece);
        mFree.push_back(piece);
    }
}

} // namespace snd

/*
 * Drives one OpenAL source for one sound at a time: Begin resets it, PlaySample or Queue supplies
 * the sound, SetPaused(false) starts it and End gives it up. Pausing and ending a playing source
 * share one fade: DieAway sets the gain to zero, and a later Update pauses or clears the source.
 * The setters store their values and pass them on, partly through ApplyVolume and Place, which
 * also read the shared scene.
 */
#include "platform/sound/Channel.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace snd {

namespace {

constexpr int kLeastPriority = -1;

} // namespace

void Channel::Begin(int number, int rate, bool flat)
{
    Clear();
    mNumber = number;
    mRate = mFrequency = rate;
    mFlat = flat;
    mVolume = 255;
    mPan = 128;
    mMinDistance = 1;
    mMaxDistance = 1e9f;
    mPlaced = mAbsolute = mLoop = mEnded = false;
    mPaused = true;

    const ALuint source = mSource.GetID();
    alSourcei(source, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcei(source, AL_LOOPING, AL_FALSE);
    alSourcei(source, AL_DIRECT_CHANNELS_SOFT, AL_FALSE);
    alSourcef(source, AL_PITCH, 1);
    SetReverb({});
    ApplyVolume();
    Place();
}

void Channel::PlaySample(ALuint buffer, int channels)
{
    mSample = buffer;
    // A whole buffer counts as a stream queued to its end, so WantsPiece stays false and IsPlaying
    // follows the source once unpaused.
    mEnded = true;
    mSource.SetSample(buffer);
    alSourcei(mSource.GetID(), AL_DIRECT_CHANNELS_SOFT, channels == 2); // stereo is played as recorded
}

void Channel::End()
{
    if (mNumber == kNoChannel) {
        return;
    }
    // The number goes first: without it ApplyVolume sets the gain to zero, and IsPlaying is false
    // although the source still runs for the fade.
    mNumber = kNoChannel;
    mPriority = kLeastPriority;
    if (mSource.IsPlaying()) {
        DieAway();
    } else {
        Clear();
    }
}

void Channel::Clear()
{
    mSource.Clear();
    mSample = 0;
    mIsDyingAway = false;
}

// Fades out, because a wave that is cut off clicks. The mixer takes one block to change a volume.
void Channel::DieAway()
{
    // A second call during a fade, such as End soon after a pause, keeps the first block number
    // and so doesn't prolong the fade.
    if (!std::exchange(mIsDyingAway, true)) {
        mLastBlock = mScene.blocks;
    }
    ApplyVolume();
}

void Channel::Update()
{
    constexpr unsigned kBlocks = 2; // the first may have begun before the fade
    if (IsPlaying()) {
        Place();
    }
    // A fade begun at block 10 is still left alone at 11 and completed at 12. The unsigned
    // difference stays right when the counter wraps.
    if (!mIsDyingAway || mScene.blocks - mLastBlock < kBlocks) {
        return;
    }
    // A paused sound keeps its channel and its place in the source. A stream that has run dry but
    // isn't at its end is kept too, so that it can go on later.
    if (mNumber != kNoChannel && (mSource.IsPlaying() || !mEnded)) {
        mSource.Pause();
        mIsDyingAway = false;
    } else { // stopped, or ended before it was paused
        mNumber = kNoChannel;
        Clear();
    }
}

bool Channel::IsPlaying() const
{
    return mNumber != kNoChannel && (mPaused || !mEnded || mSource.IsPlaying());
}

void Channel::Queue(std::span<const std::int16_t> samples, int channels, int rate, bool last)
{
    // Set even when there are no samples, so an empty last piece can end a stream.
    mEnded = last;
    if (!samples.empty()) {
        alSourcei(mSource.GetID(), AL_DIRECT_CHANNELS_SOFT, channels == 2);
        mSource.Queue(samples, channels, rate);
    }
    if (!mPaused) {
        mSource.Play(); // first piece, or restart after an underrun
    }
}

bool Channel::SetPaused(bool paused)
{
    mPaused = paused;
    if (!paused) {
        // When a fade is cut short, restoring the gain is enough for a fully queued sound. A
        // stream with more to come is still played, as it may have run dry meanwhile.
        const bool goesOn = std::exchange(mIsDyingAway, false) && mEnded; // an ended sound mustn't restart
        ApplyVolume();
        if (!goesOn) {
            mSource.Play();
        }
    } else if (mSource.IsPlaying()) {
        DieAway();
    }
    return true;
}

bool Channel::SetLoop(bool loop)
{
    mLoop = loop;
    if (mSample != 0) {
        alSourcei(mSource.GetID(), AL_LOOPING, loop);
    } else if (loop) {
        mEnded = false; // a short stream may have been queued to its end already
    }
    return true;
}

bool Channel::SetPriority(int priority)
{
    mPriority = priority;
    return true;
}

bool Channel::SetVolume(int volume, bool absolute)
{
    mVolume = std::clamp(volume, 0, 255);
    mAbsolute = absolute;
    ApplyVolume();
    return true;
}

bool Channel::SetPan(int pan)
{
    mPan = std::clamp(pan, 0, 255);
    Place();
    return true;
}

bool Channel::SetFrequency(int hertz)
{
    if (hertz <= 0) {
        return false;
    }
    mFrequency = hertz;
    // Pitch is relative to the sound's own rate: 44100 for a sound of 22050 Hz gives 2, twice as
    // fast and an octave higher.
    alSourcef(mSource.GetID(), AL_PITCH, float(hertz) / float(mRate));
    return true;
}

bool Channel::SetOffset(std::uint32_t frames)
{
    if (mSample == 0) {
        return false; // streams use SetStart before they play
    }
    // Clears any older error, so that the result below belongs to this offset alone.
    alGetError();
    alSourcei(mSource.GetID(), AL_SAMPLE_OFFSET, ALint(frames));
    return alGetError() == AL_NO_ERROR;
}

bool Channel::SetDistances(float min, float max)
{
    // Written as a negation so that NaN, which fails every comparison, is refused as well.
    if (!(min > 0 && min <= max)) {
        return false;
    }
    mMinDistance = min;
    mMaxDistance = max;
    Place();
    return true;
}

bool Channel::SetPosition(const BFVector3& position)
{
    if (!std::isfinite(position.LengthSquared())) {
        return false;
    }
    mPosition = position;
    mPlaced = !mFlat;
    Place();
    return true;
}

bool Channel::SetReverb(const ChannelReverb& reverb)
{
    // A flat channel sends nothing to the reverb, but its direct filter is still set.
    EffectSlot::Connect(mSource.GetID(), mFlat ? nullptr : &mScene.reverb, reverb);
    return true;
}

void Channel::ApplyVolume()
{
    const float master = mAbsolute ? 1 : float(mScene.masterVolume) / 255;
    const bool isHeard = mNumber != kNoChannel && !mPaused;
    // Volume 128 under a master volume of 128 gives a gain of about 0.25; an absolute volume skips
    // the master and gives about 0.5.
    alSourcef(mSource.GetID(), AL_GAIN, isHeard ? float(mVolume) / 255 * master : 0);
}

void Channel::Place()
{
    const ALuint source = mSource.GetID();
    const BFVector3 heard = GetHeardPosition();
    alSourcef(source, AL_REFERENCE_DISTANCE, mMinDistance);
    alSourcef(source, AL_MAX_DISTANCE, mMaxDistance);
    // Without a position, distance mustn't weaken the sound: the point then only expresses the
    // pan.
    alSourcef(source, AL_ROLLOFF_FACTOR, mPlaced ? 1.0f : 0.0f);
    alSource3f(source, AL_POSITION, heard.x, heard.y, -heard.z); // OpenAL looks along -z
}

BFVector3 Channel::GetHeardPosition() const
{
    if (!mPlaced) {
        // Pan 128 is the centre and 255 gives 1. Pan 0 gives -128/127, which is clamped to -1, or
        // the root below would be taken of a negative number.
        const float side = std::clamp(float(mPan - 128) / 127, -1.0f, 1.0f);
        return {side, 0, std::sqrt(1 - side * side)};
    }
    const auto distance = [&](const Listener& listener) {
        return BFVector3::DistanceSquared(listener.position, mPosition);
    };
    const auto heard = std::span(mScene.listeners).first(std::size_t(mScene.listenerCount));
    // Needs at least one listener, or there is nothing to point to. At equal distances the first
    // one wins.
    const Listener& listener = *std::ranges::min_element(heard, {}, distance);
    const BFVector3 way = mPosition - listener.position;
    return {way.Dot(listener.right), way.Dot(listener.up), way.Dot(listener.forward)};
}

} // namespace snd

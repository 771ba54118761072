/*
 * Starts sounds on channels and finds and changes them by number. Samples and streams both get
 * their channel from TakeChannel, which gives it a new number, so numbers of replaced sounds lead
 * nowhere. Most setters pass a small action to Change, which locks, looks up the channel and
 * records the error. Find and TakeChannel expect the caller to hold mMutex. The functions for
 * streams may run on the worker and therefore report through return values, not through GetError.
 */
#include "platform/sound/MixerDevice.h"
#include "platform/sound/StreamFeed.h"

#include <utility>

namespace snd {

int MixerDevice::Play(const Sample& sample, int priority)
{
    // Needs no lock, because mSamples is used on the main thread only.
    const auto found = mSamples.find(&sample);
    if (!Tell(found != mSamples.end(), "The sample is not loaded")) {
        return kNoChannel;
    }
    const std::scoped_lock lock(mMutex);
    Channel* channel = TakeChannel(sample.rate, found->second.flat, priority);
    if (!Tell(channel != nullptr, "All channels play something more important")) {
        return kNoChannel;
    }
    channel->PlaySample(found->second.id, found->second.channels);
    return channel->GetNumber();
}

int MixerDevice::Play(Stream& stream)
{
    // The cast relies on OpenStream, which creates nothing but FileStream. mMutex isn't held here,
    // since a stream's own lock must be taken before it.
    const int channel = static_cast<FileStream&>(stream).GetFeed().Play();
    Tell(channel != kNoChannel, "The stream is not ready, or all channels play something more important");
    return channel;
}

int MixerDevice::BeginChannel(int rate, bool flat, bool loop)
{
    const std::scoped_lock lock(mMutex);
    constexpr int kStream = 128; // priority until SetPriority is called
    Channel* channel = TakeChannel(rate, flat, kStream);
    if (!channel) {
        return kNoChannel;
    }
    channel->SetLoop(loop);
    // Wakes the worker to fetch the first pieces now instead of up to 20 ms later. Without a
    // worker the next Update or Render does it.
    mHasWork = true;
    mWake.notify_one();
    return channel->GetNumber();
}

void MixerDevice::EndChannel(int channel)
{
    const std::scoped_lock lock(mMutex);
    // A number that is no longer valid is ignored, so a stream needn't check whether its channel
    // has ended or been taken.
    if (Channel* found = Find(channel)) {
        found->End();
    }
}

bool MixerDevice::WantsPiece(int channel, bool& loop)
{
    const std::scoped_lock lock(mMutex);
    Channel* found = Find(channel);
    // Set in every case: a channel that has ended reports no loop.
    loop = found && found->IsLooping();
    return found && found->WantsPiece();
}

void MixerDevice::QueuePiece(int channel, std::span<const std::int16_t> samples, int channels, int rate,
                             bool last)
{
    const std::scoped_lock lock(mMutex);
    // The lock was released since WantsPiece, so the channel may have ended in between. The piece
    // is then dropped and can't reach the sound that took its place.
    if (Channel* found = Find(channel)) {
        found->Queue(samples, channels, rate, last);
    }
}

bool MixerDevice::Stop(int channel)
{
    if (channel != kAllChannels) {
        return Change(channel, [](Channel& c) {
            c.End();
            return true;
        });
    }
    const std::scoped_lock lock(mMutex);
    for (Channel& c : mChannels) {
        c.End();
    }
    // Succeeds even if nothing was playing, unlike a single channel that has ended.
    return Tell(true, {});
}

bool MixerDevice::SetPaused(int channel, bool paused)
{
    if (channel != kAllChannels) {
        return Change(channel, [&](Channel& c) { return c.SetPaused(paused); });
    }
    const std::scoped_lock lock(mMutex);
    for (Channel& c : mChannels) {
        // Skips ended channels, just as Find does for a single number.
        if (c.IsPlaying()) {
            c.SetPaused(paused);
        }
    }
    return Tell(true, {});
}

bool MixerDevice::IsPlaying(int channel) const
{
    const std::scoped_lock lock(mMutex);
    // The answer false also counts as an error, so asking about an ended sound replaces the
    // message in GetError.
    return TellFound(Find(channel) != nullptr);
}

bool MixerDevice::SetLoop(int channel, bool loop)
{
    return Change(channel, [&](Channel& c) { return c.SetLoop(loop); });
}

bool MixerDevice::SetPriority(int channel, int priority)
{
    return Change(channel, [&](Channel& c) { return c.SetPriority(priority); });
}

bool MixerDevice::SetVolume(int channel, int volume, bool absolute)
{
    return Change(channel, [&](Channel& c) { return c.SetVolume(volume, absolute); });
}

int MixerDevice::GetVolume(int channel) const
{
    const std::scoped_lock lock(mMutex);
    const Channel* found = Find(channel);
    // An ended sound returns 0 like a silent one; only GetError tells them apart.
    return TellFound(found != nullptr) ? found->GetVolume() : 0;
}

bool MixerDevice::SetPan(int channel, int pan)
{
    return Change(channel, [&](Channel& c) { return c.SetPan(pan); });
}

bool MixerDevice::SetFrequency(int channel, int hertz)
{
    return Change(channel, [&](Channel& c) { return c.SetFrequency(hertz); });
}

int MixerDevice::GetFrequency(int channel) const
{
    const std::scoped_lock lock(mMutex);
    const Channel* found = Find(channel);
    return TellFound(found != nullptr) ? found->GetFrequency() : 0;
}

bool MixerDevice::SetOffset(int channel, std::uint32_t frames)
{
    return Change(channel, [&](Channel& c) { return c.SetOffset(frames); });
}

bool MixerDevice::SetDistances(int channel, float min, float max)
{
    return Change(channel, [&](Channel& c) { return c.SetDistances(min, max); });
}

bool MixerDevice::SetPosition(int channel, const BFVector3& position)
{
    return Change(channel, [&](Channel& c) { return c.SetPosition(position); });
}

bool MixerDevice::SetReverb(int channel, const ChannelReverb& reverb)
{
    return Change(channel, [&](Channel& c) { return c.SetReverb(reverb); });
}

Channel* MixerDevice::Find(int channel)
{
    return const_cast<Channel*>(std::as_const(*this).Find(channel));
}

const Channel* MixerDevice::Find(int channel) const
{
    // Keeps kNoChannel and kAllChannels from being turned into an index.
    if (channel < 0) {
        return nullptr;
    }
    // The remainder is the channel's place: 643 is 5 * 128 + 3, so it leads to channel 3. The
    // number is compared as well, because that channel may have been given a newer one, and an
    // ended channel keeps its number until it is taken again.
    const Channel& found = mChannels[std::size_t(channel) % mChannels.size()];
    return found.GetNumber() == channel && found.IsPlaying() ? &found : nullptr;
}

// Takes a free channel, else the oldest of the least important. Its number combines a counter and its index.
Channel* MixerDevice::TakeChannel(int rate, bool flat, int priority)
{
    // Compares priority first and then the number, which is lower for the sound that began
    // earlier, until the counter wraps.
    const auto importance = [](const Channel& c) { return std::pair(c.GetPriority(), c.GetNumber()); };
    Channel* best = nullptr;
    std::size_t place = 0;
    for (std::size_t i = 0; i < mChannels.size(); ++i) {
        Channel& channel = mChannels[i];
        const bool free = !channel.IsPlaying();
        // Equal priority is enough to replace a playing sound: a new sound of 128 can replace
        // another of 128, but not one of 129.
        if (free ||
            (channel.GetPriority() <= priority && (!best || importance(channel) < importance(*best)))) {
            best = &channel;
            place = i;
        }
        // Only a free channel that has finished dying away ends the search early.
        if (free && !channel.IsDyingAway()) {
            break;
        }
    }
    if (best) {
        // Wrapping at 2^24 keeps the number within a positive int. With the counter at 5 and place
        // 3 it is 643.
        mPlays = (mPlays + 1) % (1u << 24);
        best->Begin(int(mPlays * mChannels.size() + place), rate, flat);
        best->SetPriority(priority);
    }
    return best;
}

// The action runs under mMutex, so it must not call device functions that lock. It returns false
// to refuse a value. For an ended sound it isn't run, and the message that the sound has ended
// stays.
template <class Action> bool MixerDevice::Change(int channel, Action action)
{
    const std::scoped_lock lock(mMutex);
    Channel* found = Find(channel);
    return TellFound(found != nullptr) && Tell(action(*found), "The value is out of range");
}

} // namespace snd

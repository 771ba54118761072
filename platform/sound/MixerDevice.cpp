/*
 * Opens a device and moves mixed sound to the sound card or to whoever calls Render. With a card,
 * the output's callback calls Mix while mWorker keeps the streams supplied; without one, Render
 * and Update serve the streams themselves. Update runs once a frame: it replaces a lost card,
 * applies channel changes together and deletes buffers that removed samples left behind. mMutex
 * guards channels, streams and old buffers, and functions that lock it must not be called while it
 * is held.
 */
#include "platform/sound/MixerDevice.h"

#include "platform/sound/SampleBank.h"
#include "platform/sound/StreamFeed.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace snd {

namespace {

// Together with the 24-bit counter in TakeChannel this fills the range of a positive int exactly:
// (2^24 - 1) * 128 + 127 is 2^31 - 1. More channels would overflow the channel numbers.
constexpr int kChannels = 128;
constexpr std::size_t kRenderFrames = 1024; // per step without a sound card, so that streams keep up

struct Driver {
    std::string_view name;
    int speakers; // 0: as many as the sound card has
};
constexpr Driver kDrivers[] = {{"device", 0}, {"manual", 2}, {"manual 5.1", 6}};

} // namespace

std::unique_ptr<Device> Device::Open(std::string_view driver, int output)
{
    const auto found = std::ranges::find(kDrivers, driver, &Driver::name);
    if (found == std::end(kDrivers)) {
        return nullptr;
    }
    const bool card = found->speakers == 0;
    // A card starts in stereo, to match the initial mSpeakers, whatever it reports. Only the card
    // gets the limiter, so manual drivers return the mix without it.
    std::unique_ptr<Mixer> mixer = Mixer::Open(card ? 2 : found->speakers, card);
    if (!mixer) {
        return nullptr;
    }
    auto device = std::make_unique<MixerDevice>(std::move(mixer), output,
                                                card ? SpeakerOutput::CountSpeakers() : found->speakers);
    if (card && !device->ConnectSoundCard()) {
        return nullptr;
    }
    return device;
}

std::string Device::GetName()
{
    return SpeakerOutput::GetName();
}

MixerDevice::MixerDevice(std::unique_ptr<Mixer> mixer, int output, int cardSpeakers)
    : mMixer(std::move(mixer)), mCardSpeakers(cardSpeakers)
{
    // Direct voices go by the card's speaker count, which can differ from the mixer's: a card with
    // 6 speakers still starts with a stereo mix.
    if (output == 2) {
        mDirect.emplace(mCardSpeakers);
    }
    for (int i = 0; i < kChannels; ++i) {
        mChannels.emplace_back(mScene);
    }
}

// Takes the speaker count from the mixer, so the mixer has to be changed before this is called.
// The callback uses Mix and not Render, which keeps stream work off the card's thread.
void MixerDevice::OpenOutput()
{
    mOutput =
        SpeakerOutput::Open(mMixer->GetSpeakers(), kMixRate, [this](std::span<float> block) { Mix(block); });
    if (mOutput) {
        mOutput->Start();
    }
}

// While the sound card is missing, sounds continue unheard, so that they still end.
void MixerDevice::KeepConnected()
{
    constexpr std::chrono::seconds kPause(1);
    const auto now = std::chrono::steady_clock::now();
    // The time is noted even while the card works, so a loss counts only from the last frame. The
    // cap matters on the first call, when mLastUpdate is still the clock's epoch, and after a long
    // stall: at most 44100 frames are mixed.
    const auto passed = std::min<std::chrono::duration<float>>(now - std::exchange(mLastUpdate, now), kPause);
    // The worker exists from the first successful connection on, so it still tells that a card is
    // in use while mOutput is null.
    const bool hasCard = mWorker.joinable();
    if (!hasCard || (mOutput && mOutput->IsConnected())) {
        return;
    }
    mOutput.reset();
    if (now >= mNextLook) {
        mNextLook = now + kPause;
        OpenOutput();
    }
    if (!mOutput) {
        // A frame of 16 ms gives 705 frames, or 1410 values in stereo.
        const auto frames = std::size_t(passed.count() * kMixRate);
        std::vector<float> unheard(frames * std::size_t(mMixer->GetSpeakers()));
        Mix(unheard);
    }
}

void MixerDevice::SetSpeakers(Speakers speakers)
{
    constexpr int kSurround = 6; // if the card doesn't report it; missing speakers are mixed into the others
    // Choosing the same speakers again must not interrupt the sound by reopening the output.
    if (std::exchange(mSpeakers, speakers) == speakers) {
        return;
    }
    const bool hasCard = mWorker.joinable();
    int count = speakers == Speakers::Mono ? 1 : 2;
    if (!hasCard) {
        // A manual driver keeps its speaker count, because the caller of Render sizes its blocks
        // by it.
        count = mMixer->GetSpeakers();
    } else if (speakers == Speakers::Surround) {
        // A card that reports 8 speakers gets 8; one that reports 2 gets 6.
        count = mCardSpeakers > 2 ? mCardSpeakers : kSurround;
    }
    mOutput.reset(); // no mixing while the speakers change
    {
        const std::scoped_lock lock(mMutex);
        mMixer->SetSpeakers(count, speakers == Speakers::Headphones);
    }
    if (hasCard) {
        OpenOutput();
    }
}

bool MixerDevice::ConnectSoundCard()
{
    OpenOutput();
    if (mOutput) {
        // mWorker is declared after the mutex, the streams and mWake, so destruction stops and
        // joins it before they go.
        mWorker = std::jthread([this](const std::stop_token& stop) { Work(stop); });
    }
    return mOutput != nullptr;
}

// Doesn't take mMutex, so the card's thread never waits for it here. Calls must not overlap:
// Update mixes only after the output is closed.
void MixerDevice::Mix(std::span<float> block)
{
    mMixer->Render(block);
    ++mScene.blocks;
}

void MixerDevice::Render(std::span<float> block)
{
    while (!block.empty()) {
        ServeStreams();
        // The block's size counts values, not frames. In stereo, 5000 values are mixed as 2048,
        // 2048 and 904, with streams served before each step.
        const std::size_t count = std::min(block.size(), kRenderFrames * std::size_t(mMixer->GetSpeakers()));
        Mix(block.first(count));
        block = block.subspan(count);
    }
}

void MixerDevice::Update()
{
    KeepConnected();
    // Has to come before the lock below, because ServeStreams locks mMutex itself.
    if (!mWorker.joinable()) {
        ServeStreams();
    }
    const std::scoped_lock lock(mMutex);
    alDeferUpdatesSOFT(); // applies all changes at once
    for (Channel& channel : mChannels) {
        channel.Update();
    }
    alProcessUpdatesSOFT();
    std::erase_if(mOldBuffers, [](ALuint buffer) {
        // Clears any earlier error, so that the check below sees only this deletion. A buffer
        // still in use stays in the list and is tried again next frame.
        alGetError();
        alDeleteBuffers(1, &buffer); // fails while a channel uses it
        return alGetError() == AL_NO_ERROR;
    });
}

Stats MixerDevice::GetStats() const
{
    const std::scoped_lock lock(mMutex);
    return {int(std::ranges::count_if(mChannels, &Channel::IsPlaying)), mMemory, mMixer->GetCpuPercent()};
}

std::unique_ptr<Bank> MixerDevice::LoadBank(const std::string& path, std::uint32_t mode,
                                            const std::vector<int>* only)
{
    std::shared_ptr<const BankFile> file = BankFile::Open(path);
    if (!Tell(file != nullptr, "The file is missing or no tar archive of sounds")) {
        return nullptr;
    }
    std::vector<int> all(file->members.size());
    std::iota(all.begin(), all.end(), 0);
    auto bank = std::make_unique<SampleBank>(*this, file, (mode & (Soft2D | Hard2D)) != 0);
    for (const int index : only ? *only : all) {
        const bool exists = index >= 0 && std::size_t(index) < all.size();
        if (exists && !bank->Load(index)) { // a list may name more than the bank has
            // Returning destroys the bank, which removes the samples loaded so far. That leaves
            // the error message intact, as RemoveSample doesn't call Tell.
            Tell(false, file->members[std::size_t(index)].name + " in it is no sound that can be played");
            return nullptr;
        }
    }
    return bank;
}

// Samples are known by their address, so the caller must keep them in place until RemoveSample.
// One second of mono at 44100 Hz counts as 88200 bytes.
void MixerDevice::AddSample(const Sample& sample, const SampleBuffer& buffer)
{
    mSamples[&sample] = buffer;
    mMemory += std::size_t(sample.frames) * std::size_t(buffer.channels) * sizeof(std::int16_t);
}

void MixerDevice::RemoveSample(const Sample& sample)
{
    const SampleBuffer buffer = mSamples.at(&sample);
    mSamples.erase(&sample);
    mMemory -= std::size_t(sample.frames) * std::size_t(buffer.channels) * sizeof(std::int16_t);
    const std::scoped_lock lock(mMutex);
    for (Channel& channel : mChannels) {
        if (channel.GetSample() == buffer.id) {
            channel.End();
        }
    }
    // An ended channel may still hold the buffer while it fades, so Update deletes it later.
    mOldBuffers.push_back(buffer.id);
}

std::unique_ptr<Stream> MixerDevice::OpenStream(const std::string& path, std::uint32_t mode)
{
    auto feed = std::make_shared<StreamFeed>(*this, path, mode, mStreamBuffer);
    // Does the first work on the caller's thread, so that a failure can be returned as null. With
    // NonBlocking the worker or Update does it later.
    if ((mode & NonBlocking) == 0) {
        feed->Work();
    }
    if (!Tell(feed->GetState() != Failed, "The file is missing or no tar archive of sounds")) {
        return nullptr;
    }
    const std::scoped_lock lock(mMutex);
    mStreams.push_back(feed);
    mHasWork = true;
    mWake.notify_one();
    return std::make_unique<FileStream>(*this, std::move(feed));
}

// A ServeStreams already under way holds its own reference, so the feed may still work once after
// this.
void MixerDevice::RemoveStream(const StreamFeed& stream)
{
    const std::scoped_lock lock(mMutex);
    std::erase_if(mStreams, [&](const auto& feed) { return feed.get() == &stream; });
}

void MixerDevice::Work(const std::stop_token& stop)
{
    while (!stop.stop_requested()) {
        ServeStreams();
        std::unique_lock lock(mMutex);
        // The flag is tested and cleared under the lock, so a request made while streams were
        // being served isn't lost. Otherwise streams are served again after 20 ms.
        mWake.wait_for(lock, stop, std::chrono::milliseconds(20),
                       [this] { return std::exchange(mHasWork, false); });
    }
}

void MixerDevice::ServeStreams()
{
    std::vector<std::shared_ptr<StreamFeed>> streams;
    {
        const std::scoped_lock lock(mMutex);
        // Copies the list so that mMutex is free during Work: feeds lock themselves first and then
        // call device functions that take mMutex.
        streams = mStreams;
    }
    for (const auto& stream : streams) {
        stream->Work();
    }
}

void MixerDevice::SetMasterVolume(int volume)
{
    const std::scoped_lock lock(mMutex);
    mScene.masterVolume = std::clamp(volume, 0, 255);
    for (Channel& channel : mChannels) {
        channel.ApplyVolume();
    }
}

void MixerDevice::SetListener(int index, int count, const BFVector3& position, const BFVector3& forward,
                              const BFVector3& up)
{
    const std::scoped_lock lock(mMutex);
    // The count is stored even if the index is then refused.
    mScene.listenerCount = std::clamp(count, 1, int(mScene.listeners.size()));
    if (index < 0 || index >= mScene.listenerCount) {
        return;
    }
    Listener& listener = mScene.listeners[std::size_t(index)];
    listener.position = position;
    // Zero if the two are parallel or one is zero. Up is recomputed below to be perpendicular:
    // forward (0,0,1) with up (0,1,1) gives right (1,0,0) and up (0,1,0).
    const BFVector3 right = up.Cross(forward);
    if (!right.IsZero()) { // else the listener keeps the old directions
        listener.right = right.GetNormalized();
        listener.forward = forward.GetNormalized();
        listener.up = listener.forward.Cross(listener.right);
    }
}

bool MixerDevice::SetReverb(const Reverb& reverb)
{
    const std::scoped_lock lock(mMutex);
    return Tell(mScene.reverb.SetReverb(reverb), "A value of the reverb is not a number");
}

// Success clears the last error, so callers can pass their message unconditionally. mError has no
// lock, so the functions that streams call from the worker must not use this.
bool MixerDevice::Tell(bool success, std::string_view error) const
{
    mError = success ? std::string_view() : error;
    return success;
}

} // namespace snd

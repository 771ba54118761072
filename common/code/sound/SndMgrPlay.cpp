#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/sound/SndEmitter.h"
#include "common/code/sound/SndMgr.h"

namespace {

constexpr std::int32_t kWeaponBank = 0x5A0000;
constexpr float kLongestLoop = 1; // seconds that a weapon's loop plays, unless KeepLoop extends it

constexpr std::int32_t kInterfaceOff = 0x56000C;
// Indexed by kind; -1 is silent.
constexpr std::int32_t kInterfaceSounds[] = {
    0x56000D, 0x560004, 0x560009, 0x56000E, 0x56000B, 0x56000A, 0x560011,
    0x560002, 0x560011, 0x560011, -1,       0x560001, 0x560002, 0x560001,
};

} // namespace

SndChannel* SndMgr::PlaySound(std::int32_t id, const SndPlayOptions& options)
{
    SoundEvent* event = IsUp() ? FindSoundEvent(id) : nullptr;
    if (!event || !event->PassesPercentChance()) {
        return nullptr;
    }
    if (!mHasFocus && !event->IsLooping() && !event->IsRepeating()) {
        return nullptr; // lasting sounds start anyway, and are heard when the focus returns
    }
    event->SelectVariation(options.recording);
    const SndEmitter* const emitter = options.emitter;
    const snd::Sample* sample = FindSample(*event, emitter && emitter->HasFlags(SndEmitter::kAtListener));
    const int channel =
        sample ? mDevice->Play(*sample, event->mPriority) : snd::kNoChannel; // paused until all is set
    if (channel == snd::kNoChannel) {
        return nullptr;
    }
    SndChannel& sound = GetFreeChannel();
    sound = {.mEvent = event,
             .mChannel = channel,
             .mLevel = options.level.value_or(float(event->GetFirstVolume())),
             .mGain = options.gain,
             .mHasEmitter = emitter != nullptr,
             .mSpeaker = options.speaker,
             .mStartTime = BFClockMgr::Get()->GetSystemTimer().GetTime()};
    sound.mFade.StartIn(options.fadeIn);
    if (event->IsLooping() && SoundBank::GetBaseID(id) == kWeaponBank) {
        sound.mStopTime = BFClockMgr::Get()->GetTime() + kLongestLoop;
    }

    mDevice->SetLoop(channel, event->IsLooping());
    if (emitter || options.in3D) {
        PlaceSound(sound, emitter);
    } else if (const int pan = event->mPan != -1 ? event->mPan : options.pan; pan != -1) {
        mDevice->SetPan(channel, pan);
    }
    if (event->mFreqDepth != 0) {
        SetChannelOcclusion(channel, BFRandom::GetShared().GetIntInRange(0, event->mFreqDepth));
    }
    if (emitter) {
        SetChannelVolume(channel, emitter->GetVolume(), event->mVolumeLine);
    } else {
        ApplyVolume(sound);
    }
    mDevice->SetPaused(channel, !mHasFocus);
    return &sound;
}

bool SndMgr::HasJustBegun(std::int32_t id) const
{
    constexpr float kMoment = 0.05f; // less than between two shots of any gun
    const float now = BFClockMgr::Get()->GetSystemTimer().GetTime();
    return std::ranges::any_of(mChannels, [id, now](const SndChannel& sound) {
        const float passed = now - sound.mStartTime; // negative if the clock was set back
        return sound.mEvent && sound.mEvent->mID == id && passed >= 0 && passed < kMoment;
    });
}

void SndMgr::PlaceSound(const SndChannel& sound, const SndEmitter* emitter)
{
    const SoundEvent& event = *sound.mEvent;
    if (!mDevice->SetDistances(sound.mChannel, event.mMinDistance, event.mMaxDistance)) {
        BFErrorRecord("SndMgr::PlaySoundA", 3483)
            << "FSOUND_3D_SetMinMax() failed\n\t" << mDevice->GetError() << '\n';
    }
    if (event.mStartPosition != 0) {
        mDevice->SetOffset(sound.mChannel, std::uint32_t(event.mStartPosition));
    }
    if (!emitter) {
        return;
    }
    SetChannelPosition(sound.mChannel, emitter->GetHeardPosition());
    if (event.mPitchLow != 0 && event.mPitchHigh != 0) {
        const float semitones =
            BFRandom::GetShared().GetFloatInRange(-float(event.mPitchLow), float(event.mPitchHigh));
        mDevice->SetFrequency(sound.mChannel, int(ShiftFrequency(sound.mChannel, semitones)));
    }
}

SndChannel& SndMgr::GetFreeChannel()
{
    auto place = std::ranges::find(mChannels, nullptr, &SndChannel::mEvent);
    if (place == mChannels.end()) { // in menus, nothing else frees ended sounds
        place = std::ranges::find_if(
            mChannels, [this](const SndChannel& sound) { return !mDevice->IsPlaying(sound.mChannel); });
    }
    return place == mChannels.end() ? mChannels.emplace_back() : *place;
}

bool SndMgr::StopSound(SndChannel* sound)
{
    if (!sound) {
        BFErrorRecord("SndMgr::StopSound", 3991) << "Sound doesn't exist.";
        return false;
    }
    const bool stopped = mDevice->Stop(sound->mChannel);
    *sound = {};
    return stopped;
}

void SndMgr::KeepLoop(int channel, float seconds)
{
    const auto sound = std::ranges::find(mChannels, channel, &SndChannel::mChannel);
    if (channel != snd::kNoChannel && sound != mChannels.end() && sound->mStopTime != 0) {
        sound->mStopTime = BFClockMgr::Get()->GetTime() + seconds;
    }
}

void SndMgr::UpdateChannelRecords()
{
    const BFClockMgr& clock = *BFClockMgr::Get();
    for (SndChannel& sound : mChannels) {
        if (!sound.mEvent) {
            continue;
        }
        if (sound.mStopTime != 0 && sound.mStopTime <= clock.GetTime()) {
            BFErrorRecord("SndMgr::UpdateActionPhase", 5332)
                << "12345 had to stop a repeating weapon sound\n";
            StopSound(&sound);
        } else if (sound.mSpeaker != kNobody && !FindSpeaker(sound.mSpeaker)) {
            StopSound(&sound);
        } else if (!mDevice->IsPlaying(sound.mChannel)) {
            sound = {};
        } else if (sound.mFade.Step(clock.GetFrameTime())) {
            ApplyVolume(sound);
            if (sound.mFade.IsSilent()) {
                StopSound(&sound);
            }
        }
    }
}

// A level below 255 reduces the volume, so that a volume slider can preview its setting.
void SndMgr::PlayInterfaceSound(int kind, bool on, int level)
{
    if (!IsPlaying() && !IsInShell()) {
        return;
    }
    const bool isKnown = kind >= 0 && std::size_t(kind) < std::size(kInterfaceSounds);
    const std::int32_t id = !on ? kInterfaceOff : isKnown ? kInterfaceSounds[kind] : -1;
    if (!HasJustBegun(id)) { // several panels may slide in at once
        PlaySound(id, {.gain = float(level) / 255});
    }
}

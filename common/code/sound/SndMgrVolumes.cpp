/*
 * Combines levels in decibels, gains, fades, deafness and the player's options into the volumes
 * set on the sound device. The ApplyVolume functions multiply a sound's or stream's own factors,
 * and SetChannelVolume then scales the result by the options. Deafness is the countdown
 * mDeafenedFor, from which UpdateDeafening derives the mDeafenFactor that they read; starting it
 * only sets the time, so the volumes follow at the next update.
 */
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/sound/SndEmitterPools.h"
#include "common/code/sound/SndMgr.h"

#include <cmath>

namespace {

constexpr std::int32_t kInterfaceBank = 0x560000;
constexpr std::int32_t kMusicSlider = 0x560000; // event of the music volume slider
constexpr std::int32_t kRinging = 0x1000A;      // event of the ringing in the ears
constexpr std::int32_t kExplosionBank = 0x70000;

} // namespace

int SndMgr::DbToVolume(float db)
{
    // 0 dB gives 255 and -6 dB gives 127. Positive levels exceed 255, up to 255000 at 60 dB, and
    // are reduced only by later factors.
    constexpr float kLoudest = 60; // above this, all is at the device's limit, however low the options are
    return int(255 * std::pow(10.0f, std::min(db, kLoudest) * 0.05f));
}

float SndMgr::VolumeToDb(int volume)
{
    // Zero has no logarithm, so silence gets a fixed floor. Volumes above 255 count as 0 dB.
    constexpr float kSilence = -96;
    return volume >= 255 ? 0 : volume <= 0 ? kSilence : 20 * std::log10(float(volume) / 255);
}

float SndMgr::ShiftFrequency(int channel, float semitones) const
{
    return float(mDevice->GetFrequency(channel)) * std::exp2(semitones / 12);
}

bool SndMgr::HasHighQuality() const
{
    return IsUp() && mOptions->mAudio.mSoundQuality != 0;
}

float SndMgr::GetEffectsLevel() const
{
    return float(mOptions->mAudio.mSfxVolume * mOptions->mAudio.mMasterVolume) * 0.01f;
}

void SndMgr::ApplyAudioOptions()
{
    if (!IsUp()) {
        return;
    }
    mDevice->SetSpeakers(snd::Speakers(mOptions->mAudio.mSpeakerMode));
    if (mOptions->mAudio.mEaxEnabled) {
        SetReverbProperties(mReverb);
    } else {
        mDevice->SetReverb(snd::Reverb());
    }
    SetMasterLevel(1);
    for (const SndStreamRef& stream : mStreams) {
        ApplyVolume(*stream);
    }
    mEmitters->ForEachInWorld([](SndEmitter& emitter) { emitter.UpdateVolume(); });
}

void SndMgr::SetMasterLevel(float level)
{
    mDevice->SetMasterVolume(int(level * GetEffectsLevel() * 255));
}

void SndMgr::SetChannelVolume(int channel, int volume, int volumeLine) const
{
    // Indexed by the values of SoundEvent::VolumeLine, so both must keep the same order.
    static constexpr int BFAudioOptions::* kLines[] = {
        &BFAudioOptions::mSfxVolume, &BFAudioOptions::mMusicVolume, &BFAudioOptions::mRadioVolume,
        &BFAudioOptions::mHeadsetVolume};
    // Values outside the enum are treated as effects, which also keeps the index within kLines.
    const bool isKnown = volumeLine > SoundEvent::kEffects && volumeLine <= SoundEvent::kHeadset;
    const BFAudioOptions& options = mOptions->mAudio;
    // Music at 8 and master at 5 give 40, so a volume of 255 becomes 255 * 40 / 100 = 102.
    const int scale = options.*kLines[isKnown ? volumeLine : SoundEvent::kEffects] * options.mMasterVolume;
    mDevice->SetVolume(channel, volume * scale / 100, isKnown); // effects follow the master volume too
}

void SndMgr::ApplyVolume(const SndChannel& sound) const
{
    const SoundEvent& event = *sound.mEvent;
    const float volume =
        float(DbToVolume(sound.mLevel)) * sound.mGain * sound.mFade.GetLevel() * GetDeafenFactor(event);
    if (SoundBank::GetBaseID(event.mID) == kInterfaceBank) { // also heard while the game is silenced
        const float slider = event.mID == kMusicSlider ? float(mOptions->mAudio.mMusicVolume) * 0.1f : 1;
        mDevice->SetVolume(sound.mChannel, int(volume * GetEffectsLevel() * slider), true);
    } else {
        SetChannelVolume(sound.mChannel, int(volume), event.mVolumeLine);
    }
}

void SndMgr::ApplyVolume(const SndStream& stream) const
{
    if (stream.IsStarted()) {
        const float deafenFactor = &stream == mMusic.get() ? 1 : mDeafenFactor; // doesn't affect menu music
        const float volume = float(stream.mVolume) * stream.mGain * stream.mFade.GetLevel() * deafenFactor;
        SetChannelVolume(stream.mChannel, int(volume), stream.mEvent->mVolumeLine);
    }
}

void SndMgr::SetChannelOcclusion(int channel, int amount) const
{
    if (SupportsEAX() && mOptions->mAudio.mEaxEnabled) {
        const int level = -std::clamp(amount, 0, 10000);
        mDevice->SetReverb(channel, {.directHF = level,
                                     .roomHF = level,
                                     .occlusion = level,
                                     .occlusionLFRatio = 0.25f,
                                     .occlusionRoomRatio = 5,
                                     .occlusionDirectRatio = 5});
    }
}

float SndMgr::GetDeafenFactor(const SoundEvent& event) const
{
    const bool isHeard = event.mID == kRinging || SoundBank::GetBaseID(event.mID) == kExplosionBank;
    return isHeard ? 1 : mDeafenFactor;
}

void SndMgr::StartDeafening(float seconds)
{
    // Stops an earlier ringing before mRingChannel is overwritten; afterwards its channel would be
    // unknown.
    EndRinging();
    // Without the ringing, there is no deafness either. Two seconds of deafness give a ringing
    // that fades for five.
    if (SndChannel* ringing = PlaySound(kRinging)) {
        ringing->mFade.TurnOut(seconds * 2.5f);
        mRingChannel = ringing->mChannel;
        mDeafenedFor = seconds;
    }
}

void SndMgr::EndDeafening(bool isMale)
{
    // Comes first so that mDeafenFactor is back at 1 when the cry starts.
    EndRinging();
    PlayLastCry(isMale);
}

void SndMgr::PlayLastCry(bool isMale)
{
    constexpr std::int32_t kWomanDies = 0x10002, kManDies = 0x10003;
    PlaySound(isMale ? kManDies : kWomanDies);
}

void SndMgr::EndRinging()
{
    if (IsUp()) {
        mDevice->Stop(mRingChannel); // the ringing outlasts the deafness
    }
    if (mDeafenedFor > 0) {
        mDeafenedFor = 0;
        // The countdown is already zero, so this restores the volumes now instead of at the next
        // update.
        UpdateDeafening();
    }
}

void SndMgr::UpdateDeafening()
{
    constexpr float kDeepest = 6; // with this many seconds left, almost nothing is heard
    const bool wasDeafened = mDeafenFactor < 1;
    // Time counts only while the game is being played; otherwise the deafness stays as it is.
    if (IsPlaying()) {
        mDeafenedFor = std::max(mDeafenedFor - BFClockMgr::Get()->GetFrameTime(), 0.0f);
    }
    // Three seconds left give 0.5, and hearing returns gradually as they pass; from 5.4 seconds
    // upwards the factor stays at 0.1.
    mDeafenFactor = std::clamp(1 - mDeafenedFor / kDeepest, 0.1f, 1.0f);
    // Skips the work while hearing is normal, but lets the update through that brings the factor
    // back to 1.
    if (!wasDeafened && mDeafenFactor == 1) {
        return;
    }
    for (const SndChannel& sound : mChannels) {
        if (sound.mEvent && !sound.mHasEmitter) {
            ApplyVolume(sound);
        }
    }
    for (const SndStreamRef& stream : mStreams) {
        ApplyVolume(*stream);
    }
    mEmitters->ForEachInWorld([](SndEmitter& emitter) { emitter.UpdateVolume(); });
}

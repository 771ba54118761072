#include "common/code/sound/ResidentSndEmitter.h"

#include "common/code/framework/BFClockMgr.h"
#include "common/code/sound/SndMgr.h"

namespace {

constexpr std::int32_t kOwnSoundBank = 0x5B0000; // the player's own sounds

} // namespace

void ResidentSndEmitter::SetSoundEvent(std::int32_t id)
{
    if (GetEvent() && GetEvent()->mID == id) {
        return; // keeps flags that have been set since
    }
    const bool isOwnSound = SoundBank::GetBaseID(id) == kOwnSoundBank;
    SetFlags(kAtListener, isOwnSound);
    SetFlags(kIn3D, !isOwnSound);
    SetEvent(SndMgr::Get()->FindSoundEvent(id));
}

void ResidentSndEmitter::StartChannel()
{
    const SoundEvent* event = GetEvent();
    if (!event) {
        return;
    }
    if (event->mType == SoundEvent::Type::StopAndGo || event->IsLooping()) {
        StopChannel(); // other sounds may overlap, like shots
    }
    const SndChannel* sound =
        SndMgr::Get()->PlaySound(event->mID, {.recording = mRecording, .emitter = this});
    if (!sound) {
        return;
    }
    mChannel = sound->mChannel;
    TellSpeaker(true);
    if (event->IsRepeating()) {
        SetFlags(kRepeating, true);
        SetFlags(kPausing, false);
    }
}

void ResidentSndEmitter::StopChannel()
{
    if (mChannel != snd::kNoChannel) {
        SndMgr::Get()->GetDevice()->Stop(mChannel);
        mChannel = snd::kNoChannel;
        TellSpeaker(false);
    }
}

void ResidentSndEmitter::KeepLoop(float seconds) const
{
    SndMgr::Get()->KeepLoop(mChannel, seconds);
}

bool ResidentSndEmitter::IsChannelPlaying() const
{
    return mChannel != snd::kNoChannel && SndMgr::Get()->GetDevice()->IsPlaying(mChannel);
}

void ResidentSndEmitter::UpdateVolume()
{
    if (mChannel != snd::kNoChannel) {
        SndMgr::Get()->SetChannelVolume(mChannel, GetVolume(), GetEvent()->mVolumeLine);
    }
}

void ResidentSndEmitter::Reset()
{
    StopChannel();
    mRecording = -1;
    SndEmitter::Reset();
}

void ResidentSndEmitter::Update()
{
    if (mChannel != snd::kNoChannel) {
        SndMgr::Get()->SetChannelPosition(mChannel, GetHeardPosition());
    }
    SndEmitter::Update();
}

void ResidentSndEmitter::ReturnToPool()
{
    SndMgr::Get()->ReturnResidentSndEmitterToPool(this);
}

void MovingSndEmitter::Play()
{
    SetFlags(kAutoRelease, true); // even if inaudible now: it would start too late when it comes into earshot
    ResidentSndEmitter::Play();
}

void MovingSndEmitter::Reset()
{
    ResidentSndEmitter::Reset();
    mVelocity = {};
}

void MovingSndEmitter::Update()
{
    if (IsActive()) {
        SetPosition(GetPosition() + mVelocity * BFClockMgr::Get()->GetFrameTime());
    }
    ResidentSndEmitter::Update();
}

void MovingSndEmitter::ReturnToPool()
{
    SndMgr::Get()->ReturnMovingSndEmitterToPool(this);
}

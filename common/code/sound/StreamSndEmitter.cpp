#include "common/code/sound/StreamSndEmitter.h"

#include "common/code/sound/SndMgr.h"

void StreamSndEmitter::SetStream(const BFString& name)
{
    if (const SoundEvent* event = SndMgr::Get()->FindStreamEvent(name)) {
        SetFlags(kIn3D, false);
        SetEvent(event);
        mName = name;
    }
}

void StreamSndEmitter::StartChannel()
{
    if (mName.IsEmpty()) {
        return;
    }
    mStream = SndMgr::Get()->PlayStream(mName, 0, HasFlags(kIn3D));
    if (mStream) {
        mStream->mPosition = GetPosition();
        mStream->mSpeaker = HasFlags(kVoice) ? GetSpeaker() : kNobody;
        UpdateVolume();
    }
}

void StreamSndEmitter::StopChannel()
{
    if (mStream) {
        SndMgr::Get()->DoStopStream(*mStream);
        mStream.reset();
    }
}

bool StreamSndEmitter::IsChannelPlaying() const
{
    return mStream && mStream->mStream;
}

void StreamSndEmitter::UpdateVolume()
{
    if (!mStream) {
        return;
    }
    const SndMgr& sound = *SndMgr::Get();
    mStream->mGain = GetGain();
    if (!HasFlags(kIn3D)) {
        const float distance = BFVector3::Distance(sound.GetListenerPosition(), GetPosition());
        mStream->mGain *= SndMgr::DbToGain(GetRolloffDb(distance));
    }
    sound.ApplyVolume(*mStream);
}

void StreamSndEmitter::Reset()
{
    StopChannel();
    SndEmitter::Reset();
    mName.Clear();
}

void StreamSndEmitter::Update()
{
    if (mStream && mStream->IsStarted() && HasFlags(kIn3D)) {
        SndMgr::Get()->SetChannelPosition(mStream->mChannel, GetPosition());
    }
    SndEmitter::Update();
}

void StreamSndEmitter::ReturnToPool()
{
    SndMgr::Get()->ReturnStreamSndEmitterToPool(this);
}

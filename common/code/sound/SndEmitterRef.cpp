#include "common/code/sound/SndEmitterRef.h"

#include "common/code/sound/ResidentSndEmitter.h"
#include "common/code/sound/SndMgr.h"

SndEmitterRef& SndEmitterRef::operator=(SndEmitterRef&& other) noexcept
{
    if (this != &other) {
        Release();
        Hold(other.Leave());
    }
    return *this;
}

void SndEmitterRef::Hold(SndEmitter* emitter)
{
    mEmitter = emitter;
    if (emitter) {
        emitter->mHolder = this;
    }
}

SndEmitter* SndEmitterRef::Leave()
{
    if (mEmitter) {
        mEmitter->mHolder = nullptr;
    }
    return std::exchange(mEmitter, nullptr);
}

void SndEmitterRef::Release()
{
    if (SndEmitter* const emitter = Leave()) {
        emitter->ReturnToPool();
    }
}

void SndEmitterRef::Play(std::int32_t event, const BFVector3& point, float level)
{
    Release();
    SndMgr* const sounds = SndMgr::Get();
    ResidentSndEmitter* const emitter =
        sounds && sounds->FindSoundEvent(event) ? sounds->GetResidentSndEmitterFromPool() : nullptr;
    if (emitter) {
        Hold(emitter);
        emitter->SetSoundEvent(event);
        emitter->SetFlags(SndEmitter::kIn3D, true);
        emitter->SetPosition(point);
        emitter->SetLevel(level);
        emitter->Play();
    }
}

void SndEmitterRef::SetPosition(const BFVector3& point)
{
    if (mEmitter) {
        mEmitter->SetPosition(point);
    }
}

bool SndEmitterRef::IsPlaying() const
{
    return mEmitter && mEmitter->IsActive();
}

#include "common/code/sound/SndEmitterPools.h"
#include "common/code/sound/SndMgr.h"

namespace {

template <class T> void ReportUnknown(const char* method, unsigned line, const char* text, T* emitter)
{
    BFErrorRecord(method, line) << text << std::uintptr_t(emitter) << "] to delete.\n";
}

} // namespace

ResidentSndEmitter* SndMgr::GetResidentSndEmitterFromPool()
{
    return IsUp() ? mEmitters->resident.Take() : nullptr;
}

StreamSndEmitter* SndMgr::GetStreamSndEmitterFromPool()
{
    return IsUp() ? mEmitters->stream.Take() : nullptr;
}

MovingSndEmitter* SndMgr::GetMovingSndEmitterFromPool()
{
    return IsUp() ? mEmitters->moving.Take() : nullptr;
}

LFEEmitter* SndMgr::GetLFEEmitterFromPool()
{
    return IsUp() ? mEmitters->lfe.Take() : nullptr;
}

void SndMgr::ReturnResidentSndEmitterToPool(ResidentSndEmitter* emitter)
{
    mEmitters->resident.Return(emitter);
}

void SndMgr::ReturnStreamSndEmitterToPool(StreamSndEmitter* emitter)
{
    if (!mEmitters->stream.Return(emitter)) {
        ReportUnknown("SndMgr::ReturnStreamSndEmitterToPool", 4557, "couldn't find emitter [", emitter);
    }
}

void SndMgr::ReturnMovingSndEmitterToPool(MovingSndEmitter* emitter)
{
    if (!mEmitters->moving.Return(emitter)) {
        ReportUnknown("SndMgr::ReturnMovingSndEmitterToPool", 4666, "Couldn't find MovingSndEmitter [",
                      emitter);
    }
}

void SndMgr::ReturnLFEEmitterToPool(LFEEmitter* emitter)
{
    if (!mEmitters->lfe.Return(emitter)) {
        ReportUnknown("SndMgr::ReturnLFEEmitterToPool", 4719, "Couldn't find LFEEmitter [", emitter);
    }
}

ResidentSndEmitter* SndMgr::PlayEmitterAt(std::int32_t event, const BFVector3& position, bool inSameRoom,
                                          float delay, std::int32_t speaker, int recording)
{
    ResidentSndEmitter* const emitter =
        IsUp() && FindSoundEvent(event) ? GetResidentSndEmitterFromPool() : nullptr;
    if (emitter) {
        emitter->SetSoundEvent(event);
        emitter->SetFlags(SndEmitter::kAutoRelease, true);
        emitter->SetFlags(SndEmitter::kSameRoom, inSameRoom);
        emitter->SetFlags(SndEmitter::kVoice | SndEmitter::kFollows, speaker != kNobody);
        emitter->SetSpeaker(speaker);
        emitter->SetRecording(recording);
        emitter->SetPosition(position);
        emitter->PlayDelayed(delay);
    }
    return emitter;
}

StreamSndEmitter* SndMgr::PlayStreamEmitterAt(const BFString& stream, bool loops, const BFVector3& position,
                                              std::int32_t speaker)
{
    StreamSndEmitter* const emitter =
        IsUp() && FindStreamEvent(stream) ? GetStreamSndEmitterFromPool() : nullptr;
    if (emitter) {
        emitter->SetStream(stream);
        emitter->SetFlags(SndEmitter::kIn3D | SndEmitter::kVoice | SndEmitter::kFollows, true);
        emitter->SetFlags(SndEmitter::kAutoRelease, !loops);
        emitter->SetSpeaker(speaker);
        emitter->SetPosition(position);
        emitter->Play();
    }
    return emitter;
}

void SndMgr::UpdateEmitters()
{
    mEmitters->ForEachInWorld([](SndEmitter& emitter) {
        const bool waits = emitter.HasFlags(SndEmitter::kDelayed);
        if (emitter.HasFlags(SndEmitter::kAutoRelease) && !waits && !emitter.IsActive()) {
            emitter.ReturnToPool();
        } else {
            emitter.Update();
        }
    });
    mEmitters->lfe.ForEach([this](LFEEmitter& emitter) {
        if (!emitter.IsPlaying()) {
            ReturnLFEEmitterToPool(&emitter);
        }
    });
}

void SndMgr::RefreshEmitters()
{
    if (IsPlaying()) {
        mEmitters->ForEachInWorld([](SndEmitter& emitter) { emitter.Update3D(); });
    }
}

void SndMgr::InvalidateEmitterPropagation()
{
    RefreshEmitters();
}

void SndMgr::Propagate(SndEmitter& emitter) const
{
    if (mPropagation && !emitter.HasFlags(SndEmitter::kSameRoom)) {
        mPropagation(emitter);
    } else {
        emitter.SetHeard(1);
    }
}

void SndMgr::PlayLFE(std::int32_t id)
{
    if (HasHighQuality()) {
        LFEEmitter* emitter = GetLFEEmitterFromPool();
        emitter->SetSoundEvent(id);
        emitter->PlayDirect();
    }
}

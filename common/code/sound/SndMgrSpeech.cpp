#include "common/code/sound/SndEmitterPools.h"
#include "common/code/sound/SndMgr.h"

std::optional<BFVector3> SndMgr::FindSpeaker(std::int32_t speaker) const
{
    return mSpeakers.find ? mSpeakers.find(speaker) : std::nullopt;
}

void SndMgr::TellSpeaker(std::int32_t speaker, const SoundEvent* line) const
{
    if (speaker != kNobody && mSpeakers.tell) {
        mSpeakers.tell(speaker, line);
    }
}

SndStreamRef SndMgr::PlayVoiceLine(const SoundEvent& event, std::int32_t speaker)
{
    SndStreamRef stream = IsUp() ? OpenStream(event, false) : nullptr;
    if (stream) {
        stream->mIsVoiceLine = true;
        stream->mSpeaker = speaker;
    }
    return stream;
}

bool SndMgr::IsVoiceStreamPlaying() const
{
    return std::ranges::any_of(
        mStreams, [](const SndStreamRef& stream) { return stream->mStream && stream->mIsVoiceLine; });
}

void SndMgr::StopVoiceOf(std::int32_t speaker)
{
    for (SndChannel& sound : mChannels) {
        if (sound.mEvent && sound.mSpeaker == speaker) {
            StopSound(&sound);
        }
    }
    for (const SndStreamRef& stream : mStreams) {
        if (stream->mSpeaker == speaker) {
            DoStopStream(*stream);
        }
    }
    mEmitters->ForEachInWorld([speaker](SndEmitter& emitter) {
        if (emitter.HasFlags(SndEmitter::kVoice) && emitter.GetSpeaker() == speaker) {
            emitter.Stop();
        }
    });
}

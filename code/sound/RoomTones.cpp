#include "code/sound/RoomTones.h"

#include "code/sound/SoundZones.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/sound/SndMgr.h"

#include <utility>

namespace {

constexpr float kSoft = 1, kQuick = 0.1f; // seconds

void Stop(SndStreamRef& stream, float fade)
{
    if (stream) {
        SndMgr::Get()->DoStopStream(*stream, fade);
        stream.reset();
    }
}

} // namespace

void RoomTones::Play(Tone& tone, const BFString& name, float level)
{
    SndMgr& sounds = *SndMgr::Get();
    const bool hasEnded = tone.stream && !tone.stream->mStream && !tone.stream->mIsDamaged;
    if (tone.name != name || hasEnded) {
        const float fade = mIsOutside ? kSoft : kQuick;
        Stop(tone.stream, fade);
        tone.name = name;
        tone.stream = name.IsEmpty() ? nullptr : sounds.PlayStreamFadeIn(name, fade);
        if (!name.IsEmpty() && !tone.stream) {
            BFErrorRecord("SndMgr::UpdateRoomTone") << "SndMgr::PlayStreamFadeIn returned NULL!\n";
        }
    }
    if (tone.stream && std::exchange(tone.stream->mGain, level) != level) {
        sounds.ApplyVolume(*tone.stream);
    }
}

void RoomTones::Update(const SoundMix& mix)
{
    if (!mix.here) {
        return;
    }
    const bool isSame = mix.other && mix.other->tone == mix.here->tone;
    const bool hearsOther = mix.other && mix.otherTone > 0 && !isSame;
    const BFString& other = hearsOther ? mix.other->tone : BFString();
    if (mTones[0].name != mix.here->tone && mTones[1].name == mix.here->tone) {
        std::swap(mTones[0], mTones[1]); // the listener has passed the middle
    }
    Play(mTones[0], mix.here->tone, isSame ? 1 : mix.hereTone);
    Play(mTones[1], other, mix.otherTone);
    mIsOutside = mix.isOutside;
}

void RoomTones::Clear()
{
    for (Tone& tone : mTones) {
        if (SndMgr::Get()) {
            Stop(tone.stream, kQuick);
        }
        tone = {};
    }
    mIsOutside = true;
}

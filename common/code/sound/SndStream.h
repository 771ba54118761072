#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"
#include "common/code/sound/SndFade.h"
#include "common/code/sound/SndSpeakers.h"
#include "platform/sound/SoundDevice.h"

#include <memory>

struct SoundEvent;

// Music, speech or another long sound, played from its file. When it has ended, mStream is null.
struct SndStream {
    bool IsStarted() const { return mChannel != snd::kNoChannel; } // its file has been opened

    BFString mName; // the name as requested
    const SoundEvent* mEvent = nullptr;
    std::unique_ptr<snd::Stream> mStream;
    int mChannel = snd::kNoChannel;
    int mVolume = 255; // volume of the recording itself
    float mGain = 1;   // attenuation on the way to the listener
    SndFade mFade;
    int mSubStream = -1;             // still to be selected; -1 for none
    std::uint32_t mStart = 0;        // in bytes of 16-bit samples
    float mStartTime = 0;            // earliest start, in game time
    std::int32_t mSpeaker = kNobody; // the sound stops when they can't speak any more
    bool mIsVoiceLine = false;       // waits until the player isn't deafened; others wait for its end
    bool mIs3D = false;
    bool mIsOfScript = false;
    bool mIsDamaged = false; // playing it again would fail, too
    BFVector3 mPosition;
};
using SndStreamRef = std::shared_ptr<SndStream>;

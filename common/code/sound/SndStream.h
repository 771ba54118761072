#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"
#include "common/code/sound/SndFade.h"
#include "common/code/sound/SndSpeakers.h"
#include "platform/sound/SoundDevice.h"

#include <memory>

struct SoundEvent;

// Music, speech or another long sound that is played from its file. Whoever holds one can tell when it has
// ended: then it has no stream any more.
struct SndStream {
    bool IsStarted() const { return mChannel != snd::kNoChannel; } // its file has been opened

    BFString mName; // as it was asked for
    const SoundEvent* mEvent = nullptr;
    std::unique_ptr<snd::Stream> mStream;
    int mChannel = snd::kNoChannel;
    int mVolume = 255; // the recording's own
    float mGain = 1;   // between its place and the listener
    SndFade mFade;
    int mSubStream = -1;             // still to be selected; -1 for none
    std::uint32_t mStart = 0;        // in bytes of 16-bit samples
    float mStartTime = 0;            // of the game's clock; not before
    std::int32_t mSpeaker = kNobody; // whose words they are: they end with him
    bool mIsVoiceLine = false;       // who is deaf misses none, and others wait for its end
    bool mIs3D = false;
    bool mIsOfScript = false;
    bool mIsDamaged = false; // it will not sound another time either
    BFVector3 mPosition;
};
using SndStreamRef = std::shared_ptr<SndStream>;

#pragma once

#include "common/code/sound/SndMgr.h"
#include "platform/movie/MovieFile.h"

// The sound of movies. It bypasses the sound manager's channels, so pausing those doesn't silence it.
class MovieVoice final : public MovieSound {
public:
    void Play(std::span<const std::int16_t> stereo, int rate) override
    {
        snd::DirectOutput* const output = SndMgr::Get()->GetDirectsoundObject();
        if (!output) {
            return;
        }
        if (!mVoice || rate != mRate) {
            mVoice = output->CreateVoice(rate, 2, false);
            mVoice->Start();
            mRate = rate;
        }
        mVoice->Write(stereo);
    }

private:
    std::unique_ptr<snd::PcmVoice> mVoice;
    int mRate = 0;
};

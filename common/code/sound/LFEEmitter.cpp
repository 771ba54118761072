#include "common/code/sound/LFEEmitter.h"

#include "common/code/sound/SndMgr.h"

namespace {

constexpr int kRate = 12000; // rumbles are made for this rate, whatever their files say

} // namespace

void LFEEmitter::PlayDirect()
{
    CreateDSBuffer();
    if (mSound) {
        mSound->Start();
    } else {
        BFErrorRecord("LFEEmitter::PlayDirect", 308) << "CreateDSBuffer failed!\n";
    }
}

void LFEEmitter::CreateDSBuffer()
{
    SndMgr& sound = *SndMgr::Get();
    snd::DirectOutput* output = sound.GetDirectsoundObject();
    if (!output) {
        BFErrorRecord("LFEEmitter::CreateDSBuffer", 137) << "Directsound object is NULL!\n";
        return;
    }
    const std::span<const std::int16_t> samples = sound.GetPCMDataFromID(mEventID);
    if (!samples.empty()) {
        mSound = output->CreateVoice(kRate, 1, true);
        mSound->SetGain(sound.GetEffectsLevel());
        mSound->Write(samples);
    }
}

void LFEEmitter::Reset()
{
    mEventID = -1;
    mSound.reset();
}

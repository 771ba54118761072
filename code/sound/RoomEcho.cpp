#include "code/sound/RoomEcho.h"

#include "code/sound/SoundZones.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/sound/SndMgr.h"

#include <utility>

namespace {

snd::Reverb GetPreset(const SoundZone& zone)
{
    const ReverbPreset* const preset = SndMgr::Get()->GetReverbPreset(zone.reverb);
    return preset ? preset->mProperties : snd::Reverb();
}

} // namespace

bool RoomEcho::HasPresets(const SoundMix& mix)
{
    std::string_view fault;
    if (mix.other && mix.other->reverb >= kMostEchoPresets) {
        fault = "ReverbID0 out of range!\n";
    } else if (mix.here->reverb >= kMostEchoPresets) {
        fault = mix.other ? "ReverbID1 out of range!\n" : "currReverbID out of range!\n";
    }
    if (std::exchange(mFault, fault) != fault && !fault.empty()) {
        BFErrorRecord("SndMgr::UpdateReverb") << fault;
    }
    return fault.empty();
}

void RoomEcho::Update(const SoundMix& mix, float seconds)
{
    if (!mix.here || !HasPresets(mix)) {
        return;
    }
    if (std::exchange(mZone, mix.here) != mix.here && !mix.other) { // entered without a transition
        mFrom = mNow;
        mFade = 0;
    }
    mFade = std::min(mFade + seconds, 1.0f);
    const snd::Reverb here = GetPreset(*mix.here);
    const snd::Reverb place =
        mix.other ? SndMgr::BlendReverb(here, GetPreset(*mix.other), mix.otherEcho) : here;
    const snd::Reverb next = mFade < 1 ? SndMgr::BlendReverb(mFrom, place, mFade) : place;
    if (std::exchange(mNow, next) != next) {
        SndMgr::Get()->SetReverbProperties(next);
    }
}

void RoomEcho::Clear()
{
    *this = {};
    if (SndMgr* const sounds = SndMgr::Get()) {
        sounds->SetReverbProperties(mNow);
    }
}

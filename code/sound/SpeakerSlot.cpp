#include "code/sound/SpeakerSlot.h"

#include "common/code/sound/SoundEvent.h"

void SpeakerSlot::Add(const SoundEvent& event, std::uint32_t frame, float now, bool isRadio)
{
    if (mCues.size() == kMostCues) {
        return;
    }
    const auto place = std::ranges::find_if(
        mCues, [&event](const SoundEvent* cue) { return cue->mPriority < event.mPriority; });
    if (mCues.empty()) {
        mBatchFrame = frame;
        mBatchTime = now;
    } else if (place == mCues.end() && !isRadio) {
        return;
    }
    mCues.insert(place, &event);
}

void SpeakerSlot::DropNext()
{
    mCues.erase(mCues.begin());
    mBatchFrame = 0;
    mBatchTime = 0;
}

bool SpeakerSlot::IsDue(std::uint32_t frame) const
{
    constexpr std::uint32_t kBatch = 10; // frames
    return IsWaiting() && frame - mBatchFrame >= kBatch;
}

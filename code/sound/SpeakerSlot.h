#pragma once

#include "common/code/sound/SndSpeakers.h"

#include <cstdint>
#include <vector>

// Lines that a person could say next, the most important first. They wait for a few frames, so that all
// candidates can be offered.
class SpeakerSlot {
public:
    static constexpr std::size_t kMostCues = 16;

    // People drop a line unless it is more important than one already waiting; the radio plays all in turn.
    void Add(const SoundEvent& event, std::uint32_t frame, float now, bool isRadio);
    const SoundEvent* GetNext() const { return mCues.empty() ? nullptr : mCues.front(); }
    void DropNext(); // the remaining lines are due at once
    void Clear() { mCues.clear(); }
    bool IsWaiting() const { return !mCues.empty(); }
    bool IsDue(std::uint32_t frame) const;

    std::int32_t mSpeaker = kNobody;
    float mBatchTime = 0; // when the first line was offered
    float mLastTakingFire = -1000;

private:
    std::vector<const SoundEvent*> mCues;
    std::uint32_t mBatchFrame = 0;
};

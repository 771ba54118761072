#pragma once

#include "common/code/sound/SndSpeakers.h"

#include <cstdint>
#include <vector>

// What somebody could say next, the most important first. It is said a few pictures later, when all who have
// something to tell have offered it.
class SpeakerSlot {
public:
    static constexpr std::size_t kMostCues = 16;

    // Of a person only something more important than what waits already; the radio says all in turn.
    void Add(const SoundEvent& event, std::uint32_t frame, float now, bool isRadio);
    const SoundEvent* GetNext() const { return mCues.empty() ? nullptr : mCues.front(); }
    void DropNext(); // what is left is due at once
    void Clear() { mCues.clear(); }
    bool IsWaiting() const { return !mCues.empty(); }
    bool IsDue(std::uint32_t frame) const;

    std::int32_t mSpeaker = kNobody;
    float mBatchTime = 0; // when the first one was offered
    float mLastTakingFire = -1000;

private:
    std::vector<const SoundEvent*> mCues;
    std::uint32_t mBatchFrame = 0;
};

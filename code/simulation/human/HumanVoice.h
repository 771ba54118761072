#pragma once

#include "code/simulation/DamageModel.h"
#include "common/code/core/BFRandom.h"

#include <array>
#include <cstdint>
#include <optional>

// Delays a line of speech by a random time.
class VoiceCueTimer {
public:
    bool IsArmed() const { return mDueTime.has_value(); }
    void Arm(float now, float least, float most)
    {
        if (!IsArmed()) { // later causes don't postpone it
            mDueTime = now + BFRandom::GetShared().GetFloatInRange(least, most);
        }
    }
    bool IsDue(float now) const { return mDueTime && now > *mDueTime; }
    bool TakeDue(float now) // returns true only once per cue
    {
        const bool isDue = IsDue(now);
        if (isDue) {
            mDueTime.reset();
        }
        return isDue;
    }

private:
    std::optional<float> mDueTime;
};

struct HumanVoice { // state of unprompted speech
    enum Event { kWounded, kEvent13, kEvent14, kEvent7, kEvent6, kEvent12, kEventCount };

    std::int32_t mNumber = 1; // one of the two male or three female voices
    bool mIsSpeaking = false;
    float mSpeechStart = 0;

    std::array<VoiceCueTimer, kEventCount> mEvents; // only enemies use these
    VoiceCueTimer mCapture;
    VoiceCueTimer mDeath; // delays the report of a dead civilian or hostage to the squad
    bool mIsMourned = false;
    std::optional<decltype(DamageModel::mCurrent)> mLastWounds;
    float mNextCue = 0; // 0: not chosen yet
    float mLastCue = 0, mNextShotAt = 0, mNextEnemySeen = 0;
    bool mHasSeenSquad = false, mHasSaidFollow = false;
    bool mWasSeenDead = false; // a hostage has reacted to the body
};

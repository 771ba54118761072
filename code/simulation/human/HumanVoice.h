#pragma once

#include "code/simulation/DamageModel.h"
#include "common/code/core/BFRandom.h"

#include <array>
#include <cstdint>
#include <optional>

// Something that is said a little later.
class VoiceCueTimer {
public:
    bool IsArmed() const { return mDueTime.has_value(); }
    void Arm(float now, float least, float most)
    {
        if (!IsArmed()) { // the first reason counts
            mDueTime = now + BFRandom::GetShared().GetFloatInRange(least, most);
        }
    }
    bool IsDue(float now) const { return mDueTime && now > *mDueTime; }
    bool TakeDue(float now) // true once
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

struct HumanVoice { // what a person says without being told
    enum Event { kWounded, kEvent13, kEvent14, kEvent7, kEvent6, kEvent12, kEventCount };

    std::int32_t mNumber = 1; // one of two or three of its sex
    bool mIsSpeaking = false;
    float mSpeechStart = 0;

    std::array<VoiceCueTimer, kEventCount> mEvents; // of enemies
    VoiceCueTimer mCapture;
    VoiceCueTimer mDeath; // of a civilian or hostage: a contact tells the squad
    bool mIsMourned = false;
    std::optional<decltype(DamageModel::mCurrent)> mLastWounds;
    float mNextCue = 0; // 0: not chosen yet
    float mLastCue = 0, mNextShotAt = 0, mNextEnemySeen = 0;
    bool mHasSeenSquad = false, mHasSaidFollow = false;
    bool mWasSeenDead = false; // somebody has cried over the body
};

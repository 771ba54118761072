#pragma once

#include "code/simulation/human/HumanControls.h"

// Stick deflection for each pace.
constexpr float kWalkAxis = 0.5f, kRunAxis = 0.75f, kSprintAxis = 1.75f;

// How an agent wants to move. Scripts can lock pace, stance, alertness and weapon.
struct AgentBody {
    static constexpr float kAtOnce = -0.01f; // delay: takes effect in this frame
    enum Pace { kSlow = 128, kWalk = 256, kSprint = 512, kRun = 1024 };

    int mPace = kWalk, mSavedPace = kWalk; // saved while giving way
    int mPlannedPace = kWalk;              // set by the plan; fights and pursuits only change mPace
    std::uint32_t mStance = kStanding;
    std::uint32_t mStanceAfterDucking = kStanding; // ducking out of the player's line of fire
    float mStanceTime = -1;                        // when to take the stance
    bool mStanceChanged = false;
    float mNextReadyCheckTime = 0; // earliest time to change the motion class
    bool mPaceLocked = false, mStanceLocked = false, mAlertnessLocked = false, mWeaponLocked = false;
    bool mIsAlarmed = false; // a change of alertness has yet to be sent

    bool mWeaponRaised = false, mIsRaiseTold = false;
    float mWeaponRaiseTimer = 0;
    bool mNightVision = false;
    int mPendingWeaponPreference = 0; // 0: none
    float mWeaponPreferenceTime = 0;
};

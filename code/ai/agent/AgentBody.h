#pragma once

#include "code/simulation/human/HumanControls.h"

// How far an agent pushes the stick for his pace.
constexpr float kWalkAxis = 0.5f, kRunAxis = 0.75f, kSprintAxis = 1.75f;

// How an agent wants his body to move. A script may lock each of these.
struct AgentBody {
    static constexpr float kAtOnce = -0.01f; // a delay: still in this frame
    enum Pace { kSlow = 128, kWalk = 256, kSprint = 512, kRun = 1024 };

    int mPace = kWalk, mSavedPace = kWalk; // saved while he gives way
    std::uint32_t mStance = kStanding;
    float mStanceTime = -1; // from which on he shall take it
    bool mStanceChanged = false;
    float mNextReadyCheckTime = 0; // from which on he may move in another way
    bool mPaceLocked = false, mStanceLocked = false, mAlertnessLocked = false, mWeaponLocked = false;
    bool mIsAlarmed = false; // his wish to be more or less alert is yet to be sent

    bool mWeaponRaised = false, mIsRaiseTold = false;
    float mWeaponRaiseTimer = 0;
    bool mNightVision = false;
    int mPendingWeaponPreference = 0; // 0: none
    float mWeaponPreferenceTime = 0;
};

#pragma once

// An agent's morale, and what it does unprompted.
struct AgentMood {
    static constexpr int kTerrified = 3; // the highest suppression stage
    static constexpr int kGivenUp = 2;   // a value of mSurrenderState
    static constexpr float kGrenadeInterval = 1;

    float mSuppression = 0; // 0 to 1
    int mSuppressionStage = 0;
    int mSurrenderState = 0;
    bool mCaptive = false; // unarmed, held or surrendered: no longer reacts to enemies

    float mFidgetTimer = 0, mFidgetInterval = 7;
    bool mTeammateInLineOfFire = false;
    float mNextLineOfFireCheck = -1;

    // Ducking out of the player's line of fire.
    bool mTakingCover = false;
    float mEngagedTime = 0, mDisengagedTime = 0, mCoverDelay = 0, mLastCoverCheck = 0;
    float mGrenadeTimer = kGrenadeInterval; // seconds until a throw is considered again
};

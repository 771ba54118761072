#pragma once

#include "code/simulation/AccuracyData.h"
#include "common/code/core/BFVector3.h"

class SimHuman;

// How far a person's shots stray: the sum of several disturbances, each rising and falling at its own rate.
class SpreadModel {
public:
    SpreadModel();

    void SetGun(const PlayerAccuracyData& gun) { mGun = gun; }
    void Update(SimHuman& human, float dt);
    void TriggerRecoil() { mGun.mRecoil.Trigger(); }
    void RestartReload() { mGun.mReload.Trigger(); }
    void RestartReady() { mGun.mReady.Trigger(); }
    float GetSpreadFraction() const { return mSpread * 0.01f; }
    float GetActionFraction() const { return mActionSum / mGun.mMaximum; } // due to recoil, reloads and such
    BFVector3 SpreadDirection(const BFVector3& direction, float divisor) const;

private:
    void SwitchStance(bool isCrouched);
    void FollowMovement(std::uint16_t keys);
    void FollowTurning(const SimHuman& human, float dt);
    void FollowHands(const SimHuman& human);
    MovementEnvelopes& GetMovement() { return mIsCrouched ? mGun.mCrouching : mGun.mStanding; }
    float Sum(float dt);

    PlayerAccuracyData mGun;
    WoundData mWounds;
    float mSpread = 10, mActionSum = 0;
    std::array<float, 10> mTurns{}; // recent turn rates, as fractions of the fastest that counts
    std::size_t mNextTurn = 0;
    BFVector3 mLastView;
    bool mIsCrouched = false;
};

#pragma once

#include "code/main/OzeRulesMgr.h"
#include "code/simulation/human/TestSoldier.h"

// For tests: plays the sample mission by keyboard and mouse, one frame per call, along fixed routes.
class TestCampaigner {
public:
    explicit TestCampaigner(const InputProbe& input) : mSoldier(input) {}

    void Rest() // releases the keys and starts again
    {
        mSoldier.Rest();
        mNext = 0;
        mFrames = 0;
    }

    void Win() // fights through to the clerk and leads the clerk to the corner
    {
        constexpr float kEyes = 1.8f; // height of the points to look at
        static constexpr BFVector3 kWay[] = {
            {11, 9.6f, kEyes}, {12.9f, 9, kEyes}, {15, 9, kEyes},    {17.5f, 9, kEyes},
            {18, 7, kEyes},    {18, 4.5f, kEyes}, {17, 2.5f, kEyes}, // arrives at the clerk
            {18, 4.5f, kEyes}, {18, 7, kEyes},    {17.5f, 9, kEyes}, {13, 9, kEyes},
            {12, 7.5f, kEyes}, {8, 6.5f, kEyes},  {4, 5.5f, kEyes},  {2.5f, 2.5f, kEyes}};
        constexpr std::size_t kAtClerk = 7;
        if (mNext == kAtClerk && !IsClerkFree()) {
            mSoldier.GoTo(OzeSimulationMgr::Get()->FindControllerByName("Clerk")->GetTargetPoint());
        } else {
            Follow(kWay);
        }
    }
    void Lose() // walks among the guards alone without shooting, and drops a grenade there
    {
        constexpr float kEyes = 1.8f;
        static constexpr BFVector3 kWay[] = {
            {11, 9.6f, kEyes}, {12.9f, 9, kEyes}, {18, 9, kEyes}, {20, 9, 0}};
        constexpr int kPress = 4;
        ++mFrames;
        mSoldier.Hold(TestSoldier::kSquadHold, mFrames <= kPress);
        mSoldier.Hold(TestSoldier::kGrenade, Follow(kWay, false) && mFrames / kPress % 2 != 0);
    }

private:
    static bool IsClerkFree()
    {
        constexpr std::uint32_t kFreeClerk = 1;
        return OzeRulesMgr::Get()->GetObjectiveState(kFreeClerk) == OzeRulesMgr::kCompleted;
    }
    bool Follow(std::span<const BFVector3> way, bool fights = true) // true at its end
    {
        const bool isThere = mSoldier.GoTo(way[mNext], fights), isLast = mNext + 1 == way.size();
        mNext += isThere && !isLast;
        return isThere && isLast;
    }

    TestSoldier mSoldier;
    std::size_t mNext = 0; // the next point on the way
    int mFrames = 0;
};

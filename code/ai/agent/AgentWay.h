#pragma once

#include "code/ai/AgentLink.h"
#include "common/code/core/BFVector3.h"

// Who goes first when two meet: the lower priority does.
struct AgentWay {
    static constexpr int kLastRank = 9999;
    static constexpr float kPlayers = -1; // before everybody, also before who is on a ladder

    void SetRank(int rank)
    {
        mWayRank = rank;
        mWayPriority = float(rank);
        mWayLeader = {};
        mWayRankTimer = 0;
    }

    bool mGivingWay = false, mWasGivingWay = false;
    int mWayRank = kLastRank;
    float mWayPriority = kLastRank;
    AgentLink mWayLeader;
    float mWayRankTimer = 0; // until the priority is the rank again

    AgentLink mPassed; // past whom he squeezes, narrow

    // Stepping aside.
    float mGiveWayTimer = -1;
    BFVector3 mGiveWayNormal;
    AgentLink mGiveWayBlocker;
    float mGiveWayDistance = 0, mGiveWayOffset = 0;
    bool mGiveWaySelf = false;
};

#pragma once

#include "code/ai/AgentLink.h"
#include "common/code/core/BFVector3.h"

// Right of way when two people meet: the lower priority goes first.
struct AgentWay {
    static constexpr int kLastRank = 9999;
    static constexpr float kPlayers = -1; // ahead of all others, even of those on a ladder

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
    float mWayRankTimer = 0; // seconds until mWayPriority returns to mWayRank

    AgentLink mPassed; // the person being squeezed past

    // Stepping aside.
    float mGiveWayTimer = -1;
    BFVector3 mGiveWayNormal;
    AgentLink mGiveWayBlocker;
    float mGiveWayDistance = 0, mGiveWayOffset = 0;
    bool mGiveWaySelf = false;
};

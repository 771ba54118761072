#pragma once

#include "common/code/core/BFString.h"

// A player's row in a ladder.
struct OzeLadderEntry {
    std::int32_t mQueryRank = 0; // among the requested rows
    std::int32_t mGlobalRank = 0;
    BFString mAlias;
    BFString mCountry;
    std::int32_t mCountryID = 0;
    std::int32_t mScore = 0;
    std::int32_t mRoundsWon = 0;
    std::int32_t mRoundsLost = 0;
    std::int32_t mAccuracy = 0;
    std::int32_t mGameRank = 0;
    std::int32_t mGamesPlayed = 0;
    std::int32_t mKills = 0;
    std::int32_t mDeaths = 0;
    std::int32_t mTeamKills = 0;
    std::int32_t mBombObjectives = 0;
    std::int32_t mHostageObjectives = 0;
    std::int32_t mOtherObjectives = 0;
    std::int32_t mFlagsCaptured = 0;
    std::int32_t mPlayTime = 0;
    std::int32_t mClanID = 0;
    BFString mClanName;
};

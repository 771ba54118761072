#include "code/main/OzeServerFilter.h"

#include "code/main/OzeGameInfo.h"

bool OzeServerFilter::Matches(const OzeGameInfo& info) const
{
    const auto matches = [](std::uint8_t wanted, std::uint8_t value) {
        return wanted == kAny || wanted == value;
    };
    return (mGameType == -1 || mGameType == info.mGameType) && matches(mIsRanked, info.mIsRanked) &&
           matches(mMaxPlayers, info.mMaxPlayers) && matches(mAllowRespawns, info.mAllowRespawns) &&
           matches(mNumberOfRounds, info.GetNumberOfRounds()) &&
           (mTimeLimit == 0 || mTimeLimit == info.mTimeLimit);
}

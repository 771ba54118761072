#include "code/main/OzeServerFilter.h"

#include "code/data/StringHash.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeGameInfo.h"
#include "code/main/UIMissionData.h"

bool OzeServerFilter::Matches(const OzeGameInfo& info) const
{
    const auto matches = [](std::uint8_t wanted, std::uint8_t value) {
        return wanted == kAny || wanted == value;
    };
    return (mGameType == -1 || mGameType == info.mGameType) && matches(mIsRanked, info.mIsRanked) &&
           matches(mMaxPlayers, info.mMaxPlayers) && matches(mAllowRespawns, info.mAllowRespawns) &&
           matches(mNumberOfRounds, info.GetNumberOfRounds()) &&
           (mTimeLimit == 0 || mTimeLimit == info.mTimeLimit) && PlaysMap(info);
}

bool OzeServerFilter::PlaysMap(const OzeGameInfo& info) const
{
    if (mMapName.IsEmpty()) {
        return true;
    }
    const UIMissionData* const mission = OzeDataMgr::Get()->FindUIMissionData(info.GetRoundMission());
    return mission && mission->mName == mMapName;
}

void OzeServerFilter::SetMap(const UIMissionData* mission)
{
    mMapName = mission ? mission->mName : BFString();
    mMapHash = mission ? std::int32_t(BFStringHash(mission->mFileName)) : -1;
}

#pragma once

#include "common/code/core/BFString.h"

class OzeGameInfo;
struct UIMissionData;

// Which games the server list shows.
class OzeServerFilter {
public:
    static constexpr std::uint8_t kAny = 255;

    bool Matches(const OzeGameInfo& info) const;
    void Reset() { *this = OzeServerFilter(); }
    void SetMap(const UIMissionData* mission); // null for any

    std::int32_t mGameType = -1; // any
    std::uint8_t mIsRanked = kAny;
    std::uint8_t mHasPassword = kAny; // only used by the online service
    std::uint8_t mMaxPlayers = kAny;
    std::uint8_t mAllowRespawns = kAny;
    std::uint8_t mNumberOfRounds = kAny;
    float mTimeLimit = 0;       // any
    BFString mMapName;          // empty: any; a host that plays random maps doesn't match
    std::int32_t mMapHash = -1; // -1: any; for the online service

private:
    bool PlaysMap(const OzeGameInfo& info) const;
};

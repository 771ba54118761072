#pragma once

#include <cstdint>

class OzeGameInfo;

// Which games the server list shows.
class OzeServerFilter {
public:
    static constexpr std::uint8_t kAny = 255;

    bool Matches(const OzeGameInfo& info) const;
    void Reset() { *this = OzeServerFilter(); }

    std::int32_t mGameType = -1; // any
    std::uint8_t mIsRanked = kAny;
    std::uint8_t mMaxPlayers = kAny;
    std::uint8_t mAllowRespawns = kAny;
    std::uint8_t mNumberOfRounds = kAny;
    float mTimeLimit = 0; // any
};

#pragma once

#include "common/code/core/BFStreamable.h"

#include <array>

// The statistics of a player or other person in a mission.
class PlayerStatistics : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 211;
    enum Counter : std::size_t {
        kShots,
        kHits,  // only hits on hostile targets
        kKills, // hostile targets killed, minus friendly ones
        kFriendlyKills,
        kDeaths,
        kFirstScore, // up to kLastScore: points given by the rules
        kLastScore = 9,
        kPenalty,
        kHitStreak, // consecutive head shots
        kBestHitStreak,
        kTimeAlive, // ms since the last death
        kLongestTimeAlive,
        kHostileDeaths,
        kTimeSinceDamage, // ms since damaging an enemy or dying
        kCounters
    };

    void Reset() { mCounters = {}; }
    void Assign(const PlayerStatistics& other) { mCounters = other.mCounters; }

    std::int32_t GetHitPercentage() const;
    std::int32_t GetScore() const;

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    std::array<std::int32_t, kCounters> mCounters = {};
};

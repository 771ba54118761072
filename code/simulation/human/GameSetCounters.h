#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <cstdint>

struct AICharacterData;
struct AITeamAccuracyData;

// The chance that a shot by the AI hits, in percent: the sum of these bonuses and penalties.
struct GameSetCounters {
    enum Chance {
        kPointBlank,
        kSmoke,
        kTargetMovement,
        kDarkness,
        kOwnMovement,
        kAimAdjustment,
        kWeapon,
        kSkill,
        kWounds,
        kForcedMiss, // at most 0: makes the first shots at a target miss
        kUnderFire,
        kSurprise,
        kDifficulty,
        kChanceCount
    };

    void Begin(const AICharacterData& character, const AITeamAccuracyData& team);
    bool RollHit() const;
    void AddModifier(const AITeamAccuracyData& team, std::size_t fireMode); // reduces the forced miss

    std::array<std::int16_t, kChanceCount> mChances{};
    BFVector3 mAimPoint;
};

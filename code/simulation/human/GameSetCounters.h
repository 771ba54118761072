#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <cstdint>

struct AICharacterData;
struct AITeamAccuracyData;

// The chances of a shot that the AI fires, in percent: what helps and what hinders is summed.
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
        kForcedMiss, // never helps: the first shots at somebody go wide
        kUnderFire,
        kSurprise,
        kDifficulty,
        kChanceCount
    };

    void Begin(const AICharacterData& character, const AITeamAccuracyData& team);
    bool RollHit() const;
    void AddModifier(const AITeamAccuracyData& team, std::size_t fireMode); // a shot brings the next nearer

    std::array<std::int16_t, kChanceCount> mChances{};
    BFVector3 mAimPoint;
};

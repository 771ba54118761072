#pragma once

#include <cstdint>

// Sound events of footsteps, shell cases and bullets on a surface; -1: silent.
struct MaterialSounds {
    std::int32_t mWalk, mRun, mLand; // footsteps
    std::int32_t mCase;              // a falling shell case
    std::int32_t mImpact, mRicochet; // bullets
    float mRicochetChance;           // added to the chance by angle; below 0: never
};
constexpr std::uint32_t kSoundMaterialCount = 83;

MaterialSounds GetMaterialSounds(std::uint32_t material); // silent for unknown materials

#pragma once

#include <cstdint>

// What a surface sounds like to steps, cases and bullets. Events are -1 where nothing is heard.
struct MaterialSounds {
    std::int32_t mWalk, mRun, mLand; // under somebody's feet
    std::int32_t mCase;              // that falls onto it
    std::int32_t mImpact, mRicochet; // of a bullet
    float mRicochetChance;           // on top of what its angle gives; below 0 there is none
};
constexpr std::uint32_t kSoundMaterialCount = 83;

MaterialSounds GetMaterialSounds(std::uint32_t material); // an unknown one is silent

#pragma once

#include <cstdint>

// How ready a person is to fight: the levels of HumanControls::mAlertness.
namespace Alertness {

constexpr std::uint32_t kWary = 2, kCombat = 3, kUnderFire = 4, kGivenUp = 5; // lower levels: at ease

inline bool IsCombat(std::uint32_t level)
{
    return level == kCombat || level == kUnderFire;
}

} // namespace Alertness

#pragma once

#include <cstdint>

class BFSimPortal;

// How well an opening lets sounds through, by what fills it. Losses are in hundredths of a decibel.
enum class Openness : std::int8_t {
    None = -1, // there is no opening
    ShutGlass,
    ShutDoor,
    BrokenGlass,
    OpenDoor,
    SmallGap,
    LargeGap
};

constexpr int kInaudibleLoss = 6000; // with this loss or more, a sound can't be heard

Openness GetPortalOpenness(const BFSimPortal* portal);
int GetPortalCost(const BFSimPortal* portal);
int GetMaterialLoss(std::uint32_t material); // loss through a wall of this material

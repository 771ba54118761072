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

constexpr int kInaudibleLoss = 6000; // from this loss on

Openness GetPortalOpenness(const BFSimPortal* portal);
int GetPortalCost(const BFSimPortal* portal);
int GetMaterialLoss(std::uint32_t material); // of a wall of this material

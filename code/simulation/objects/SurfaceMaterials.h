#pragma once

#include <cstdint>
#include <string_view>

struct PhysHit;

// The materials that doors, panes and steps are asked for.
enum SurfaceMaterial : std::uint32_t {
    kNoMaterial = 0,
    kThinMetalDoor = 18,
    kThickMetalDoor = 19,
    kSafetyGlass = 56,
    kBulletproofGlass = 58,
    kFirstWater = 64,
    kLastWater = 67,
    kFlesh = 82
};

constexpr bool IsWater(std::uint32_t material)
{
    return kFirstWater <= material && material <= kLastWater;
}

// What a designer calls it; doors have materials of their own. An unknown word is no material.
std::uint32_t MaterialFromWord(std::string_view word, bool isDoor);

// What is left of a shot behind the material: a part of what there was, 0 when it has stopped there.
float GetRemainingShot(std::uint32_t material, int power, float remaining);

// What a body is made of where something has touched it.
std::uint32_t GetContactSurfaceMaterial(const PhysHit& hit);

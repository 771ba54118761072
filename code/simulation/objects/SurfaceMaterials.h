#pragma once

#include <cstdint>
#include <string_view>

struct PhysHit;

// Surface materials that the code treats specially.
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

// The material for a word in the text of a model; doors have materials of their own. kNoMaterial if unknown.
std::uint32_t MaterialFromWord(std::string_view word, bool isDoor);

// The fraction of a shot's power left behind the material; 0: stopped. `remaining` is the fraction in front.
float GetRemainingShot(std::uint32_t material, int power, float remaining);

// The surface material of a body at the point of contact.
std::uint32_t GetContactSurfaceMaterial(const PhysHit& hit);

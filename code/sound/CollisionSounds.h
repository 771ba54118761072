#pragma once

#include <cstdint>

// Which sound two things make as they touch.
enum CollisionKind : std::uint8_t { kSlide = 2, kScrape = 4, kImpact = 8, kRoll = 16 };
constexpr float kImmovable = 3.4028235e38f; // in place of a mass

// An event by the masses and surface materials of both; -1: none. The first is the one that makes it.
std::int32_t FindCollisionSound(float massA, std::uint32_t materialA, float massB, std::uint32_t materialB,
                                CollisionKind kind);
std::uint8_t GetPhysicsMaterial(std::uint32_t surfaceMaterial); // by its sound; 0: it makes none

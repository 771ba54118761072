#pragma once

#include <cstdint>

// Selects the sounds of colliding objects.
enum CollisionKind : std::uint8_t { kSlide = 2, kScrape = 4, kImpact = 8, kRoll = 16 };
constexpr float kImmovable = 3.4028235e38f; // mass of fixed objects

// The sound event of two touching objects; -1: none. The first one makes the sound.
std::int32_t FindCollisionSound(float massA, std::uint32_t materialA, float massB, std::uint32_t materialB,
                                CollisionKind kind);
std::uint8_t GetPhysicsMaterial(std::uint32_t surfaceMaterial); // groups surfaces by their sound; 0: silent

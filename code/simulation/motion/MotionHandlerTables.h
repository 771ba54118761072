#pragma once

#include "code/simulation/motion/MotionStateHandler.h"

#include <span>

// All handlers, by theme.
std::span<const MotionStateHandler> GetBodyMotionHandlers();   // standing, walking, climbing
std::span<const MotionStateHandler> GetActMotionHandlers();    // damage, gestures, use of items and objects
std::span<const MotionStateHandler> GetWeaponMotionHandlers(); // holding, firing and reloading weapons
std::span<const MotionStateHandler> GetViewMotionHandlers();   // arms and weapon in first-person view

// Shared by the tables.
namespace MotionHandlers {

using enum MotionStateHandler::Choice;
using Speed = MotionStateHandler::Speed;
using More = MotionStateHandler::More;

constexpr std::uint8_t kOn = 0x2D, kInStep = 0x3D, kInPlace = 0x0D; // flags; these three loop
constexpr std::uint8_t kOnce = 0x2C, kOnceBack = 0x24, kOnBack = 0x25, kAfterwards = 0x28;
constexpr std::uint8_t kNoAxis = 0, kAhead = 1, kAside = 2, kFlat = 3, kUpwards = 4, kEveryWay = 7;
constexpr std::uint8_t kStopsBoth = MotionStateHandler::kStopsWalking | MotionStateHandler::kStopsTurning;

} // namespace MotionHandlers

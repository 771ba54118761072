#pragma once

#include <cstddef>

// Activities that can be combined. Each slot plays one motion at a time, and may forbid later slots.
enum class HumanMotionSlot {
    kDamage,
    kTurn,
    kClimb,
    kUseItem,
    kFire,
    kHolster,
    kDraw,
    kReload,
    kManipulate,
    kWalk,
    kStrafe,
    kGesture,
    kIdle,
    kRaise,
    kArms
};
constexpr std::size_t kHumanMotionSlotCount = 15;

// The slots of the player's own arms and weapon in first-person view.
enum class ViewMotionSlot {
    kToSight,
    kFromSight,
    kHolster,
    kDraw,
    kReload,
    kLower,
    kRaiseRam,
    kUseRam,
    kLowerRam,
    kReady,
    kRaise,
    kFireOn,
    kFireBurst,
    kFire,
    kMove,
    kIdle
};
constexpr std::size_t kViewMotionSlotCount = 16;

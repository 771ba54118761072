#pragma once

#include <cstddef>

// What a person can do at the same time. Each slot plays one motion at a time, and may forbid higher ones.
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

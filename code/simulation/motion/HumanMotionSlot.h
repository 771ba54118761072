#pragma once

#include <cstddef>

// What somebody can do at once. Each slot plays one motion at a time; a lower one may forbid higher ones.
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

// The same for the arms and the item that a player sees of himself.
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

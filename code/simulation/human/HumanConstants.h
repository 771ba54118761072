#pragma once

#include "common/code/framework/OzeGameConstants.h"

#include <numbers>

// Dimensions of people, in metres. kStandingHeight and kCrouchedHeight are not yet scaled by kHumanScale.
constexpr float kHumanScale = 1.11f;
constexpr float kStandingHeight = OzeGameConstants::kHumanHeight;
constexpr float kCrouchedHeight = 1.2f;
constexpr float kEyeHeight = kStandingHeight * kHumanScale; // 1.998
constexpr float kHumanRadius = 0.3f * kHumanScale;
constexpr float kSideRadius = 0.15f * kHumanScale; // while squeezing past others
constexpr float kFloorGap = 0.02f;                 // between the feet and the floor
constexpr float kRoomRaise = 0.1f;                 // height above the feet at which to look for the room
constexpr float kHighestStep = 0.45f;              // people fall from anything higher

constexpr float kWalkSpeed = 2, kRunSpeed = 4; // metres per second, for people without motions
constexpr float kBodyTurnRate = 2;             // radians per second
constexpr float kMostPitch = std::numbers::pi_v<float> / 3;
constexpr float kMostLag = std::numbers::pi_v<float> / 3;   // how far a player's body lags behind the view
constexpr float kMostAILag = std::numbers::pi_v<float> / 2; // the limit for other people

constexpr int kHeavyTestPeriod = 4; // frames; each person runs costly tests once per period

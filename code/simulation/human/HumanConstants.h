#pragma once

#include "common/code/framework/OzeGameConstants.h"

#include <numbers>

// Measures of people. Their models and shapes are drawn at a larger scale than the heights were given for.
constexpr float kHumanScale = 1.11f;
constexpr float kStandingHeight = OzeGameConstants::kHumanHeight;
constexpr float kCrouchedHeight = 1.2f;
constexpr float kEyeHeight = kStandingHeight * kHumanScale; // 1.998
constexpr float kHumanRadius = 0.3f * kHumanScale;
constexpr float kSideRadius = 0.15f * kHumanScale; // of one who moves sideways along a wall
constexpr float kFloorGap = 0.02f;                 // between the feet and the floor
constexpr float kRoomRaise = 0.1f;                 // rooms are looked for from a little above
constexpr float kHighestStep = 0.45f;              // from a higher one people fall

constexpr float kWalkSpeed = 2, kRunSpeed = 4; // without motions
constexpr float kBodyTurnRate = 2;             // radians in a second
constexpr float kMostPitch = std::numbers::pi_v<float> / 3;
constexpr float kMostLag = std::numbers::pi_v<float> / 3;   // of a standing player's body behind his view
constexpr float kMostAILag = std::numbers::pi_v<float> / 2; // of others

constexpr int kHeavyTestPeriod = 4; // frames: costly tests of a person take turns

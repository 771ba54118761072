#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <numbers>

// The game's built-in names and tuning values, including the few that can change while it runs. Lengths are
// in world units of about 0.9 m, times in seconds, angles in radians.
class OzeGameConstants {
public:
    explicit OzeGameConstants(const BFString& gameName) : mGameName(gameName) {}
    static void Create(const BFString& gameName); // replaces an earlier instance
    static OzeGameConstants& Get();

    void SetAlternateMovementSpeed(bool isAlternate);

    BFString mGameName;  // also the window title
    float mWalkRate = 1; // playback rates of people's motions
    float mRunRate = 1;

    // Switches of a single-player game, kept in its saved games and reset by a new round.
    bool mAreAIHitsFatal = false;
    float mAIHitScale = 1;
    bool mAreAIBlastsFatal = false;

    static constexpr const char* kAutoSave = "autosave.sav";
    static constexpr const char* kQuickSave = "quicksave.sav";

    // World
    static constexpr BFVector3 kUp{0, 0, 1};
    static constexpr BFVector3 kForward{1, 0, 0};
    static constexpr BFVector3 kRight{0, -1, 0}; // also the view's up vector when looking straight up or down
    static constexpr float kGravity = -9.8f;
    static constexpr float kAirDrag = 0.025f;

    // View
    static constexpr float kFieldOfView = 1.3962634f; // 80 degrees
    static constexpr float kChaseFieldOfView = 1.8f;
    static constexpr float kFieldOfViewRate = 1; // camera: change of tan(angle / 2) per second
    static constexpr float kZoomRate = 6;        // people's views: change of tan(angle / 2) per second
    static constexpr float kZoomTolerance = 0.05f;
    static constexpr float kShakeAmplitude = 0.15f; // shake of a wounded player's view
    static constexpr float kShakeLength = 1.5f;
    static constexpr float kShakePeriod = 0.1f;
    static constexpr float kShadowRange = 15;

    // Use
    static constexpr float kLookRange = 12; // within which people notice usable objects
    static constexpr float kUseRange = 1.5f;
    static constexpr float kAIUseRange = 2.5f;
    static constexpr float kCameraUseRange = 3;
    static constexpr float kPickUpRange = 2.1f;
    static constexpr float kMostUseRange = std::max({kUseRange, kAIUseRange, kCameraUseRange, kPickUpRange});
    static constexpr float kHostageUseRange = 2.5f;
    static constexpr float kDoorUseRange = 2.5f;
    static constexpr float kDoorUseTime = 5;
    static constexpr float kExplosiveUseTime = 3.7f;
    static constexpr float kDeadUseTime = 0.3f; // people can still fire and use things this long after death

    // Weapons
    static constexpr float kFlashTime = 0.1f; // muzzle flash of a gun without a rate of fire
    static constexpr float kHoldBreathTime = 4;
    static constexpr float kSwayDistance = 1500;
    static constexpr float kMissRadius = 2.2f;
    static constexpr float kMissCosine = 0.9659f; // cosine of 15 degrees
    static constexpr float kAimRange = 30;        // without zoom
    static constexpr float kShortThrowSpeed = 10;
    static constexpr float kMinThrowSpeed = 10;
    static constexpr float kMaxThrowSpeed = 25;
    static constexpr std::uint16_t kBombTimerStep = 5;
    static constexpr std::uint16_t kMinBombTimer = 30;
    static constexpr std::uint16_t kMaxBombTimer = 240;

    // People
    static constexpr float kHumanHeight = 1.8f;
    static constexpr float kStunTime = 4;
    static constexpr float kMaxSpeed = 10; // counts as 1 in motion levels
    static constexpr float kRestingMotion = 0.075f;
    static constexpr float kMotionTurnRate = std::numbers::pi_v<float> / 2;

    // Senses
    static constexpr float kRunNoise = 20; // distances at which people are heard
    static constexpr float kWalkNoise = 12;
    static constexpr float kCrouchNoise = 8;
    static constexpr float kStandNoise = 4;
    static constexpr std::array kAlertness = {0.5f, 0.9f, 1.0f, 1.1f, 1.2f};
    static constexpr float kHearingThreshold = 20; // in percent; a loud sound raises it for a while
    static constexpr float kHearingOffset = 3;
    static constexpr float kHearingRecovery = 30; // per second
    static constexpr float kSightSpeed = 1;       // moving faster reduces the sight range
    static constexpr float kBlindSpeed = 8;
    static constexpr float kLeastSight = 0.2f;
    static constexpr float kSensorRange = 40; // range of the motion sensor

    // AI
    static constexpr float kAimDelay = 0.25f;
    static constexpr float kAimDelayPerUnit = 0.02f;
    static constexpr float kShotInterval = 0.25f;

    // Security cameras, and objects to capture (such as flags), which return when dropped
    static constexpr float kCameraRange = 19;
    static constexpr float kCameraCosine = std::numbers::sqrt3_v<float> / 2; // cosine of 30 degrees
    static constexpr float kCaptureReturnTime = 60;
    static constexpr float kCaptureWarningTime = 10; // before the return
};

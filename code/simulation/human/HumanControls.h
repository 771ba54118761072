#pragma once

#include "code/simulation/DamageModel.h"
#include "code/simulation/human/Alertness.h"
#include "common/code/core/BFVector3.h"

#include <cstdint>

// Keys held down. Opposite directions exclude each other.
enum HumanKey : std::uint16_t {
    kKeyForward = 0x1,
    kKeyBackward = 0x2,
    kKeyLeft = 0x4,
    kKeyRight = 0x8,
    kMoveKeys = 0xF,
    kKeyPeekLeft = 0x10,
    kKeyPeekRight = 0x20,
    kPeekKeys = 0x30,
    kKeyClimb = 0x40, // set while on a ladder or rope
    kSpeedSlow = 0x80,
    kSpeedNormal = 0x100,
    kSpeedFast = 0x200,
    kSpeedRun = 0x400,
    kSpeedKeys = 0x780,
    kHeldKeys = kMoveKeys | kPeekKeys | kSpeedKeys // only count while they are held
};

// Events since the last frame. They reach every machine as kMsgActionEvent, with the values noted here.
enum HumanEvent : std::uint32_t {
    kEventSwitchItem = 0x1,
    kEventUseItem = 0x2,
    kEventReleaseItem = 0x4,
    kEventSwitchWeapon = 0x8,
    kEventItemFinished = 0x10,
    kEventReload = 0x20,
    kEventFireMode = 0x40, // uchar mode
    kEventFire = 0x80,
    kEventStopFire = 0x100,
    kEventThrow = 0x200,       // int kind, float3 point, float3 direction
    kEventKeysCleared = 0x400, // ushort keys
    kEventKeysSet = 0x800,     // ushort keys
    kEventStance = 0x1000,     // uint stance
    kEventAction = 0x2000,     // int targetId
    kEventStopAction = 0x4000,
    kEventOpenDoor = 0x8000,
    kEventStopOpening = 0x10000,
    kEventCloseDoor = 0x20000,
    kEventStopClosing = 0x40000,
    kEventMotionRequest = 0x80000 // uint request
};

enum HumanStance : std::uint32_t { kStanding, kCrouched, kProne };

// A person's movements and actions, as exchanged between machines. The AI states its wishes in the same form.
struct HumanControls {
    static constexpr std::uint8_t kNoSlot = 255;
    static constexpr std::uint8_t kSameSlot = 254; // in updates made for the AI: no change

    float mBodyYaw = 0, mAimYaw = 0, mAimPitch = 0;
    std::int32_t mActionTarget = -1;
    BFVector3 mPosition;
    std::uint16_t mRoom = 0;
    BFVector3 mThrowPoint, mThrowDirection;
    std::uint16_t mKeys = 0;
    bool mIsOnRope = false; // while climbing
    float mForwardAxis = 0, mSideAxis = 0;
    float mSpeedFactor = 1;
    std::int32_t mThrowKind = 0;
    std::uint32_t mGesture = 0;
    std::uint32_t mStance = kStanding;
    std::uint32_t mAlertness = Alertness::kWary;
    std::uint32_t mMotionRequest = 0;
    std::uint8_t mWeapon = 0, mItem = 0; // inventory slots
    DamageModel mDamage;
    bool mIsStunned = false;
    std::uint32_t mEvents = 0;
    std::uint16_t mKeysSet = 0, mKeysCleared = 0;
    std::uint8_t mFireMode = 0;

    bool IsMoving() const { return (mKeys & kMoveKeys) != 0; }
    bool IsClimbing() const { return (mKeys & kKeyClimb) != 0; }
    void HoldKeys(std::uint16_t keys) { mKeys = std::uint16_t((mKeys & ~kHeldKeys) | (keys & kHeldKeys)); }
    void NoteKeys(std::uint16_t set, std::uint16_t cleared); // records events; a key is never in both words
    void NoteEvent(std::uint32_t event, std::uint32_t opposite) { mEvents = (mEvents & ~opposite) | event; }
    void AddEvents(const HumanControls& later); // merges them into events that haven't been sent yet
};

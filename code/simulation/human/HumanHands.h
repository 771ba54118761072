#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFSmoothMove.h"
#include "common/code/core/BFVector3.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/nodes/BFXformObject.h"

#include <array>
#include <cstdint>

class BFSimRoom;
struct BFSimLadder;

struct HumanHands { // what they show and are about to do
    static constexpr std::uint8_t kNoSlot = 255;

    BFRef<BFXformObject> mWeaponNode, mItemNode;
    std::uint8_t mNextWeapon = kNoSlot;                        // to be taken as soon as the hands are free
    std::uint16_t mBombTime = OzeGameConstants::kMinBombTimer; // in seconds
    std::uint32_t mShotsInBurst = 0;                           // still to come
    float mLastShotTime = -1;                                  // of the game's clock
    std::int32_t mPlacedCharge = -1;                           // that he can still set off

    enum Throw : std::uint8_t { kNoThrow, kStrongThrow, kShortThrow };
    Throw mThrow = kNoThrow; // the item in the hand has been let go, but has not left it yet
    bool mIsPlacing = false; // a charge or mine, or setting it off
};

// What the squad can do at a door, as options of kMsgShowOrderPrompt.
enum HumanDoorOrder : std::uint32_t {
    kStormByHand = 0x1,
    kShootDoor = 0x2,
    kBlowDoor = 0x4,
    kRamDoor = 0x8,
    kClearRoom = 0x10,
    kSearchRoom = 0x20,
    kFlashAndClear = 0x40,
    kFragAndClear = 0x80,
    kDoorIsLocked = 0x8000,
    kShutDoor = 0x10000,
    kUseDoor = 0x20000,
    kOpenDoor = 0x40000,
    kDoorIsOutOfUse = 0x80000,
    kDoorHangsFree = 0x100000,
    kDoorIsWelded = 0x200000
};

struct HumanUse { // of things in the world
    enum Kind : std::uint32_t { kNothing, kDoor, kLadder, kDevice, kCharge, kComputer, kSwitch, kHostage };

    // What a player looks at. Near enough he can use it himself, else send his squad.
    std::uint32_t mKind = kNothing;
    std::int32_t mTarget = -1;            // its id; a ladder has none
    const BFSimLadder* mLadder = nullptr; // of a room
    BFVector3 mPoint;                     // of it
    bool mIsPromptShown = false;
    std::uint32_t mPrompt = kNothing; // the order that could be given: what is to be used
    std::uint32_t mPromptOptions = 0; // HumanDoorOrder
    BFVector3 mMoveTarget;            // where the squad could be sent
    bool mHasMoveTarget = false;
    bool mIsRefreshDue = true;
    int mFrame = 0; // of those between two looks

    std::int32_t mObject = -1; // what is being used, and since when
    float mStartTime = -1;
    std::int32_t mDoor = -1; // that the hand moves slowly
    bool mOpensDoor = false;
    BFSmoothMove mStepBack; // out of a door's way
    bool mStepsBack = false;
    bool mIsActing = false;
    float mStepNoticeTime = 0; // when walking last counted as an action
};

struct HumanCover { // a place that the AI holds
    bool mIsHeld = false, mPosture = false;
    BFVector3 mPlace;
    BFSimRoom* mRoom = nullptr;
    std::uint32_t mPoint = kNoPoint; // of the room

    static constexpr std::uint32_t kNoPoint = 0xFFFFFFFF;
};

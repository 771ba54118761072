#pragma once

#include "common/code/core/BFSmoothMove.h"
#include "common/code/core/BFVector3.h"

#include <cstdint>

struct BFSimLadder;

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

// What a person uses in the world, or could use.
struct HumanUse {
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
    bool mIsKeyWaiting = false; // held since the hand was still busy with the last thing
    std::int32_t mDoor = -1;    // that the hand moves slowly
    bool mOpensDoor = false;
    float mDoorTime = 0; // since when
    bool mLetsDoorGo = false;
    BFSmoothMove mStepBack; // out of a door's way
    bool mStepsBack = false;
    bool mIsActing = false;
    float mStepNoticeTime = 0; // when walking last counted as an action
};

#pragma once

#include "common/code/core/BFSmoothMove.h"
#include "common/code/core/BFVector3.h"

#include <cstdint>

struct BFSimLadder;

// Ways for the squad to deal with a door, and the door's state: the options of kMsgShowOrderPrompt.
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

// What a person is using in the world, or could use.
struct HumanUse {
    enum Kind : std::uint32_t { kNothing, kDoor, kLadder, kDevice, kCharge, kComputer, kSwitch, kHostage };

    // What the player looks at: for their own use if near enough, else for the squad's.
    std::uint32_t mKind = kNothing;
    std::int32_t mTarget = -1;            // object id; -1 for a ladder
    const BFSimLadder* mLadder = nullptr; // owned by its room
    BFVector3 mPoint;                     // where the player looks at it
    bool mIsPromptShown = false;
    std::uint32_t mPrompt = kNothing; // kind of object that the squad could be sent to
    std::uint32_t mPromptOptions = 0; // bits of HumanDoorOrder
    BFVector3 mMoveTarget;            // where the squad could be sent
    bool mHasMoveTarget = false;
    bool mIsRefreshDue = true;
    int mFrame = 0; // counts the frames between two raycasts

    std::int32_t mObject = -1; // id of the object in use since mStartTime
    float mStartTime = -1;
    bool mIsKeyWaiting = false; // use key pressed while the hands were busy; acts once they are free
    std::int32_t mDoor = -1;    // id of the door that is being moved slowly
    bool mOpensDoor = false;
    float mDoorTime = 0; // when the movement began
    bool mLetsDoorGo = false;
    BFSmoothMove mStepBack; // out of a door's way
    bool mStepsBack = false;
    bool mIsActing = false;
    float mStepNoticeTime = 0; // when walking last counted as an action
};

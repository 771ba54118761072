#pragma once

#include "code/simulation/items/Inventory.h"
#include "common/code/core/BFRef.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/nodes/BFXformObject.h"

#include <cstdint>

// The items in a person's hands, and the actions that are under way or come next.
struct HumanHands {
    BFRef<BFXformObject> mWeaponNode, mItemNode;
    std::uint8_t mNextWeapon = Inventory::kNoSlot;             // drawn as soon as the hands are free
    std::uint16_t mBombTime = OzeGameConstants::kMinBombTimer; // in seconds
    std::uint32_t mShotsInBurst = 0;                           // still to be fired
    float mLastShotTime = -1;                                  // game time
    bool mIsPullWaiting = false;                               // the trigger is held for the next shot
    bool mIsReleaseWaiting = false;                            // the trigger is released in the next frame
    std::uint16_t mKeyAfterFiring = 0;                         // kMsgReload, kMsgSwitchFireMode or 0 for none
    std::int32_t mPlacedCharge = -1;                           // object id; can still be set off

    enum Throw : std::uint8_t { kNoThrow, kStrongThrow, kShortThrow };
    Throw mThrow = kNoThrow; // throw under way; the item has not left the hand yet
    bool mIsPlacing = false; // placing a charge or mine, or setting one off
    bool IsUseUnderWay() const { return mIsPlacing || mThrow != kNoThrow; }

    enum Press : std::uint8_t { kNoPress, kHeld, kTapped, kReleased };
    Press mNextUse = kNoPress;    // item key press, kept until the last use is over
    bool mTakesOtherItem = false; // switches items before mNextUse acts
};

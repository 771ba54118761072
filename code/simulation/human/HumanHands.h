#pragma once

#include "code/simulation/items/Inventory.h"
#include "common/code/core/BFRef.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/nodes/BFXformObject.h"

#include <cstdint>

// What a person's hands show and are about to do.
struct HumanHands {
    BFRef<BFXformObject> mWeaponNode, mItemNode;
    std::uint8_t mNextWeapon = Inventory::kNoSlot;             // to be taken as soon as the hands are free
    std::uint16_t mBombTime = OzeGameConstants::kMinBombTimer; // in seconds
    std::uint32_t mShotsInBurst = 0;                           // still to come
    float mLastShotTime = -1;                                  // of the game's clock
    std::int32_t mPlacedCharge = -1;                           // that he can still set off

    enum Throw : std::uint8_t { kNoThrow, kStrongThrow, kShortThrow };
    Throw mThrow = kNoThrow; // the item in the hand has been let go, but has not left it yet
    bool mIsPlacing = false; // a charge or mine, or setting it off
    bool IsUseUnderWay() const { return mIsPlacing || mThrow != kNoThrow; }

    enum Press : std::uint8_t { kNoPress, kHeld, kTapped, kReleased };
    Press mNextUse = kNoPress;    // of the item's key, which came while the last use was still under way
    bool mTakesOtherItem = false; // before that, as its key came then, too
};

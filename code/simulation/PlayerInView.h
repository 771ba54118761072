#pragma once

#include "code/main/OzeStateMgr.h"

// The local player, 0 or 1, whose view is being processed; 0 outside of views.
inline std::uint8_t GetPlayerInView()
{
    const std::uint8_t slot = OzeStateMgr::Get()->mLocalSlot;
    return slot == kNoPlayerSlot ? 0 : GetPlayerOfSlot(slot);
}

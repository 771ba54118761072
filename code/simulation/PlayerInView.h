#pragma once

#include "code/main/OzeStateMgr.h"

// The player of this machine whose view is being worked on, 0 or 1; without one, the first.
inline std::uint8_t GetPlayerInView()
{
    const std::uint8_t slot = OzeStateMgr::Get()->mLocalSlot;
    return slot == kNoPlayerSlot ? 0 : GetPlayerOfSlot(slot);
}

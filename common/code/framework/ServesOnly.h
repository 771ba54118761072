#pragma once

#include "common/code/framework/BFGameStateMgr.h"

inline bool ServesOnly() // true on a dedicated server, which shows no picture
{
    return BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kAutoServe | BFGameStateMgr::kServer);
}

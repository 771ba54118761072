#pragma once

#include "common/code/framework/BFGameStateMgr.h"

inline bool ServesOnly() // for others: nobody sees its picture
{
    return BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kAutoServe | BFGameStateMgr::kServer);
}

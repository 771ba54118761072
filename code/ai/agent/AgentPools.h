#pragma once

#include "common/code/core/BFPooledObject.h"

// What each agent owns comes from pools of one group.
constexpr BFPoolSettings AgentPool(const char* name)
{
    return {"AI", name, 1, 1};
}

#pragma once

#include "common/code/core/BFPooledObject.h"

// Settings of the pools for the parts of agents, all in one group.
constexpr BFPoolSettings AgentPool(const char* name)
{
    return {"AI", name, 1, 1};
}

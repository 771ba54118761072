#pragma once

#include "common/code/core/BFPooledObject.h"

// Pool settings for the parts of an agent. The memory report lists these pools in one group.
constexpr BFPoolSettings AgentPool(const char* name)
{
    return {"AI", name, 1, 1};
}

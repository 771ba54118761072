#pragma once

#include "code/data/SetupObject.h"

#include <memory>

struct SetupObjectFactory {
    static std::unique_ptr<SetupObject> Create(SetupType type); // null for types without a class
};

#pragma once

#include "common/code/core/BFString.h"

// Cuts a name from another machine to the length that fits in lists and chat. False if it has control codes.
bool LimitPlayerName(BFString& name);

// Whether players could confuse the two names.
bool LooksLikeName(std::string_view name, std::string_view other);

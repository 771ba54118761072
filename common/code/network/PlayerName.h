#pragma once

#include "common/code/core/BFString.h"

// A name as another machine tells it, cut to what lists and chat have room for. False: nobody could type it.
bool LimitPlayerName(BFString& name);

// Whether people would take both for the same name.
bool LooksLikeName(std::string_view name, std::string_view other);

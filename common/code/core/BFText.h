#pragma once

#include "common/code/core/BFString.h"

// These parse the number at the start of a text, after any whitespace; 0 if there is none.
std::int64_t ParseInt(std::string_view text);
float ParseFloat(std::string_view text);

BFString PrintFloat(float value); // "%g": up to six digits; BFString::FormatFloat sets the decimals

// Case-insensitive comparisons.
bool EqualsAnyCase(std::string_view a, std::string_view b);
bool IsBeforeAnyCase(std::string_view a, std::string_view b);

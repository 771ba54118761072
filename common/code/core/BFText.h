#pragma once

#include "common/code/core/BFString.h"

// The number at the start of a text, after blanks; 0 when there is none.
std::int64_t ParseInt(std::string_view text);
float ParseFloat(std::string_view text);

BFString PrintFloat(float value); // at most six digits: "%g"; BFString::FormatFloat fixes the decimals

// Whatever their capitals.
bool EqualsAnyCase(std::string_view a, std::string_view b);
bool IsBeforeAnyCase(std::string_view a, std::string_view b);

#pragma once

#include <cstdint>
#include <string>

// "12", "0x0C" or "014"; true only when the whole text is a number.
bool ParseWholeNumber(const std::string& text, std::int32_t& number);

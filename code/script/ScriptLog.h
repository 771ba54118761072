#pragma once

#include <string_view>

void WriteScriptLog(std::string_view line);

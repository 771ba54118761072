#pragma once

#include <string_view>

void WriteScriptLog(std::string_view line); // to the log's script channel

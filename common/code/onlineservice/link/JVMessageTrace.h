#pragma once

#include "common/code/onlineservice/link/JVMessage.h"

#include <set>

// What a developer wants to see of the messages, on the error output.
struct JVTraceFilter {
    int threshold = 0;
    std::set<std::uint16_t> ids; // message types and codes of lobby messages; none: all
};

// The fallback stands for a label that is empty.
void JVTraceMessage(const JVTraceFilter& filter, int level, std::string_view label, std::string_view fallback,
                    std::string_view direction, const JVMessage& message);
void JVTraceText(const JVTraceFilter& filter, int level, std::string_view label, std::string_view fallback,
                 std::string_view text, std::string_view detail);

#pragma once

#include "common/code/onlineservice/link/JVMessage.h"

#include <set>

// Selects the messages that are traced on stderr.
struct JVTraceFilter {
    int threshold = 0;
    std::set<std::uint16_t> ids; // message types and lobby codes; empty: all
};

// The fallback replaces an empty label.
void JVTraceMessage(const JVTraceFilter& filter, int level, std::string_view label, std::string_view fallback,
                    std::string_view direction, const JVMessage& message);
void JVTraceText(const JVTraceFilter& filter, int level, std::string_view label, std::string_view fallback,
                 std::string_view text, std::string_view detail);

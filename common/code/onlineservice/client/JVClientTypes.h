#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

struct JVSearchCriterion {
    std::string_view name; // at most 33 characters
    int comparison;        // 0 equal, 1 not equal, 2 at least
    std::span<const int> values;
};

enum JVAlgorithmResult : std::uint32_t { // the lower half can contain the service's own error code
    kRemoteAlgorithmOk = 0x02230000,
    kRemoteAlgorithmServiceError = 0x82230000,
    kRemoteAlgorithmBusy = 0x82235000,
    kRemoteAlgorithmNotStarted = 0x82235001,
    kRemoteAlgorithmLost = 0x82236214,
    kRemoteAlgorithmBadReply = 0x8223FFFF
};
using JVAlgorithmDone =
    std::function<void(std::uint32_t request, std::uint32_t result, std::span<const int> values)>;

struct JVGroupUpdate { // negative and null values change nothing
    int flag1 = -1, flag2 = -1, flag3 = -1;
    int number1 = -1, number2 = -1;
    const char* text = nullptr;
    std::span<const std::byte> info, data2;
};

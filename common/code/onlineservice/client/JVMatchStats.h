#pragma once

#include "common/code/onlineservice/link/JVMessageTree.h"

#include <map>

// The results of a match: numbered values for each player.
class JVMatchStats {
public:
    explicit JVMatchStats(std::int32_t match) : mMatch(match) {}

    void SetField(std::string_view player, std::uint32_t index, std::int32_t value);
    JVMessageTree Serialize() const;

private:
    std::int32_t mMatch;
    std::map<std::string, std::map<std::uint32_t, std::int32_t>, std::less<>> mRows;
};

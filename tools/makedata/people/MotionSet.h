#pragma once

#include "common/code/core/BFString.h"

#include <vector>

class Motion;

// Writes motions as the engine's sets of them are read.
class MotionSet {
public:
    // Under each of the ids, which semicolons part. The events come with their number.
    void Add(Motion& motion, const BFString& ids, const std::string& events, std::uint32_t bits);
    std::string GetBytes() const;

private:
    std::vector<std::string> mMotions;
};

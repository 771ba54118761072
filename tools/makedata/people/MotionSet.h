#pragma once

#include "common/code/core/BFString.h"

#include <vector>

class Motion;

// Writes a set of motions in the format that the engine loads.
class MotionSet {
public:
    // Adds the motion under each id; semicolons separate them. The events start with their count.
    void Add(Motion& motion, const BFString& ids, const std::string& events, std::uint32_t bits);
    std::string GetBytes() const;

private:
    std::vector<std::string> mMotions;
};

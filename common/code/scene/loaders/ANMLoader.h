#pragma once

#include "common/code/core/BFString.h"

#include <iosfwd>

class BFGroupNode;

// Gives the animated nodes of a tree other movements.
class ANMLoader {
public:
    // False when there is no such file, it can't be right, or one of its nodes is missing. Those before it
    // move anew all the same.
    static bool Load(const BFString& name, BFGroupNode& target);

private:
    static bool LoadTracks(std::istream& in, BFGroupNode& target);
};

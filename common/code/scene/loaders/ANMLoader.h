#pragma once

#include "common/code/core/BFString.h"

#include <iosfwd>

class BFGroupNode;

// Replaces the animation tracks in a tree of nodes.
class ANMLoader {
public:
    // False for a missing or damaged file, or if the tree lacks a node. Tracks read until then stay replaced.
    static bool Load(const BFString& name, BFGroupNode& target);

private:
    static bool LoadTracks(std::istream& in, BFGroupNode& target);
};

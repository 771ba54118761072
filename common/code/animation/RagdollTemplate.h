#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

#include <array>
#include <iosfwd>
#include <vector>

// What falls when a person falls: a capsule for each limb, known by its bone, and how they hang together. All
// places are in the frame of the bone, x, y and z as the bone has them.
struct RagdollTemplate {
    struct Body {
        BFString bone;
        BFVector3 from, to;
        float radius = 0, mass = 1;
    };
    // In radians: how far it swings to the sides, its least and most bend, and the same of its twist.
    using Limits = std::array<float, 5>;
    struct Joint { // at the bone of the first body
        std::int32_t body = 0, parent = 0;
        BFVector3 twist{1, 0, 0}, hinge{0, 1, 0}; // axes in the frame of the first body, at rest
        Limits stiff{}, loose{};
    };

    // The files of people: a word, the bodies, the joints as they are held, and how loose each can get.
    void ReadBin(std::istream& in); // what can't be right fails the stream
    void WriteBin(std::ostream& out) const;
    void Scale(float scale);

    std::vector<Body> bodies;
    std::vector<Joint> joints;
};

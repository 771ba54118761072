#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

#include <array>
#include <iosfwd>
#include <vector>

// The ragdoll of a person: a capsule for each limb, identified by its bone, and the joints between them. All
// positions are relative to the bone.
struct RagdollTemplate {
    struct Body {
        BFString bone;
        BFVector3 from, to;
        float radius = 0, mass = 1;
    };
    // In radians: the greatest sideways swing, the least and greatest bend, the least and greatest twist.
    using Limits = std::array<float, 5>;
    struct Joint { // located at the bone of `body`
        std::int32_t body = 0, parent = 0;
        BFVector3 twist{1, 0, 0}, hinge{0, 1, 0}; // axes relative to `body`, in the bind pose
        Limits stiff{}, loose{};
    };

    // File format: an unused word, the bodies, the joints with their stiff limits, then all loose limits.
    void ReadBin(std::istream& in); // sets failbit if the data is invalid
    void WriteBin(std::ostream& out) const;
    void Scale(float scale);

    std::vector<Body> bodies;
    std::vector<Joint> joints;
};

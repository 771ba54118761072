#pragma once

#include "common/code/animation/BFSkinnedModel.h"

#include <vector>

class BFSurface;

// Blood on people. A mark is an extra part of a person's model: it repeats the faces that it covers, with its
// own texture, so it bends with the body.
class CharacterDecals {
public:
    struct Mark { // in world space
        std::size_t bone;
        BFVector3 point, direction;
        float size;
    };
    // The node displays the person. The model can be any of the person's models, visible or not.
    void Add(const BFXformObject& node, const BFRef<BFSkinnedModel>& model, const Mark& mark,
             const BFRef<BFSurface>& texture);
    void Remove(const BFXformObject& node); // all marks of one person
    void Clear();

private:
    struct Decal {
        const BFXformObject* node;
        BFRef<BFSkinnedModel> model;
        const BFGeometry* source;
        BFRef<BFGeometry> part;
    };
    void Remove(std::vector<Decal>::iterator decal);
    void Trim(const BFSkinnedModel& model, const BFGeometry& source, std::size_t most);

    std::vector<Decal> mDecals; // oldest first
};

#pragma once

#include "common/code/animation/BFSkinnedModel.h"

#include <vector>

class BFSurface;

// Blood on people. A mark is one more part of the model of somebody: the faces that it lies on once more,
// with the texture of the mark. So it bends with him.
class CharacterDecals {
public:
    struct Mark { // in the world
        std::size_t bone;
        BFVector3 point, direction;
        float size;
    };
    // The node shows him, the model is one of his, shown or not.
    void Add(const BFXformObject& node, const BFRef<BFSkinnedModel>& model, const Mark& mark,
             const BFRef<BFSurface>& texture);
    void Remove(const BFXformObject& node); // all of one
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

    std::vector<Decal> mDecals; // the oldest first
};

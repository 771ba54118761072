#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFVector3.h"

#include <array>
#include <list>

class BFLightNode;
struct BFTransform;

// The lights that shine on what is being drawn. The draw passes walk its lists.
class BFLightRegistry {
public:
    enum ListKind { kDynamic, kProjected, kSecondary, kListCount };

    struct Entry {
        BFLightNode* light = nullptr;
        std::uint32_t refCount = 1;
        // As the light was when it began to shine, its colours scaled by its intensity.
        BFColor ambient, diffuse, specular;
        BFVector3 position, direction;
        // For the model that is being drawn; see TransformToModelSpace.
        BFVector3 modelPosition{}, modelDirection{};
        float modelRange = 0;
    };

    void Activate(BFLightNode& light, std::uint32_t option); // option 1: as a secondary light
    void Release(const BFLightNode& light);                  // once for each activation
    Entry* Find(const BFLightNode& light);                   // null when it does not shine
    void Clear();

    std::list<Entry>& GetLights(ListKind kind) { return mLists[kind]; }
    BFColor GetAmbientColour() const; // of all ambient lights together
    void TransformToModelSpace(const BFTransform& model);

private:
    std::array<std::list<Entry>, kListCount> mLists;
    std::list<Entry> mFree; // spares, so that drawing needs no memory
};

#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFVector3.h"

#include <array>
#include <list>

class BFLightNode;
struct BFTransform;

// The lights that affect the geometry being drawn.
class BFLightRegistry {
public:
    enum ListKind { kDynamic, kProjected, kSecondary, kListCount };

    struct Entry {
        BFLightNode* light = nullptr;
        std::uint32_t refCount = 1;
        // State of the light when it was activated. Colours include its intensity.
        BFColor ambient, diffuse, specular;
        BFVector3 position, direction;
        // In the space of the model being drawn; set by TransformToModelSpace.
        BFVector3 modelPosition{}, modelDirection{};
        float modelRange = 0;
    };

    void Activate(BFLightNode& light, std::uint32_t option); // option 1: as a secondary light
    void Release(const BFLightNode& light);                  // once per activation
    Entry* Find(const BFLightNode& light);                   // null if inactive
    void Clear();

    std::list<Entry>& GetLights(ListKind kind) { return mLists[kind]; }
    BFColor GetAmbientColour() const; // sum of all ambient lights
    void TransformToModelSpace(const BFTransform& model);

private:
    std::array<std::list<Entry>, kListCount> mLists;
    std::list<Entry> mFree; // unused entries, kept to avoid allocations
};

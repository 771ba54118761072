#pragma once

#include "common/code/animation/CharacterLight.h"
#include "common/code/scene/geometry/BFGeometry.h"
#include "common/code/scene/nodes/BFGroupNode.h"

// Lights a loose object according to its position. Otherwise, it would look the same in sun and shade.
class ThingLight {
public:
    ThingLight() = default;
    ~ThingLight() { Leave(); }
    ThingLight(const ThingLight&) = delete;
    ThingLight& operator=(const ThingLight&) = delete;

    // Call once per view; the node may change. Its models must be its own or marked as shared.
    void Update(BFGroupNode& thing, const BFRoom* room, bool isSeen);
    void Leave(); // restores the object's own lighting

private:
    struct Part {
        BFRef<BFGeometry> geometry;
        bool isLitByLights;             // the original value
        std::vector<BFPassEntry> lamps; // the original lights, from its place on the map
    };
    void TakeParts(BFGroupNode& thing);

    CharacterLight mLight;
    BFRef<BFGroupNode> mThing; // the node being lit
    std::vector<Part> mParts;  // its parts, whose own lighting is replaced
    float mSunTime = 0;        // when the last test for sunlight ran
    bool mIsSunlit = false;
};

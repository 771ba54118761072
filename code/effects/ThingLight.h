#pragma once

#include "common/code/animation/CharacterLight.h"
#include "common/code/scene/geometry/BFGeometry.h"
#include "common/code/scene/nodes/BFGroupNode.h"

// The light where a loose thing is. Without it, one has the same colours in the sun and in a dark corner.
class ThingLight {
public:
    ThingLight() = default;
    ~ThingLight() { Leave(); }
    ThingLight(const ThingLight&) = delete;
    ThingLight& operator=(const ThingLight&) = delete;

    // Once a view. What it shows belongs to it alone, and may have become another model.
    void Update(BFGroupNode& thing, const BFRoom* room, bool isSeen);
    void Leave(); // the thing has its own colours again

private:
    struct Part {
        BFRef<BFGeometry> geometry;
        bool isLitByLights;             // without us
        std::vector<BFPassEntry> lamps; // of where the map has placed it
    };
    void TakeParts(BFGroupNode& thing);

    CharacterLight mLight;
    BFRef<BFGroupNode> mThing; // on which it shines
    std::vector<Part> mParts;  // of that, which else have their own colours or lamps
    float mSunTime = 0;        // when somebody last looked whether that is in the sun
    bool mIsSunlit = false;
};

#pragma once

#include "common/code/scene/nodes/BFLightNode.h"

#include <functional>

class BFRoom;

// The light at a person's position. Approximates all lights of the room by an ambient light and a directional
// one, which shines in their average direction.
class CharacterLight {
public:
    using SunTest = std::function<bool(const BFVector3& toSun)>;

    CharacterLight();

    void ShineOn(BFSceneNode& node); // call Leave if the light is destroyed before the node
    void Leave(BFSceneNode& node);
    // Returns the brightness, up to 1. A sun only counts if isSunlit finds nothing in its way.
    float Update(const BFRoom& room, const BFVector3& point, const SunTest& isSunlit);

private:
    BFRef<BFLightNode> mAmbient, mMain;
    float mTime = -1; // scene time of the last update
};

#pragma once

#include "common/code/scene/nodes/BFLightNode.h"

#include <functional>

class BFRoom;

// The light where somebody stands: all lights of his room in two, one from everywhere and one from the side
// from which most of it comes.
class CharacterLight {
public:
    using SunTest = std::function<bool(const BFVector3& toSun)>;

    CharacterLight();

    void ShineOn(BFSceneNode& node); // for as long as both live
    void Leave(BFSceneNode& node);   // before that
    // Answers how light it is, up to 1. A sun counts where nothing stands in its way.
    float Update(const BFRoom& room, const BFVector3& point, const SunTest& isSunlit);

private:
    BFRef<BFLightNode> mAmbient, mMain;
    float mTime = -1; // of the last update, by the scene's clock
};

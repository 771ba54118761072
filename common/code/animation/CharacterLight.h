#pragma once

#include "common/code/scene/nodes/BFLightNode.h"

class BFRoom;

// The light where somebody stands: all lights of his room in two, one from everywhere and one from the side
// from which most of it comes.
class CharacterLight {
public:
    CharacterLight();

    void ShineOn(BFSceneNode& node); // for as long as both live
    // Where the sun does not reach, only the others count. Answers how light it is, up to 1.
    float Update(const BFRoom& room, const BFVector3& point, bool isSunlit);

private:
    BFRef<BFLightNode> mAmbient, mMain;
    bool mIsNew = true; // afterwards the light changes softly
};

#pragma once

#include "common/code/core/BFMatrix.h"
#include "common/code/scene/nodes/BFSceneNode.h"

class BFXformObject;

// A piece of geometry to be drawn later, with the state that its node had when it was added.
struct BFDrawInstance {
    BFDrawInstance(BFSceneNode& geometry, BFXformObject& node, int category);
    void Draw(BFCamera& camera) const;

    BFMatrix mWorld;
    BFSceneNode* mGeometry;
    BFXformObject* mNode;
    int mCategory;
    float mFade;
};

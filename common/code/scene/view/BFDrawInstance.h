#pragma once

#include "common/code/core/BFMatrix.h"
#include "common/code/scene/nodes/BFSceneNode.h"

class BFXformObject;

// A piece of geometry that is drawn later, as it stood when its node handed it over.
struct BFDrawInstance {
    BFDrawInstance(BFSceneNode& geometry, BFXformObject& node, int category);
    void Draw(BFCamera& camera) const;

    BFMatrix mWorld;
    BFSceneNode* mGeometry;
    BFXformObject* mNode;
    int mCategory;
    float mFade;
};

/*
 * Marks a group as drawn once it passes the hidden and culling tests, without the fade and vision
 * handling of BFGroupNode::Draw.
 */
#include "common/code/scene/nodes/BFDrawMarkGroupNode.h"

void BFDrawMarkGroupNode::Draw(BFCamera& camera, int category)
{
    if (!IsHidden() && DrawVisible(camera, category)) {
        mDrawn = true;
    }
}

void BFDrawMarkGroupNode::ComputeWorldBounds()
{
    if (GetChildren().empty()) {
        BFXformObject::ComputeWorldBounds();
    } else {
        BFGroupNode::ComputeWorldBounds();
    }
}

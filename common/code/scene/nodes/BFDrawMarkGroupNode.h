#pragma once

#include "common/code/scene/nodes/BFGroupNode.h"

// Remembers that it was drawn, until its owner clears the mark. Copies of trees leave it out.
class BFDrawMarkGroupNode : public BFGroupNode {
public:
    BFDrawMarkGroupNode() : BFGroupNode(kDrawMarkGroupNode) {}

    bool WasDrawn() const { return mDrawn; }
    void Draw(BFCamera& camera, int category) override;

protected:
    BFRef<BFXformObject> CloneForTree() override { return {}; }
    void ComputeWorldBounds() override; // its own sphere while it is empty

private:
    bool mDrawn = false;
};

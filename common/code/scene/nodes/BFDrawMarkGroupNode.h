#pragma once

#include "common/code/scene/nodes/BFGroupNode.h"

// A group that remembers whether it has been drawn. Copies of trees omit it.
class BFDrawMarkGroupNode : public BFGroupNode {
public:
    BFDrawMarkGroupNode() : BFGroupNode(kDrawMarkGroupNode) {}

    bool WasDrawn() const { return mDrawn; }
    void Draw(BFCamera& camera, int category) override;

protected:
    BFRef<BFXformObject> CloneForTree() override { return {}; }
    void ComputeWorldBounds() override; // uses its own sphere while empty

private:
    bool mDrawn = false;
};

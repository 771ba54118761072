#pragma once

#include "common/code/scene/nodes/BFGroupNode.h"

// A group whose model is drawn without blending.
class BFOpaqueGroupNode : public BFGroupNode {
public:
    BFOpaqueGroupNode() : BFGroupNode(kOpaqueGroupNode) {}
    void OnModelLoaded() override;

protected:
    BFRef<BFGroupNode> Copy() override;
};

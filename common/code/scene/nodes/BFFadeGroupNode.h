#pragma once

#include "common/code/core/BFPlane.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/view/BFDrawBatchList.h"

// A translucent card, such as the glow around a lamp, that becomes more opaque with distance.
class BFFadeGroupNode : public BFGroupNode {
public:
    BFFadeGroupNode() : BFGroupNode(kFadeGroupNode) {}

    bool LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version) override;
    void OnModelLoaded() override; // makes it translucent
    void Draw(BFCamera& camera, int category) override;
    void ComputeWorld() override;

    // The card keeps its own colour.
    void SetModelColour(const BFColor&) override {}
    void NormaliseModelColours() override {}
    void MarkModelBuffersDirty() override {}

protected:
    BFRef<BFGroupNode> Copy() override;

private:
    struct Settings {
        std::uint8_t maxAlpha = 128;
        float start = 1, range = 10; // metres from the eye
        BFBatchKey key = {0xFFFFFFFF, 0.17f, {0, 2, 16}};
    };
    Settings mSettings;
    BFPlane mFacing; // only visible from the front
};

#pragma once

#include "common/code/scene/nodes/BFGroupNode.h"

// Turns its children towards the camera, e.g. for a tree drawn as a billboard.
class BFOrientedGroupNode : public BFGroupNode {
public:
    enum Mode : std::uint32_t { kFacesEye, kStaysUpright, kFollowsCamera }; // other values: no rotation

    BFOrientedGroupNode() : BFGroupNode(kOrientedGroupNode) {}
    void SetMode(Mode mode) { mMode = mode; }

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;
    bool LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version) override;
    void Draw(BFCamera& camera, int category) override;
    void ComputeWorldTransform() override;

protected:
    BFRef<BFGroupNode> Copy() override;

private:
    BFMatrix3 GetTurn(const BFCamera& camera) const;

    Mode mMode = kFacesEye;
    BFTransform mBase; // world transform before the rotation
};

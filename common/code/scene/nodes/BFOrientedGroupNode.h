#pragma once

#include "common/code/scene/nodes/BFGroupNode.h"

// Turns what it holds towards the camera, as the flat picture of a tree needs.
class BFOrientedGroupNode : public BFGroupNode {
public:
    enum Mode : std::uint32_t { kFacesEye, kStaysUpright, kFollowsCamera }; // with others it does not turn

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
    BFTransform mBase; // its place in the world before it turns
};

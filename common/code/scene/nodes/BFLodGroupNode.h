#pragma once

#include "common/code/scene/nodes/BFGroupNode.h"

// Draws one of its children, which are levels of detail, depending on the size on the screen.
class BFLodGroupNode : public BFGroupNode {
public:
    struct Level { // range of 1 - r, where r is the radius as a fraction of the view's width
        float min, max;
    };

    BFLodGroupNode() : BFGroupNode(kLodGroupNode) {}
    void SetLevels(const std::vector<Level>& levels) { mLevels = levels; }

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;
    bool LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version) override;
    void Draw(BFCamera& camera, int category) override;
    bool IntersectRay(const BFRay& ray, BFRayPick& pick) override; // tests only the finest level

protected:
    BFRef<BFGroupNode> Copy() override;

private:
    bool ReadLevels(std::istream& in);
    std::size_t ChooseLevel(const BFCamera& camera);

    std::vector<Level> mLevels;
};

#pragma once

#include "common/code/scene/nodes/BFGroupNode.h"

// Draws one of its children: the finer, the larger it appears.
class BFLodGroupNode : public BFGroupNode {
public:
    struct Level { // 1 minus the part of the view's width that the radius takes
        float min, max;
    };

    BFLodGroupNode() : BFGroupNode(kLodGroupNode) {}
    void SetLevels(const std::vector<Level>& levels) { mLevels = levels; }

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;
    bool LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version) override;
    void Draw(BFCamera& camera, int category) override;
    bool IntersectRay(const BFRay& ray, BFRayPick& pick) override; // only the finest

protected:
    BFRef<BFGroupNode> Copy() override;

private:
    bool ReadLevels(std::istream& in);
    std::size_t ChooseLevel(const BFCamera& camera);

    std::vector<Level> mLevels;
};

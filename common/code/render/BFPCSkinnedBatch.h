#pragma once

#include "common/code/render/BFPCBatch.h"

#include <array>
#include <memory>

class BFSkinnedGeometry;
class BFSkinnedModel;

// Part of a skinned person. Shaders usually apply the bones, so that copies of a model share their buffers.
class BFPCSkinnedBatch : public BFPCBatch {
public:
    explicit BFPCSkinnedBatch(BFSkinnedGeometry& geometry);
    ~BFPCSkinnedBatch() override;

    int GetVertexFormat() const override;
    void DrawTriangles() override;
    void Refresh() override {}

protected:
    bool Update(const BFCamera& camera) override; // also uploads the bone matrices

private:
    struct Buffers;
    using Revisions = std::array<std::uint32_t, 5>; // revisions of the geometry data in the buffers
    std::shared_ptr<const Buffers> FindBuffers(const BFSkinnedModel& model) const;

    std::shared_ptr<const Buffers> mBuffers;
    Revisions mRevisions{};
    std::uint32_t mMorphRevision = 0; // morphed faces have their own buffers
    bool mIsPosedHere = false;        // not by a shader; needs buffers of its own, too
};

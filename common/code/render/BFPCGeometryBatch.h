#pragma once

#include "common/code/render/BFPCBatch.h"
#include "platform/graphics/Types.h"

// The triangles of all geometry except skinned people. Particles and splinters are rebuilt for each draw, the
// rest only when their data change.
class BFPCGeometryBatch : public BFPCBatch {
public:
    explicit BFPCGeometryBatch(BFGeometry& geometry) : BFPCBatch(geometry) {}
    ~BFPCGeometryBatch() override;

    int GetVertexFormat() const override { return mFormat; }
    void DrawTriangles() override;
    void Refresh() override { mState = {}; }

    struct Corner {
        BFVector3 position, normal{}, tangent{}, binormal{};
        std::uint32_t colour = ~0u;
        std::array<BFVector2, 4> texture{};
    };
    struct Mesh {
        std::vector<Corner> corners;
        std::vector<std::uint16_t> indices; // empty: every three corners form a triangle
        float cloud = 0;                    // overdraw of alpha-blended particles; 1: they fill the view once
    };

protected:
    bool Update(const BFCamera& camera) override;

private:
    struct State { // reveals changes since the buffers were filled
        std::uint32_t revisions = 0;
        float fade = 1;
        bool operator==(const State&) const = default;
    };
    int ChooseFormat() const;
    State GetState() const;
    void Upload(const Mesh& mesh);
    void Fill(std::unique_ptr<gfx::Buffer>& buffer, std::span<const std::uint8_t> bytes);

    int mFormat = 0;
    State mState;
    std::array<std::unique_ptr<gfx::Buffer>, 2> mVertices;
    std::unique_ptr<gfx::Buffer> mIndices;
    int mTriangles = 0;
    bool mIsIndexed = false;
    bool mIsCloud = false; // drawn at a lower resolution if possible
    std::uint32_t mBytes = 0;
};

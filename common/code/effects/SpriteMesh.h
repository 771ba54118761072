#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/scene/particles/BFParticleMesh.h"

// Sprites in the world that turn towards the camera and share one material.
class SpriteMesh {
public:
    enum Form {
        kFlat,
        kLying,   // flat on a surface
        kRays = 4 // stretched from one point to another
    };

    SpriteMesh(Form form, std::uint32_t capacity);

    void SetMaterial(BFPCPrimitive* material);
    std::uint32_t GetCapacity() const { return mGeometry->GetVertexCount(); }
    std::uint32_t GetCount() const { return mGeometry->mDrawCount; }
    void SetCount(std::uint32_t count) { mMesh->SetDrawCount(std::min(count, GetCapacity())); }

    void SetSprite(std::uint32_t index, const BFVector3& position, float size, const BFColor& colour,
                   float angle = 0);
    void SetLying(std::uint32_t index, const BFVector3& position, const BFMatrix3& rotation, float size,
                  const BFColor& colour); // lies in the plane of the first two axes
    void SetFrames(std::uint8_t perRow);  // frames per row of the texture, which has as many rows
    void SetFrame(std::uint32_t index, std::uint8_t frame)
    {
        mGeometry->Get<kParticleFrames>()[index] = frame;
    }
    void SetRay(std::uint32_t index, const BFVector3& start, const BFVector3& way, float width,
                const BFColor& colour);

    void SetNormalVision(bool on) { mHasNormalVision = on; } // drawn as if no vision device were on
    void Draw(BFCamera& camera);

private:
    BFSphere GetBounds() const;

    BFRef<BFParticleMesh> mMesh;
    BFParticleGeometry* mGeometry;
    bool mHasNormalVision = false;
};

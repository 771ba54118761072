#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/scene/particles/BFParticleMesh.h"

// Small pictures in the world that turn towards whoever looks, all with one material.
class SpriteMesh {
public:
    enum Form {
        kFlat,
        kLying,   // on something, however one looks
        kRays = 4 // that reach from one place to another
    };

    SpriteMesh(Form form, std::uint32_t capacity);

    void SetMaterial(BFPCPrimitive* material);
    std::uint32_t GetCapacity() const { return mGeometry->GetVertexCount(); }
    std::uint32_t GetCount() const { return mGeometry->mDrawCount; }
    void SetCount(std::uint32_t count) { mMesh->SetDrawCount(std::min(count, GetCapacity())); }

    void SetSprite(std::uint32_t index, const BFVector3& position, float size, const BFColor& colour,
                   float angle = 0);
    void SetLying(std::uint32_t index, const BFVector3& position, const BFMatrix3& rotation, float size,
                  const BFColor& colour); // along the first two axes
    void SetFrames(std::uint8_t perRow);  // the texture holds as many rows, too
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

#include "common/code/effects/SpriteMesh.h"

#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFRenderer.h"

#include <bit>

SpriteMesh::SpriteMesh(Form form, std::uint32_t capacity)
    : mMesh(BFRef<BFParticleMesh>::Take(new BFParticleMesh)),
      mGeometry(new BFParticleGeometry(std::uint32_t(form)))
{
    const auto geometry = BFRef<BFParticleGeometry>::Take(mGeometry);
    geometry->SetVertexCount(capacity);
    mMesh->AddSubMesh(geometry);
    mMesh->SetSortedDraw(true, true);
    mMesh->UpdateTransform();
}

void SpriteMesh::SetMaterial(BFPCPrimitive* material)
{
    mGeometry->SetMaterial(material);
}

void SpriteMesh::SetSprite(std::uint32_t index, const BFVector3& position, float size, const BFColor& colour,
                           float angle)
{
    mGeometry->Get<kPositions>()[index] = position;
    mGeometry->Get<kParticleSpins>()[index] = {std::cos(angle), std::sin(angle), size};
    mGeometry->Get<kPackedColours>()[index] = colour.ToARGB();
}

void SpriteMesh::SetLying(std::uint32_t index, const BFVector3& position, const BFMatrix3& rotation,
                          float size, const BFColor& colour)
{
    mGeometry->Get<kPositions>()[index] = position;
    mGeometry->Get<kParticleRotations>()[index] = rotation;
    mGeometry->Get<kParticleSizes>()[index] = size;
    mGeometry->Get<kPackedColours>()[index] = colour.ToARGB();
}

void SpriteMesh::SetFrames(std::uint8_t perRow)
{
    mGeometry->mHasFrames = true;
    mGeometry->mFramesPerRow = perRow;
    mGeometry->mFrameSize = {1 / float(perRow), 1 / float(perRow)};
}

void SpriteMesh::SetRay(std::uint32_t index, const BFVector3& start, const BFVector3& way, float width,
                        const BFColor& colour)
{
    mGeometry->Get<kPositions>()[index] = start;
    mGeometry->Get<kParticleVelocities>()[index] = way;
    mGeometry->Get<kTrailWords>()[index] = std::bit_cast<std::uint32_t>(way.Length());
    mGeometry->Get<kParticleSizes>()[index] = width;
    mGeometry->Get<kPackedColours>()[index] = mGeometry->Get<kTrailSecondWords>()[index] = colour.ToARGB();
}

BFSphere SpriteMesh::GetBounds() const
{
    BFBox box;
    box.SetFromPoints({}); // empty
    const bool areRays = mGeometry->GetForm() == kRays, areFlat = mGeometry->GetForm() == kFlat;
    float largest = 0;
    for (std::uint32_t i = 0; i < GetCount(); ++i) {
        const BFVector3 position = mGeometry->Get<kPositions>()[i];
        box.AddPoint(position);
        if (areRays) {
            box.AddPoint(position + mGeometry->Get<kParticleVelocities>()[i]);
        }
        largest = std::max(largest, areFlat ? mGeometry->Get<kParticleSpins>()[i].z
                                            : mGeometry->Get<kParticleSizes>()[i]);
    }
    return {0.5f * (box.min + box.max), 0.5f * (box.max - box.min).Length() + largest};
}

void SpriteMesh::Draw(BFCamera& camera)
{
    if (GetCount() == 0 || !mGeometry->GetMaterial()) {
        return;
    }
    const BFSphere bounds = GetBounds();
    mMesh->SetWorldSphere(bounds);
    mGeometry->SetWorldSphere(bounds);
    BFRenderer& renderer = *BFRenderer::Get();
    const bool vision = renderer.GetAlternateVision();
    renderer.SetAlternateVision(vision && !mHasNormalVision);
    mMesh->Draw(camera, kEffectCategory);
    renderer.SetAlternateVision(vision);
}

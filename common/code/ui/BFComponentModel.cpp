/*
 * Keeps quads as pairs of opposite corners in one dynamic geometry and draws them in a single
 * call. SetUp must come first: it allocates the vertices and stores spans into them, through which
 * the setters write directly. SetQuadCount then chooses how many quads, counted from the first,
 * Draw submits.
 */
#include "common/code/ui/BFComponentModel.h"

#include "common/code/scene/geometry/BFDynamicMesh.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFRenderer.h"

namespace {

constexpr float kDepth = 0.01f;
// Colour of each vertex until SetColours overwrites it.
constexpr std::uint32_t kNewColour = 0x80808080;

} // namespace

BFComponentModel::BFComponentModel() : mMesh(BFRef<BFDynamicMesh>::Take(new BFDynamicMesh)) {}
// Defined here because the header only declares BFDynamicMesh, and releasing the mesh needs the
// full type.
BFComponentModel::~BFComponentModel() = default;

void BFComponentModel::SetUp(std::uint32_t quads, const Look& look)
{
    mLook = look;
    // A repeated SetUp replaces the earlier quads. The old geometry goes first, and the pointer
    // and spans into it are all reassigned below.
    if (mGeometry) {
        mMesh->RemoveSubMesh(*mGeometry);
    }
    const BFRef<BFGeometry> geometry = mMesh->NewGeometry();
    mMesh->AddSubMesh(geometry);
    mMesh->SetSubMeshFlag24(true);
    mGeometry = static_cast<BFDynamicGeometry*>(geometry.Get());
    // Two vertices per quad, so the limit of 0x7FFF quads gives 65534 vertices, which 16-bit
    // indices can still address. A larger request is cut down silently; GetCapacity tells the real
    // number.
    mGeometry->SetVertexCount(2 * std::min(quads, kMostQuads));
    mGeometry->FillColours(kNewColour);
    mPositions = mGeometry->Get<kPositions>();
    mTextureCoordinates = mGeometry->Get<kTextureSets>()[0];
    mColours = mGeometry->Get<kPackedColours>();
    // Must follow the assignment of mGeometry, without which SetMaterial does nothing.
    SetMaterial();
}

void BFComponentModel::ChangeTexture(const BFString& file)
{
    mLook.texture = file;
    SetMaterial();
}

// Quad 3 uses vertices 6 and 7. The index isn't checked here or in the next two setters, so it
// must be below GetCapacity.
void BFComponentModel::SetPosition(std::uint32_t quad, const BFArea& screen)
{
    mPositions[2 * quad] = {screen.left, screen.top, kDepth};
    mPositions[2 * quad + 1] = {screen.right, screen.bottom, kDepth};
}

void BFComponentModel::SetTextureArea(std::uint32_t quad, const BFArea& texture)
{
    mTextureCoordinates[2 * quad] = {texture.left, texture.top};
    mTextureCoordinates[2 * quad + 1] = {texture.right, texture.bottom};
}

void BFComponentModel::SetColours(std::uint32_t quad, const BFColor& first, const BFColor& second)
{
    mColours[2 * quad] = first.ToARGB();
    mColours[2 * quad + 1] = second.ToARGB();
}

void BFComponentModel::SetAllColours(const BFColor& first, const BFColor& second)
{
    for (std::uint32_t quad = 0; quad < GetCapacity(); ++quad) {
        SetColours(quad, first, second);
    }
}

void BFComponentModel::SetQuadCount(std::uint32_t count)
{
    // Needs a previous SetUp, unlike GetQuadCount, which returns 0 without one.
    mGeometry->SetQuadCount(std::min(count, GetCapacity()));
}

std::uint32_t BFComponentModel::GetQuadCount() const
{
    return mGeometry ? mGeometry->GetQuadCount() : 0;
}

void BFComponentModel::Draw()
{
    static BFCamera camera; // screen coordinates don't depend on the camera
    if (GetQuadCount() > 0 && BFRenderer::Get()) {
        // The setters write through spans without notifying the geometry, so the three channels
        // are marked on each draw.
        for (const BFChannelType changed : {kPositions, kTextureSets, kPackedColours}) {
            mGeometry->MarkChanged(changed);
        }
        mMesh->Draw(camera, kInterfaceCategory);
    }
}

/*
 * Creates models by their type code, keeps the per-part variants in step with the parts, and draws
 * models part by part. Static BFModelKind objects fill a table of makers, which the node kind
 * registered here uses when a model is read. Draw pushes the model's lights, culls the model and
 * then its parts, and hands each visible part to DrawPart. Lights and culling planes are restored
 * in reverse order, so that the next node starts from the same state.
 */
#include "common/code/scene/nodes/BFModelNode.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/nodes/BFNodeKind.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFRenderer.h"

namespace {

// Being constinit, the table is ready before the constructor of any static BFModelKind runs,
// whatever the order of the source files.
constinit std::array<BFModelKind::Make, BFModelNode::kMorphing + 1> gKinds{}; // filled by static objects

// A model's data start with its type code, the one that WriteKind writes.
const BFNodeKind kKind(kModelNode, [](std::istream& in) -> BFRef<BFXformObject> {
    return BFModelKind::Create(ReadBytes<std::uint32_t>(in));
});

// Copies of trees share the data that never change after loading.
constexpr std::uint32_t kSharedInTrees =
    1u << kPoolIndices | 1u << kFaces | 1u << kFacePlanes | 1u << kStripLengths | 1u << kStripIndices;

} // namespace

BFModelKind::BFModelKind(BFModelNode::Code code, Make make)
{
    // The index isn't checked, so codes must not exceed kMorphing. A second registration of a code
    // replaces the first.
    gKinds[code] = make;
}

BFRef<BFModelNode> BFModelKind::Create(std::uint32_t code)
{
    // Codes beyond the table and codes without a maker both give an empty reference, which callers
    // must expect.
    return code < gKinds.size() && gKinds[code] ? gKinds[code]() : BFRef<BFModelNode>();
}

BFModelNode::BFModelNode() : BFGeometryNode(kModelNode) {}

BFModelNode::~BFModelNode() = default;

BFRef<BFXformObject> BFModelNode::CloneForTree()
{
    BFRef<BFGeometryNode> copy = Clone(kSharedInTrees);
    // The manager has to know about each copy; Recycle takes the model out again.
    BFModelManager::Get().AddInstance(*copy->AsModel());
    return copy;
}

void BFModelNode::Recycle()
{
    BFModelManager::Get().RemoveModel(*this);
    BFGeometryNode::Recycle();
}

void BFModelNode::WriteKind(std::ostream& out)
{
    WriteBytes(out, GetCode());
}

void BFModelNode::CopyModel(const BFModelNode& source, std::uint32_t shareMask)
{
    CopyGeometryNode(source, shareMask);
    mCastsShadow = source.mCastsShadow;
}

void BFModelNode::InsertSubMesh(std::uint32_t index, const BFRef<BFGeometry>& geometry)
{
    BFGeometryNode::InsertSubMesh(index, geometry);
    // mVariants is either empty or has one element per part. The new part gets an empty variant at
    // the same index, which moves the later ones up along with their parts.
    if (!mVariants.empty()) {
        mVariants.emplace(mVariants.begin() + index);
    }
}

void BFModelNode::RemoveSubMesh(const BFGeometry& geometry)
{
    // The index has to be found before the base class removes the part, because the variant is
    // erased by the same index.
    const auto part = std::ranges::find(mSubMeshes, &geometry, &BFRef<BFGeometry>::Get);
    if (part != mSubMeshes.end() && !mVariants.empty()) {
        mVariants.erase(mVariants.begin() + (part - mSubMeshes.begin()));
    }
    BFGeometryNode::RemoveSubMesh(geometry);
}

void BFModelNode::ApplyColour(const BFColor& colour, bool force)
{
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        const BFPCPrimitive* material = geometry->GetMaterial();
        if (!material) {
            continue;
        }
        // Parts with a darkmap, in the plain draw group or unlit are set to the default colour,
        // even with force.
        const bool isWhite =
            material->HasDarkmap() || geometry->GetDrawGroup() == kPlainDrawGroup || geometry->IsUnlit();
        // Without force, a material that has its own colour keeps it; with force, the given colour
        // replaces it.
        const bool isOwn = !force && material->Has(BFPCPrimitive::kHasColour);
        geometry->SetColor(isWhite ? BFColor() : isOwn ? material->GetOwnColour() : colour);
    }
}

void BFModelNode::RemoveSubMeshPassEntries(const BFLightNode& light)
{
    BFGeometryNode::RemoveSubMeshPassEntries(light);
    for (const Variant& variant : mVariants) {
        // Variants added by InsertSubMesh have no geometry yet.
        if (variant.geometry) {
            variant.geometry->RemovePassEntry(light);
        }
    }
}

bool BFModelNode::IsCulledBy(BFCamera& camera)
{
    BFCamera::PlaneMask planes = 0;
    const bool isCulled = camera.CullSphereMasked(GetWorldSphere(), planes);
    // This is only a query, so the planes are put back whatever the result.
    camera.RestorePlanes(planes);
    return isCulled;
}

void BFModelNode::Draw(BFCamera& camera, int category)
{
    if (IsHidden()) {
        return;
    }
    BFRenderer& renderer = *BFRenderer::Get();
    renderer.SetCurrentNode(this);
    CountStatistics(category);
    // Needs the PopLights at the end on every path, which is why hidden models return before it.
    PushLights(camera);
    // Fading models are also sorted, so that they blend with what is behind them.
    const bool sorted = camera.mSortedDraw && (IsSortedDraw() || !IsNearlyZero(renderer.GetDrawFade() - 1));
    // Means that culling applies to this model, not that it is out of view; the test itself
    // follows.
    const bool culled = camera.mCulling && IsCulled();
    BFCamera::PlaneMask planes = 0;
    if (!culled || !camera.CullSphereMasked(GetWorldSphere(), planes)) {
        // Sorted parts don't use the matrix set here, so it is left alone for them.
        if (!sorted) {
            renderer.SetWorldMatrix(GetWorldMatrix());
        }
        // If no planes remain active after the test of the whole model, its parts needn't be
        // tested one by one.
        const bool testsParts = culled && camera.GetActivePlanes() != 0;
        for (const BFRef<BFGeometry>& part : mSubMeshes) {
            // Stays 0 for parts that aren't tested, so the restore below can run for every part.
            BFCamera::PlaneMask partPlanes = 0;
            if (!part->IsHidden() && part->GetDeviceData() &&
                (!testsParts || !camera.CullSphereMasked(part->GetWorldSphere(), partPlanes))) {
                DrawPart(*part, camera, sorted, category);
            }
            camera.RestorePlanes(partPlanes);
        }
    }
    // Comes after the loop, because the parts are tested with the planes that the model's own test
    // left active.
    camera.RestorePlanes(planes);
    PopLights(camera);
}

void BFModelNode::DrawPart(BFGeometry& part, BFCamera& camera, bool sorted, int category)
{
    part.UpdateAttachedEffects();
    // A sorted model passes on all its parts as sorted and leaves here, without pushing the part's
    // lights or collecting its highlight.
    if (sorted) {
        DrawSubMesh(part, camera, true, category);
        return;
    }
    part.PushLights(camera);
    // A part can be sorted by itself although its model isn't.
    DrawSubMesh(part, camera, camera.mSortedDraw && part.IsSortedDraw(), category);
    const BFPCPrimitive* material = part.GetMaterial();
    if (material && material->GetProperties().mHighlight.IsOn()) {
        // Highlighted parts are drawn as usual and also handed to the camera.
        camera.CollectPart(part, nullptr, *this, material->GetProperties().mHighlight, category);
    }
    part.PopLights(camera);
}

#include "common/code/animation/BFSkinnedGeometry.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/effects/AnimatedTextureEffect.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/scene/loaders/BFQOBLoader.h"
#include "common/code/scene/loaders/BFSubMeshReader.h"
#include "common/code/scene/loaders/BFSubMeshTextures.h"
#include "common/code/scene/view/BFRenderer.h"

namespace {

enum GeometryCharacter : std::uint32_t { kIndexed = '<', kStripped = '=', kSkinned = '>' };

// As stored in files; bits 16 to 19 hold the priority in sorted drawing.
enum PartFlag : std::uint32_t {
    kHasMoreColours = 1,
    kIsPlain = 2, // see BFModelNode::kPlainDrawGroup
    kCastsNoShadow = 4,
    kIsOverlay = 8, // lies on a surface, like a poster
    kReceives = 0x10,
    kHalvesColour = 0x20,
    kMirrorOnly = 0x40,
    kNestedMirror = 0x80
};

std::uint32_t GetOptions(std::uint32_t flags)
{
    static constexpr struct {
        std::uint32_t flags, option;
    } kOptions[] = {{kCastsNoShadow | kIsOverlay, BFModelGeometry::kCastsNoShadow},
                    {kReceives, BFModelGeometry::kReceivesProjections},
                    {kMirrorOnly, BFModelGeometry::kMirrorOnly},
                    {kNestedMirror, BFModelGeometry::kNestedMirror}};
    std::uint32_t options = 0;
    for (const auto& [bits, option] : kOptions) {
        options |= flags & bits ? option : 0;
    }
    return options;
}

// Null for an unknown kind.
BFRef<BFPolygonalGeometry> CreateSubMeshGeometry(std::uint32_t kind)
{
    switch (kind) {
    case kIndexed:
        return BFRef<BFPolygonalGeometry>::Take(new BFPolygonalGeometry);
    case kStripped:
        return BFRef<BFPolygonalGeometry>::Take(new BFPolygonalGeometryEx);
    case kSkinned:
        return BFRef<BFPolygonalGeometry>::Take(new BFSkinnedGeometry);
    default:
        return {};
    }
}

} // namespace

bool BFQOBLoader::LoadSubMeshes(std::istream& in, BFPolygonalModelBase& model, std::uint32_t version)
{
    const auto count = ReadBytes<std::uint32_t>(in);
    for (std::uint32_t i = 0; i < count; ++i) { // if the count is damaged, the end of the file ends the loop
        if (!LoadSubMesh(in, model, version)) {
            return false;
        }
    }
    if (gForcedSubMeshMode) {
        model.SetDrawGroup(*gForcedSubMeshMode, false);
    }
    bool castsShadow = false;
    for (std::uint32_t i = 0; i < count; ++i) {
        castsShadow |= !(model.GetPart(i).mOptions & BFModelGeometry::kCastsNoShadow);
    }
    model.mCastsShadow &= castsShadow;
    return bool(in);
}

bool BFQOBLoader::LoadSubMesh(std::istream& in, BFPolygonalModelBase& model, std::uint32_t version)
{
    const std::uint32_t kind = version >= 15 ? ReadBytes<std::uint32_t>(in) : std::uint32_t(kIndexed);
    const BFRef<BFPolygonalGeometry> geometry = CreateSubMeshGeometry(kind);
    if (!in || !geometry || (kind == kSkinned) != (model.GetCode() == BFModelNode::kSkinned)) {
        return false;
    }
    if (version >= 6) {
        geometry->mOptions = ReadBytes<std::uint8_t>(in) ? std::uint32_t(BFModelGeometry::kOrdinary) : 0;
        ReadBytes<std::uint8_t>(in);
    }
    if (version >= 7) {
        geometry->mOptions |= ReadBytes<std::uint8_t>(in) ? std::uint32_t(BFModelGeometry::kUnlit) : 0;
    }
    BFSubMeshTextures textures;
    if (!textures.Read(in, version) || !textures.AreIn(*this)) {
        return false;
    }
    BFPCMaterialDescEx desc = textures.Describe(*this, version, *geometry);
    const std::uint32_t flags = version >= 21 ? ReadBytes<std::uint32_t>(in) : 0;
    geometry->mOptions |= GetOptions(flags);
    geometry->SetQueuePriority(flags >> 16 & 0xF);
    if (flags & kIsPlain) {
        geometry->SetDrawGroup(BFModelNode::kPlainDrawGroup, false);
    }
    if (gForcedSubMeshMode &&
        (*gForcedSubMeshMode != BFModelNode::kPlainDrawGroup || !desc.Has(BFPCMaterialDesc::kHasColour))) {
        geometry->SetDrawGroup(*gForcedSubMeshMode, false);
    }
    const BFSubMeshFormat format = {version, std::uint32_t(textures.list.size()),
                                    (flags & kHasMoreColours) != 0};
    if (!(kind == kIndexed ? ReadTriangles(in, format, *geometry)
                           : ReadStrips(in, format, static_cast<BFPolygonalGeometryEx&>(*geometry)))) {
        return false;
    }
    if (flags & (kHasMoreColours | kHalvesColour)) {
        desc.mExtFlags |= BFPCMaterialDescEx::kHalfBright;
    }
    if (kind == kSkinned && static_cast<BFSkinnedGeometry&>(*geometry).mIsSkinnedByShader) {
        desc.mExtFlags |= BFPCMaterialDescEx::kSkinned;
    }
    if (flags & kIsOverlay) {
        desc.mDepthBias = -0.0001f;
        geometry->SetSortedDraw(false, false);
        geometry->SetBatchedDraw(true, false); // walls, drawn after objects, would cover their posters
    }
    geometry->mIsDynamic = model.HasSkinnedModel(false);
    if (BFRenderer* renderer = BFRenderer::Get()) {
        geometry->SetMaterial(renderer->FindOrCreateMaterial(desc).Get());
        StartTextureAnimations(*geometry);
    }
    model.AddSubMesh(geometry);
    return true;
}

#include "common/code/animation/BFSkinnedModel.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFMatrix43.h"
#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/geometry/BFVertexMorphModel.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/BFQOBLoader.h"
#include "common/code/scene/loaders/BFSubMeshReader.h"
#include "common/code/scene/loaders/BFSubMeshTextures.h"

namespace {

enum ModelCharacter : std::uint32_t { kIndexed = '<', kStripped = '=', kSkinned = '>', kMorphing = 'A' };

std::uint32_t ReadModelCharacter(std::istream& in, std::uint32_t version)
{
    if (version >= 23) {
        return ReadBytes<std::uint32_t>(in);
    }
    if (version >= 16 && ReadBytes<std::uint8_t>(in)) {
        return kMorphing;
    }
    return version < 19 ? kIndexed : kStripped;
}

bool LoadSkinnedVertices(std::istream& in, BFSkinnedModel& model, std::uint32_t version)
{
    BFSkin skin;
    if (!skin.ReadBin(in, version)) {
        return false;
    }
    model.SetSkin(std::move(skin));
    return true;
}

bool LoadPositions(std::istream& in, BFPolygonalModelBase& model, std::uint32_t version)
{
    if (model.GetCode() == BFModelNode::kSkinned) {
        return LoadSkinnedVertices(in, static_cast<BFSkinnedModel&>(model), version);
    }
    model.SetVertexPoolSize(ReadCount(in, sizeof(BFVector3)));
    ReadItems(in, std::span(model.GetPositions()));
    return bool(in);
}

} // namespace

std::uint32_t BFQOBLoader::ReadModelKind(std::istream& in, std::uint32_t version)
{
    switch (ReadModelCharacter(in, version)) {
    case kIndexed:
        return BFModelNode::kIndexed;
    case kStripped:
        return BFModelNode::kStripped;
    case kSkinned:
        return BFModelNode::kSkinned;
    case kMorphing:
        return BFModelNode::kMorphing;
    default:
        return 0;
    }
}

BFRef<BFModelNode> BFQOBLoader::LoadPolygonalModel(std::istream& in, const BFString& name,
                                                   std::uint32_t recordSize, std::uint32_t listVersion,
                                                   bool withExtra)
{
    constexpr std::uint32_t kFirstWithCollision = 25;
    const std::streamoff end = in.tellg() + std::streamoff(recordSize);
    const BFChunkHeader header = ReadChunkHeader(in);
    BFRef<BFModelNode> model = BFModelKind::Create(ReadModelKind(in, header.version));
    if (!model) {
        return {};
    }
    model->SetName(name);
    if (!LoadModelBody(in, *model, header.version)) {
        return {};
    }
    if (listVersion >= kFirstWithCollision && withExtra && sReadCollision) {
        model->SetNodeData(sReadCollision(in, name, listVersion, *model));
    }
    in.seekg(end);
    return in ? model : BFRef<BFModelNode>();
}

bool BFQOBLoader::LoadModelBody(std::istream& in, BFModelNode& node, std::uint32_t version)
{
    auto& model = static_cast<BFPolygonalModelBase&>(node); // the base of all kinds of models
    if (version >= 13) {
        SkipBytes(in, 9);
    }
    if (version >= 7) {
        ReadBytes<std::uint8_t>(in);
        model.mCastsShadow = ReadBytes<std::uint8_t>(in) != 0;
    }
    if (!LoadPositions(in, model, version) || !LoadSubMeshes(in, model, version) ||
        !model.HasSoundIndices()) {
        return false;
    }
    if (version >= 24 && ReadBytes<std::uint8_t>(in) && !LoadVariants(in, model, mTextures, false)) {
        return false;
    }
    if (version >= 5 && !LoadParts(in, model)) {
        return false;
    }
    return model.GetCode() != BFModelNode::kMorphing || LoadMorphData(in, model);
}

bool BFQOBLoader::LoadParts(std::istream& in, BFGeometryNode& model)
{
    constexpr std::uint32_t kSmallestPart = sizeof(std::uint32_t) + sizeof(BFMatrix43);
    std::vector<BFHelperPoint>& points = model.GetHelperPoints();
    points.resize(ReadCount(in, kSmallestPart));
    for (BFHelperPoint& point : points) {
        point.name.ReadBin(in);
        auto place = ReadBytes<BFMatrix43>(in);
        point.position = place.translation;
        place.RemoveScale();
        point.orientation = BFQuaternion::FromMatrix(place.rotation);
        point.owner = &model;
    }
    return bool(in);
}

bool BFQOBLoader::LoadVariants(std::istream& in, BFModelNode& model,
                               const std::vector<BFTextureRecord>& textures, bool isInstance)
{
    enum Flag : std::uint8_t {
        kHasColours = 1,
        kHasMoreColours = 2,
        kHasDarkmap = 4,
        kHasWord = 8,
        kHalves = 0x10
    };

    model.BuildVariants();
    const auto count = ReadBytes<std::uint16_t>(in);
    if (count > model.GetSubMeshCount()) {
        return false;
    }
    for (std::uint32_t i = 0; i < count; ++i) {
        BFGeometry* geometry = model.GetVariant(i);
        const auto flags = ReadBytes<std::uint8_t>(in);
        if (flags & kHasColours) {
            ReadBytes<std::uint16_t>(in);
            const std::vector<std::uint32_t> colours =
                ReadPackedColours(in, model.GetSubMesh(i)->GetVertexCount(), flags & kHasMoreColours);
            if (geometry) {
                SetPackedColours(*geometry, colours);
            }
            if (geometry && isInstance) {
                SetHalvesColour(*geometry, flags & (kHasMoreColours | kHalves));
            }
        }
        if (flags & kHasDarkmap) {
            const auto texture = ReadBytes<std::uint16_t>(in);
            if (flags & kHasWord) {
                ReadBytes<std::uint16_t>(in);
            }
            if (texture >= textures.size()) {
                return false;
            }
            model.SetVariantMaterial(i, WithDarkmap(model.GetVariantMaterial(i), textures[texture]));
        }
    }
    return bool(in);
}

bool BFQOBLoader::LoadMorphData(std::istream& in, BFModelNode& node)
{
    auto& model = static_cast<BFVertexMorphModel&>(node);
    model.ReadSettings(in);
    BFMorphBuffer buffer;
    if (!buffer.ReadRecord(in)) {
        return false;
    }
    if (const auto count = ReadBytes<std::uint32_t>(in)) {
        auto motion = std::make_shared<MorphMotion>();
        if (!motion->ReadCurves(in, count)) {
            return false;
        }
        model.SetMorphMotion(std::move(motion));
    }
    return in && model.FinishMorphSetup(std::move(buffer));
}

#include "common/code/animation/BFAnimatedXform.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/loaders/BFSubMeshReader.h"
#include "common/code/scene/loaders/BFSubMeshTextures.h"
#include "common/code/scene/loaders/POBLoader.h"
#include "common/code/scene/nodes/BFFadeGroupNode.h"
#include "common/code/scene/nodes/BFLodGroupNode.h"
#include "common/code/scene/nodes/BFOpaqueGroupNode.h"
#include "common/code/scene/nodes/BFOrientedGroupNode.h"
#include "common/code/scene/nodes/BFRayBundleNode.h"
#include "common/code/scene/particles/BFParticleEmitter.h"

namespace {

enum NodeChunk : std::uint32_t {
    kModelReference = 46,
    kGroup = 47,
    kOriented = 48,
    kLevelsOfDetail = 49,
    kAnimated = 50,
    kEmitter = 51,
    kRetired = 52,
    kOpaque = 63,
    kFading = 64,
    kRayBundle = 66
};

enum Override : std::uint32_t { kNewColours = 1, kNewTextureSets = 2, kNewVariants = 4 };

constexpr int kDeepestNode = 500; // far more than in any real tree
int gDepth = 0;                   // nesting depth of the node being read

template <class T> BFRef<BFGroupNode> Make()
{
    return BFRef<BFGroupNode>::Take(new T);
}

BFRef<BFGroupNode> CreateNode(std::uint32_t chunkType)
{
    switch (chunkType) {
    case kGroup:
        return Make<BFGroupNode>();
    case kOriented:
        return Make<BFOrientedGroupNode>();
    case kLevelsOfDetail:
        return Make<BFLodGroupNode>();
    case kAnimated:
        return Make<BFAnimatedXform>();
    case kOpaque:
        return Make<BFOpaqueGroupNode>();
    case kFading:
        return Make<BFFadeGroupNode>();
    case kRayBundle:
        return Make<BFRayBundleNode>();
    default:
        return {};
    }
}

} // namespace

BFRef<BFGroupNode> POBLoader::LoadNode(std::istream& in, std::uint32_t fileVersion, Group group,
                                       std::uint32_t shareMask, BFGroupNode* parent)
{
    BFRef<BFGroupNode> node;
    return ReadNode(in, {fileVersion, group, shareMask}, parent, node) ? node : BFRef<BFGroupNode>();
}

bool POBLoader::ReadNode(std::istream& in, const Context& context, BFGroupNode* parent,
                         BFRef<BFGroupNode>& node)
{
    const BFChunkHeader header = ReadChunkHeader(in);
    if (!in) {
        return false;
    }
    node = CreateNode(header.type);
    if (node) {
        ++gDepth;
        const bool isRead = gDepth <= kDeepestNode && ReadGroup(in, context, header, *node);
        --gDepth;
        if (isRead && parent) {
            parent->AddChild(node);
        }
        return isRead;
    }
    if (header.type == kModelReference) {
        return parent && ReadModelReference(in, context, header, *parent);
    }
    if (header.type == kEmitter) {
        return parent && ReadEmitter(in, context, header, *parent);
    }
    if (header.type == kRetired) {
        SkipBytes(in, std::uint64_t(header.size) + 5); // its size leaves out the last two fields
        return bool(in);
    }
    BFErrorRecord("POBLoader::LoadNode") << "Unsupported object found: " << header.name << '\n';
    SkipBytes(in, header.size);
    return bool(in);
}

bool POBLoader::ReadGroup(std::istream& in, const Context& context, const BFChunkHeader& header,
                          BFGroupNode& node)
{
    constexpr std::uint32_t kFirstWithAttached = 6;
    node.SetName(header.name);
    if (!node.LoadPOB(in, context.fileVersion, header.version)) {
        return false;
    }
    BFRef<BFGroupNode> child;
    const std::uint32_t count = ReadCount(in, kSmallestChunk);
    for (std::uint32_t i = 0; i < count; ++i) {
        if (!ReadNode(in, context, &node, child)) {
            return false;
        }
    }
    if (context.fileVersion >= kFirstWithAttached && ReadBytes<std::uint8_t>(in)) {
        if (!ReadNode(in, context, nullptr, child) || !child) {
            return false;
        }
        node.SetAttachedNode(child);
    }
    return bool(in);
}

bool POBLoader::ReadModelReference(std::istream& in, const Context& context, const BFChunkHeader& header,
                                   BFGroupNode& parent)
{
    const std::streamoff end = in.tellg() + std::streamoff(header.size);
    BFModelManager& cache = BFModelManager::Get();
    const BFString name = MakeFilePath(header.name);
    const bool isShared = ReadBytes<std::uint8_t>(in) != 0;
    const auto overrides = header.version >= 2 ? ReadBytes<std::uint32_t>(in) : 0;
    std::uint32_t mask = context.shareMask;
    if (overrides & kNewColours) {
        mask &= ~(1u << kColours | 1u << kPackedColours);
    }
    if (overrides & kNewTextureSets) {
        mask &= ~(1u << kTextureSets);
    }
    const BFRef<BFModelNode> model = isShared ? cache.GetSharedModel(name, context.group)
                                              : cache.GetModelInstance(name, context.group, mask);
    if (!model) { // already reported; the rest of the tree works without it
        in.seekg(end);
        return bool(in);
    }
    model->SetShared(isShared);
    if (!isShared && overrides & (kNewColours | kNewTextureSets) &&
        !LoadInstanceOverrides(in, *model, overrides)) {
        return false;
    }
    if (!isShared && overrides & kNewVariants && !LoadInstanceVariants(in, *model)) {
        return false;
    }
    parent.AddChild(model);
    parent.OnModelLoaded();
    return bool(in);
}

bool POBLoader::ReadEmitter(std::istream& in, const Context& context, const BFChunkHeader& header,
                            BFGroupNode& parent)
{
    ReadBytes<std::uint8_t>(in);
    const auto emitter = BFRef<BFParticleEmitter>::Take(new BFParticleEmitter);
    if (!emitter->LoadChunk(in, context.fileVersion, header.version, mBuildsRenderData)) {
        return false;
    }
    parent.AddChild(emitter);
    return true;
}

bool POBLoader::LoadInstanceVariants(std::istream& in, BFModelNode& model) const
{
    return BFQOBLoader::LoadVariants(in, model, GetTextures(), true);
}

// Reads the light baked for this instance of the model.
bool POBLoader::LoadInstanceOverrides(std::istream& in, BFModelNode& model, std::uint32_t overrides) const
{
    constexpr std::uint32_t kHasMoreColours = 0x80000000, kHalves = 0xC0000000;

    ReadBytes<std::uint32_t>(in);
    for (std::uint32_t i = 0; i < model.GetSubMeshCount(); ++i) {
        BFGeometry& geometry = *model.GetSubMesh(i);
        const auto flags = ReadBytes<std::uint32_t>(in);
        if (overrides & kNewColours) {
            SetPackedColours(geometry,
                             ReadPackedColours(in, geometry.GetVertexCount(), flags & kHasMoreColours));
            SetHalvesColour(geometry, flags & kHalves);
        }
        if (overrides & kNewTextureSets) {
            ReadBytes<std::uint32_t>(in);
            for (std::vector<BFVector2>& set : geometry.Get<kTextureSets>()) {
                ReadItems(in, std::span(set));
            }
            geometry.MarkChanged(kTextureSets);
            const auto texture = ReadBytes<std::uint32_t>(in);
            if (texture != BFSubMeshTextures::kNone) {
                if (texture >= GetTextures().size()) {
                    return false;
                }
                if (const auto material = WithDarkmap(geometry.GetMaterial(), GetTextures()[texture])) {
                    geometry.SetMaterial(material.Get());
                }
                ReadBytes<std::uint32_t>(in);
            }
        }
    }
    return bool(in);
}

#pragma once

#include "common/code/scene/loaders/ROBLoader.h"
#include "common/code/scene/nodes/BFGroupNode.h"

struct BFChunkHeader;

// Reads trees of nodes: groups and their models, which are in the same file or already cached.
class POBLoader {
public:
    using Group = BFQOBLoader::Group;

    // Null for a missing or damaged file. withExtra also reads the collision shapes of its models.
    BFRef<BFGroupNode> Load(const BFString& name, bool withExtra, Group group);
    // Reads the next node and everything below it. Nodes other than groups are only added to the parent.
    BFRef<BFGroupNode> LoadNode(std::istream& in, std::uint32_t fileVersion, Group group,
                                std::uint32_t shareMask, BFGroupNode* parent);

    const std::vector<BFTextureRecord>* mTextures = nullptr; // textures of the map being loaded, if any
    bool mBuildsRenderData = true; // without it, particle emitters are only templates

private:
    struct Context { // the same for all nodes of a tree
        std::uint32_t fileVersion;
        Group group;
        std::uint32_t shareMask;
    };

    BFRef<BFGroupNode> LoadTree(std::istream& in, const BFString& path, bool withExtra, Group group);
    bool LoadGeometry(std::istream& in, bool withExtra);

    // False if the data are damaged. The node is null if it isn't a group.
    bool ReadNode(std::istream& in, const Context& context, BFGroupNode* parent, BFRef<BFGroupNode>& node);
    bool ReadGroup(std::istream& in, const Context& context, const BFChunkHeader& header, BFGroupNode& node);
    bool ReadModelReference(std::istream& in, const Context& context, const BFChunkHeader& header,
                            BFGroupNode& parent);
    bool ReadEmitter(std::istream& in, const Context& context, const BFChunkHeader& header,
                     BFGroupNode& parent);
    bool LoadInstanceVariants(std::istream& in, BFModelNode& model) const;
    bool LoadInstanceOverrides(std::istream& in, BFModelNode& model, std::uint32_t overrides) const;
    const std::vector<BFTextureRecord>& GetTextures() const
    {
        return mTextures ? *mTextures : mModelLoader.mTextures;
    }

    ROBLoader mModelLoader;
    std::vector<BFRef<BFModelNode>> mModels; // keeps the file's models alive until the tree does
};

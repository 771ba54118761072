#pragma once

#include "common/code/scene/loaders/ROBLoader.h"
#include "common/code/scene/nodes/BFGroupNode.h"

struct BFChunkHeader;

// Reads trees of nodes: groups and the models in them. The models are in the same file, or in the cache
// already.
class POBLoader {
public:
    using Group = BFQOBLoader::Group;

    // Null when there is no such file, or it can't be right. Only with extra data those of its models are
    // read too.
    BFRef<BFGroupNode> Load(const BFString& name, bool withExtra, Group group);
    // The node that follows in the stream, with all below it. What is no group only goes to the parent.
    BFRef<BFGroupNode> LoadNode(std::istream& in, std::uint32_t fileVersion, Group group,
                                std::uint32_t shareMask, BFGroupNode* parent);

    const std::vector<BFTextureRecord>* mTextures = nullptr; // of the map, for nodes in one
    bool mBuildsRenderData = true; // of particle emitters; without it they are patterns for others

private:
    struct Context { // the same for all nodes of a tree
        std::uint32_t fileVersion;
        Group group;
        std::uint32_t shareMask;
    };

    BFRef<BFGroupNode> LoadTree(std::istream& in, const BFString& path, bool withExtra, Group group);
    bool LoadGeometry(std::istream& in, bool withExtra);

    // False for a file that can't be right. The node stays null when it is no group.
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
    std::vector<BFRef<BFModelNode>> mModels; // of the file, until the tree has them
};

#pragma once

#include "common/code/render/material/BFMaterialProperties.h"
#include "common/code/scene/nodes/BFGeometryNode.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/view/BFTextureRecord.h"

#include <functional>
#include <unordered_map>

class BFPolygonalModelBase;
struct BFChunkHeader;

// Set round the load of a model, and cleared again.
inline const std::unordered_map<BFString, BFString>* gTextureSubstitutions = nullptr; // names of textures
inline std::optional<std::uint32_t> gForcedSubMeshMode; // the draw group of all parts

// Reads models: a list of materials, one of textures, and geometry that refers to both. Each reader answers
// false, or null, for a file that can't be right.
class BFQOBLoader {
public:
    using Group = BFPerformanceType; // of the textures
    // Reads the shape for collisions that follows a model.
    using CollisionReader = std::function<std::unique_ptr<BFNodeData>(
        std::istream& in, const BFString& name, std::uint32_t version, BFGeometryNode& node)>;

    virtual ~BFQOBLoader() = default;
    static void SetCollisionReader(CollisionReader reader) { sReadCollision = std::move(reader); }

    // With a search the name is looked up in the data folders, else it is a path.
    BFRef<BFModelNode> Load(const BFString& name, Group group, bool search);
    BFRef<BFModelNode> Load(std::istream& in, Group group); // leaves the stream behind the model

    bool LoadMaterials(std::istream& in, Group group);
    // A list of them. Those that the cache lacks go there, and are added to the given ones, which hold them.
    bool LoadModels(std::istream& in, bool withExtra, std::vector<BFRef<BFModelNode>>& models);
    // A second look of a model's parts, for the other light of its room.
    static bool LoadVariants(std::istream& in, BFModelNode& model,
                             const std::vector<BFTextureRecord>& textures, bool isInstance);
    void ClearTables();

    bool mLoadsTextures = true;
    bool mUsesDarkmap = false;           // one of the models does
    std::function<void()> mProgressTick; // before each thing that is read
    std::vector<BFMaterialProperties> mMaterials;
    std::vector<BFTextureRecord> mTextures;

protected:
    virtual bool ReadBeginToken(std::istream& in);
    virtual bool ReadEndToken(std::istream& in);
    virtual BFRef<BFModelNode> LoadGeometry(std::istream& in);
    virtual BFRef<BFModelNode> CreateModel(std::uint32_t kind); // null for what a list can't have
    // A whole record of a list; the position is behind it afterwards. Only with extra data they are read too.
    BFRef<BFModelNode> LoadPolygonalModel(std::istream& in, const BFString& name, std::uint32_t recordSize,
                                          std::uint32_t listVersion, bool withExtra);
    void Tick() const
    {
        if (mProgressTick) {
            mProgressTick();
        }
    }

    Group mGroup = Group::Any;

private:
    inline static CollisionReader sReadCollision; // the simulation's

    bool LoadLegacyMaterial(std::istream& in, std::uint32_t index, Group group);
    bool LoadMaterial(std::istream& in, std::uint32_t index, std::uint32_t version);
    bool LoadTexture(std::istream& in, std::uint32_t index, std::uint32_t version, Group group);
    void ResolveTexture(BFTextureRecord& record, Group group);
    void ReportUnusedTextures();

    BFRef<BFModelNode> LoadListedModel(std::istream& in, const BFChunkHeader& header, bool withExtra);
    static void RegisterModel(BFModelNode& model);
    static std::uint32_t ReadModelKind(std::istream& in,
                                       std::uint32_t version); // a BFModelNode::Code; 0: unknown
    bool LoadModelBody(std::istream& in, BFModelNode& model, std::uint32_t version);
    bool LoadSubMeshes(std::istream& in, BFPolygonalModelBase& model, std::uint32_t version);
    bool LoadSubMesh(std::istream& in, BFPolygonalModelBase& model, std::uint32_t version);
    static bool LoadParts(std::istream& in, BFGeometryNode& model);
    static bool LoadMorphData(std::istream& in, BFModelNode& model);
};

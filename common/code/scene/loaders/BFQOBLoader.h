#pragma once

#include "common/code/render/material/BFMaterialProperties.h"
#include "common/code/scene/nodes/BFGeometryNode.h"
#include "common/code/scene/nodes/BFModelNode.h"
#include "common/code/scene/view/BFTextureRecord.h"

#include <functional>
#include <unordered_map>

class BFPolygonalModelBase;
struct BFChunkHeader;

// Overrides for models that are loaded while these are set.
inline const std::unordered_map<BFString, BFString>* gTextureSubstitutions = nullptr; // replacement by name
inline std::optional<std::uint32_t> gForcedSubMeshMode;                               // applies to all parts

// Reads models: a list of materials, one of textures, and geometry that refers to both. All readers return
// false or null for damaged data.
class BFQOBLoader {
public:
    using Group = BFPerformanceType; // performance group of the textures
    // Reads the collision shape that follows a model.
    using CollisionReader = std::function<std::unique_ptr<BFNodeData>(
        std::istream& in, const BFString& name, std::uint32_t version, BFGeometryNode& node)>;

    virtual ~BFQOBLoader() = default;
    static void SetCollisionReader(CollisionReader reader) { sReadCollision = std::move(reader); }

    // With search, the name is looked up in the data folders; otherwise it is a path.
    BFRef<BFModelNode> Load(const BFString& name, Group group, bool search);
    BFRef<BFModelNode> Load(std::istream& in, Group group); // leaves the stream at the end of the model

    bool LoadMaterials(std::istream& in, Group group);
    // Reads a list of models into the cache, and adds those that are new to `models`, which keeps them alive.
    bool LoadModels(std::istream& in, bool withExtra, std::vector<BFRef<BFModelNode>>& models);
    // Reads how a model's parts look in the second light state of its room.
    static bool LoadVariants(std::istream& in, BFModelNode& model,
                             const std::vector<BFTextureRecord>& textures, bool isInstance);
    void ClearTables();

    bool mLoadsTextures = true;
    bool mUsesDarkmap = false;           // set if any model uses a darkmap
    std::function<void()> mProgressTick; // called before each item is read
    std::vector<BFMaterialProperties> mMaterials;
    std::vector<BFTextureRecord> mTextures;

protected:
    virtual bool ReadBeginToken(std::istream& in);
    virtual bool ReadEndToken(std::istream& in);
    virtual BFRef<BFModelNode> LoadGeometry(std::istream& in);
    virtual BFRef<BFModelNode> CreateModel(std::uint32_t kind); // null for kinds that lists can't contain
    // Reads one record of a list and moves to its end. withExtra also reads its collision shape.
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
    inline static CollisionReader sReadCollision; // set by the simulation

    bool LoadLegacyMaterial(std::istream& in, std::uint32_t index, Group group);
    bool LoadMaterial(std::istream& in, std::uint32_t index, std::uint32_t version);
    bool LoadTexture(std::istream& in, std::uint32_t index, std::uint32_t version, Group group);
    void ResolveTexture(BFTextureRecord& record, Group group);
    void ReportUnusedTextures();

    BFRef<BFModelNode> LoadListedModel(std::istream& in, const BFChunkHeader& header, bool withExtra);
    static void RegisterModel(BFModelNode& model);
    static std::uint32_t ReadModelKind(std::istream& in,
                                       std::uint32_t version); // a BFModelNode::Code; 0 if unknown
    bool LoadModelBody(std::istream& in, BFModelNode& model, std::uint32_t version);
    bool LoadSubMeshes(std::istream& in, BFPolygonalModelBase& model, std::uint32_t version);
    bool LoadSubMesh(std::istream& in, BFPolygonalModelBase& model, std::uint32_t version);
    static bool LoadParts(std::istream& in, BFGeometryNode& model);
    static bool LoadMorphData(std::istream& in, BFModelNode& model);
};

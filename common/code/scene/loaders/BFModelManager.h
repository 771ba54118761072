#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFString.h"

#include <unordered_map>
#include <vector>

class BFModelNode;
enum class BFPerformanceType : std::uint8_t;

// Caches models, so that each file is loaded only once. The cache holds no references: a model leaves it with
// its last owner. Names are compared without folders and regardless of case.
class BFModelManager {
public:
    static BFModelManager& Get();

    // Null for a missing or damaged file. The group applies to the textures.
    BFRef<BFModelNode> LoadModel(const BFString& name, BFPerformanceType group);
    BFRef<BFModelNode> GetSharedModel(const BFString& name, BFPerformanceType group);
    // For callers that modify the model. The first request returns the cached model, later ones return
    // copies, which share the channels whose bits are set in the mask.
    BFRef<BFModelNode> GetModelInstance(const BFString& name, BFPerformanceType group,
                                        std::uint32_t shareMask);

    BFRef<BFModelNode> CreateModel(std::uint32_t code); // without geometry; null for an unknown code
    BFModelNode* FindModel(const BFString& name);       // null if it isn't loaded
    void AddModel(BFModelNode& model);                  // under its name, unless that is taken
    void AddInstance(BFModelNode& model) { mInstances.push_back(&model); }
    void RemoveModel(BFModelNode& model);
    void ReleaseAllModels(); // empties the cache and reports models still in use

private:
    struct Named {
        BFModelNode* model;
        bool isHandedOut;
    };
    Named* Find(const BFString& name);
    void AddNamed(const BFString& key, BFModelNode& model, bool isHandedOut);
    BFRef<BFModelNode> LoadNamed(const BFString& name, BFPerformanceType group);

    std::unordered_map<BFString, Named> mNamed;
    std::unordered_map<const BFModelNode*, BFString> mKeys; // names as cached: a model may be renamed later
    std::vector<BFModelNode*> mInstances;                   // loaded, created or copied; oldest first
};

#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFString.h"

#include <unordered_map>
#include <vector>

class BFModelNode;
enum class BFPerformanceType : std::uint8_t;

// Loads each model once. It holds none itself: a model leaves the cache when its last holder lets go. Names
// count without their folders and in any letter case.
class BFModelManager {
public:
    static BFModelManager& Get();

    // Each answers null when there is no such file, or it can't be read. The group is that of the textures.
    BFRef<BFModelNode> LoadModel(const BFString& name, BFPerformanceType group);
    BFRef<BFModelNode> GetSharedModel(const BFString& name, BFPerformanceType group);
    // For who changes the model. The first one asked for is the cached one, the others are copies, which
    // share the channels whose types the mask has bits for.
    BFRef<BFModelNode> GetModelInstance(const BFString& name, BFPerformanceType group,
                                        std::uint32_t shareMask);

    BFRef<BFModelNode> CreateModel(std::uint32_t code); // an empty one of a class; null for an unknown code
    BFModelNode* FindModel(const BFString& name);       // null when it is not there
    void AddModel(BFModelNode& model);                  // under its name, if that is free
    void AddInstance(BFModelNode& model) { mInstances.push_back(&model); }
    void RemoveModel(BFModelNode& model);
    void ReleaseAllModels(); // forgets all, and reports those that somebody still holds

private:
    struct Named {
        BFModelNode* model;
        bool isHandedOut;
    };
    Named* Find(const BFString& name);
    void AddNamed(const BFString& key, BFModelNode& model, bool isHandedOut);
    BFRef<BFModelNode> LoadNamed(const BFString& name, BFPerformanceType group);

    std::unordered_map<BFString, Named> mNamed;
    std::unordered_map<const BFModelNode*, BFString> mKeys; // of these: a model may get another name
    std::vector<BFModelNode*> mInstances; // all that were loaded, made or copied, the oldest first
};

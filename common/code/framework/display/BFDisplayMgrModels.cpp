// Models for the interface, the simulation and the overlay.
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/loaders/POBLoader.h"

namespace {

// While it exists, all loaded models go into the plain draw group, which isn't affected by lights.
class PlainLoad {
public:
    explicit PlainLoad(bool isPlain) : mBefore(gForcedSubMeshMode)
    {
        if (isPlain) {
            gForcedSubMeshMode = BFModelNode::kPlainDrawGroup;
        }
    }
    ~PlainLoad() { gForcedSubMeshMode = mBefore; }
    PlainLoad(const PlainLoad&) = delete;
    PlainLoad& operator=(const PlainLoad&) = delete;

private:
    std::optional<std::uint32_t> mBefore;
};

} // namespace

BFRef<BFGroupNode> BFDisplayMgr::LoadModel(const BFString& name, bool marksModels, bool usesCache,
                                           bool isPlain)
{
    const auto known =
        std::ranges::find(mModelCache, name, [](const auto& model) { return model->GetName(); });
    if (usesCache && known != mModelCache.end()) {
        return (*known)->Clone();
    }
    const PlainLoad plain(isPlain);
    const BFRef<BFGroupNode> root = POBLoader().Load(MakeFilePath(name), false, BFPerformanceType::Level);
    if (!root) {
        return {};
    }
    if (marksModels) {
        std::vector<BFModelNode*> models;
        root->CollectModels(models, true, true);
        for (BFModelNode* model : models) {
            model->SetShared(true);
        }
    }
    if (usesCache) {
        root->SetName(name);
        mModelCache.push_back(root->Clone());
    }
    return root;
}

void BFDisplayMgr::ClearModelCache()
{
    mModelCache.clear();
}

BFRef<BFModelNode> OzeDisplayMgr::GetModel(const BFString& name, bool isPlain, bool isShared)
{
    const PlainLoad plain(isPlain);
    BFModelManager& cache = BFModelManager::Get();
    const BFString extension = name.GetExtension();
    const bool isTree = extension == "pob" || extension == "POB";
    BFRef<BFModelNode> loaded;
    if (isTree && !cache.FindModel(name)) {
        const BFRef<BFGroupNode> root = POBLoader().Load(MakeFilePath(name), false, BFPerformanceType::Level);
        loaded = root ? root->DetachFirstModel(true) : nullptr;
        if (loaded) {
            cache.RemoveModel(*loaded);
            loaded->SetName(name);
            cache.AddModel(*loaded);
        }
    }
    BFRef<BFModelNode> model;
    if (!isTree || cache.FindModel(name)) {
        model = cache.GetModelInstance(name, BFPerformanceType::Level, BFGeometryNode::kShareNothing);
    }
    if (!model) {
        BFErrorRecord("OzeDisplayMgr::GetModel") << "Could not load model " << name << '\n';
        return {};
    }
    model->SetShared(isShared);
    if (isPlain) {
        model->ApplyColour({}, false);
    }
    model->RefreshNoHook();
    return model;
}

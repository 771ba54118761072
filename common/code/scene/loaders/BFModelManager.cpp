#include "common/code/scene/loaders/BFModelManager.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/scene/loaders/ROBLoader.h"

namespace {

BFString MakeKey(const BFString& name)
{
    BFString key = name.GetFileName();
    key.MakeLower();
    return key;
}

} // namespace

BFModelManager& BFModelManager::Get()
{
    static BFModelManager& manager = *new BFModelManager; // never destroyed: static objects may hold models
    return manager;
}

BFRef<BFModelNode> BFModelManager::LoadModel(const BFString& name, BFPerformanceType group)
{
    const BFString extension = name.GetExtension();
    BFRef<BFModelNode> model;
    if (extension == "qob" || extension == "QOB") {
        model = BFQOBLoader().Load(name, group, true);
    } else if (extension == "rob" || extension == "ROB") {
        model = ROBLoader().Load(name, group, true);
    } else if (extension != "mob" && extension != "MOB") {
        BFErrorRecord("BFModelManager::LoadModel", 360)
            << "tried to load file with invalid extension. File '" << name << "'\n";
    }
    if (model) {
        AddInstance(*model);
    }
    return model;
}

BFRef<BFModelNode> BFModelManager::LoadNamed(const BFString& name, BFPerformanceType group)
{
    BFRef<BFModelNode> model = LoadModel(name, group);
    if (model) {
        const BFString key = MakeKey(name);
        model->SetName(key);
        AddNamed(key, *model, true);
    }
    return model;
}

BFRef<BFModelNode> BFModelManager::GetSharedModel(const BFString& name, BFPerformanceType group)
{
    if (Named* known = Find(name)) {
        known->isHandedOut = true;
        return known->model;
    }
    return LoadNamed(name, group);
}

BFRef<BFModelNode> BFModelManager::GetModelInstance(const BFString& name, BFPerformanceType group,
                                                    std::uint32_t shareMask)
{
    Named* known = Find(name);
    if (!known) {
        return LoadNamed(name, group);
    }
    if (!std::exchange(known->isHandedOut, true)) {
        return known->model;
    }
    if (known->model->IsShared()) { // a shared model keeps the transform of its last draw call
        known->model->SetLocal({});
    }
    const BFRef<BFGeometryNode> copy = known->model->Clone(shareMask);
    AddInstance(*copy->AsModel());
    return copy->AsModel();
}

BFRef<BFModelNode> BFModelManager::CreateModel(std::uint32_t code)
{
    BFRef<BFModelNode> model = BFModelKind::Create(code);
    if (model) {
        model->SetName("no name");
        AddInstance(*model);
    }
    return model;
}

BFModelManager::Named* BFModelManager::Find(const BFString& name)
{
    const auto place = mNamed.find(MakeKey(name));
    return place == mNamed.end() ? nullptr : &place->second;
}

BFModelNode* BFModelManager::FindModel(const BFString& name)
{
    const Named* known = Find(name);
    return known ? known->model : nullptr;
}

void BFModelManager::AddNamed(const BFString& key, BFModelNode& model, bool isHandedOut)
{
    if (!mKeys.contains(&model) && mNamed.insert({key, {&model, isHandedOut}}).second) {
        mKeys.insert({&model, key});
    }
}

void BFModelManager::AddModel(BFModelNode& model)
{
    AddNamed(MakeKey(model.GetName()), model, false);
    if (std::ranges::find(mInstances, &model) == mInstances.end()) {
        AddInstance(model);
    }
}

void BFModelManager::RemoveModel(BFModelNode& model)
{
    std::erase(mInstances, &model);
    if (const auto key = mKeys.find(&model); key != mKeys.end()) {
        mNamed.erase(key->second);
        mKeys.erase(key);
    }
}

void BFModelManager::ReleaseAllModels()
{
    mNamed.clear();
    mKeys.clear();
    if (!mInstances.empty()) {
        BFErrorRecord("BFModelManager::ReleaseAllModels", 557)
            << "Models not cleaned up normally...There are " << mInstances.size()
            << " models left in list.\n";
    }
    for (const BFModelNode* model : std::exchange(mInstances, {})) {
        BFErrorRecord("BFModelManager::ReleaseAllModels", 565) << "Model name: " << model->GetName() << '\n';
    }
}

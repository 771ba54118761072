#include "common/code/animation/BFCharacterDataMgr.h"

#include "common/code/animation/BFSkinnedModel.h"
#include "common/code/animation/SkeletonFileReader.h"
#include "common/code/core/BFErrorRecord.h"

#include <algorithm>
#include <unordered_map>

namespace {

struct Character {
    BFRef<BFSkinnedModel> model;
    BFString rootBone;
};

struct Registry {
    std::vector<std::shared_ptr<const Skeleton>> skeletons;
    std::unordered_map<BFString, Character> characters;
};

Registry& GetRegistry()
{
    static Registry registry;
    return registry;
}

} // namespace

bool BFCharacterDataMgr::RegisterSkeletonFile(const BFString& path, float bindScale)
{
    auto& skeletons = GetRegistry().skeletons;
    if (std::ranges::any_of(skeletons, [&path](const auto& known) { return known->name == path; })) {
        return true;
    }
    const auto skeleton = std::make_shared<Skeleton>();
    skeleton->name = path;
    if (!SkeletonFileReader(*skeleton).ReadFile(path)) {
        BFErrorRecord("BFCharacterDataMgr::RegisterSkeletonFile") << "No skeleton in " << path << '\n';
        return false;
    }
    skeleton->SetupBindPose(bindScale);
    skeletons.push_back(skeleton);
    return true;
}

std::shared_ptr<const Skeleton> BFCharacterDataMgr::FindSkeletonByRootBone(const BFString& name)
{
    const auto& skeletons = GetRegistry().skeletons;
    const auto found =
        std::ranges::find_if(skeletons, [&name](const auto& one) { return one->bones.front().name == name; });
    return found == skeletons.end() ? nullptr : *found;
}

std::shared_ptr<SkeletonInstance> BFCharacterDataMgr::CreateSkeletonInstance(const BFString& rootBone)
{
    std::shared_ptr<const Skeleton> skeleton = FindSkeletonByRootBone(rootBone);
    return skeleton ? std::make_shared<SkeletonInstance>(std::move(skeleton)) : nullptr;
}

void BFCharacterDataMgr::ClearSkeletons()
{
    GetRegistry().skeletons.clear();
}

void BFCharacterDataMgr::RegisterCharacter(const BFString& name, BFSkinnedModel& model,
                                           const BFString& rootBone)
{
    auto& characters = GetRegistry().characters;
    if (!characters.contains(name)) {
        characters[name] = {BFRef<BFSkinnedModel>(model.CloneSkinned()), rootBone};
    }
}

BFRef<BFSkinnedModel> BFCharacterDataMgr::CloneCharacter(const BFString& name, BFString& rootBone)
{
    const auto& characters = GetRegistry().characters;
    const auto known = characters.find(name);
    if (known == characters.end()) {
        return {};
    }
    rootBone = known->second.rootBone;
    return known->second.model->CloneSkinned();
}

void BFCharacterDataMgr::ClearCharacters()
{
    GetRegistry().characters.clear();
}

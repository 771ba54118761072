// First-person arms and items.
#include "common/code/animation/BFCharacterDataMgr.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/ui/OzeUIDataMgr.h"

#include <algorithm>

namespace {

template <class Items, class GetName>
bool FindByName(const Items& items, const BFString& name, GetName getName, std::uint32_t& index)
{
    const auto found = std::ranges::find(items, name, getName);
    if (found == items.end()) {
        return false;
    }
    index = std::uint32_t(found - items.begin());
    return true;
}

BFString ToLower(BFString text)
{
    text.MakeLower();
    return text;
}

BFString GetLevelFile(const BFString& file, std::size_t level)
{
    return level == 0 ? file : file.GetBaseName() + "_a." + file.GetExtension();
}

} // namespace

std::size_t OzeUIDataMgr::GetViewCount()
{
    const BFGameStateMgr* const state = BFGameStateMgr::Get();
    return state && state->TestFlags(BFGameStateMgr::kSplitScreen) ? kMostViews : 1;
}

BFRef<BFSkinnedModel> OzeUIDataMgr::LoadCharacterModel(const BFString& file,
                                                       std::shared_ptr<SkeletonInstance>& bones,
                                                       const CharacterLoader::Textures* textures)
{
    constexpr float kScale = 1; // these models are already to scale
    CharacterLoader loader(kScale);
    loader.mSharesModels = false;
    loader.mKeepsColours = true;
    BFString rootBone;
    const BFRef<BFSkinnedModel> model = loader.LoadCharacterCHR(file, rootBone, textures);
    if (model && !bones) {
        bones = BFCharacterDataMgr::CreateSkeletonInstance(rootBone);
    }
    if (!model || !bones || !model->SetSkeleton(bones)) {
        return {};
    }
    model->SetBatchedDraw(true, true);
    return model;
}

bool OzeUIDataMgr::FindArms(const BFString& name, std::uint32_t& index) const
{
    return FindByName(mViews[0].arms, name, &FPArms::name, index);
}

bool OzeUIDataMgr::FindFPItem(const BFString& name, std::uint32_t& index) const
{
    return FindByName(mViews[0].items, name, &FPItem::name, index);
}

bool OzeUIDataMgr::FindFPMotionSet(const BFString& name, std::uint32_t& index) const
{
    return FindByName(mFPMotionSets, name, [](const auto& set) { return set->name; }, index);
}

int OzeUIDataMgr::LoadFPArms(const BFString& name, const CharacterLoader::Textures* textures)
{
    const BFString key = ToLower(name), right = key + "rightarm.chr", left = key + "leftarm.chr";
    std::uint32_t index = 0;
    if (FindArms(key, index)) {
        return int(index);
    }
    if (!BFFileSystem::Get().Exists(right) || !BFFileSystem::Get().Exists(left)) {
        return -1;
    }
    std::array<FPArms, kMostViews> loaded;
    for (std::size_t view = 0; view < GetViewCount(); ++view) {
        auto& bones = mViews[view].armBones;
        loaded[view] = {key, LoadCharacterModel(left, bones[1], textures),
                        LoadCharacterModel(right, bones[0], textures)};
        if (!loaded[view].left || !loaded[view].right) {
            return -1;
        }
    }
    for (std::size_t view = 0; view < GetViewCount(); ++view) {
        mViews[view].arms.push_back(std::move(loaded[view]));
    }
    return int(mViews[0].arms.size()) - 1;
}

int OzeUIDataMgr::CreateFPItem(const FPItemSource& source)
{
    const BFString name = ToLower(source.file);
    std::uint32_t index = 0;
    if (!FindFPItem(name, index)) {
        std::array<FPItem, kMostViews> loaded;
        for (std::size_t view = 0; view < GetViewCount(); ++view) {
            FPItem& item = loaded[view];
            item.name = name;
            if (!source.isCharacter) {
                item.model =
                    source.isLoaded
                        ? BFModelManager::Get().GetModelInstance(name, BFPerformanceType::Character, false)
                        : BFRef<BFModelNode>();
                continue;
            }
            std::shared_ptr<SkeletonInstance> bones;
            for (std::size_t level = 0; level < (source.hasOneLevel ? 1u : 2u); ++level) {
                item.levels.push_back(LoadCharacterModel(GetLevelFile(name, level), bones, nullptr));
                if (!item.levels.back()) {
                    return -1;
                }
            }
        }
        index = std::uint32_t(mViews[0].items.size());
        for (std::size_t view = 0; view < GetViewCount(); ++view) {
            mViews[view].items.push_back(std::move(loaded[view]));
        }
    }
    const FPMotionSet& motions = GetFPMotionSet(source.isCharacter ? ToLower(source.motionSet) : name);
    for (std::size_t view = 0; view < GetViewCount(); ++view) {
        mViews[view].items[index].motions = &motions;
    }
    return int(index);
}

const OzeUIDataMgr::FPMotionSet& OzeUIDataMgr::GetFPMotionSet(const BFString& name)
{
    constexpr std::size_t kMostMotions = 76;
    constexpr std::array kEndings = {"_right", "_left", "_item"};
    std::uint32_t index = 0;
    if (FindFPMotionSet(name, index)) {
        return *mFPMotionSets[index];
    }
    auto set = std::make_unique<FPMotionSet>();
    set->name = name;
    const BFString base = name.GetBaseName(), folder = "motion/" + base + "/";
    for (std::size_t row = 0; row < kEndings.size(); ++row) {
        const BFString file = base + kEndings[row];
        BFString path;
        if (!BFFileSystem::Get().FindFileInDirectory(file + ".mrf", folder.View(), path, true)) {
            continue;
        }
        set->motions[row].resize(kMostMotions);
        if (!MotionLoader::LoadMotionSet(folder, file, set->motions[row], nullptr)) {
            BFErrorRecord("OzeUIDataMgr::CreateFPItem", 974) << "Could not load FP Motion Set.";
        }
    }
    mFPMotionSets.push_back(std::move(set));
    return *mFPMotionSets.back();
}

void OzeUIDataMgr::ReleaseData()
{
    mViews = {};
    mFPMotionSets.clear();
    ReleaseTeamGraphics();
    mSniperIndicator = {};
}

void OzeUIDataMgr::Notify(std::int32_t what)
{
    ReleaseData();
    BFRunnable::Notify(what);
}

// The models of somebody, and their bones.
#include "common/code/animation/BFCharacterDataMgr.h"
#include "common/code/animation/MotionManager.h"
#include "common/code/core/BFErrorRecord.h"

#include <algorithm>

bool MotionManager::LoadCharacter(const BFString& file, std::size_t rowNumber, std::size_t entryNumber,
                                  const CharacterLoader::Textures* textures)
{
    Row& row = mRows[rowNumber];
    BFString rootBone;
    const BFRef<BFSkinnedModel> model = CharacterLoader(mScale).LoadCharacterCHR(file, rootBone, textures);
    if (!model) {
        return false;
    }
    if (!row.skeleton) {
        BindSkeleton(rowNumber, BFCharacterDataMgr::CreateSkeletonInstance(rootBone));
    }
    if (!row.skeleton || !model->SetSkeleton(row.skeleton)) {
        BFErrorRecord("MotionManager::LoadCharacter", 386)
            << "No associated skeleton found for character " << file << '\n';
        return false;
    }
    row.entries.resize(std::max(row.entries.size(), entryNumber + 1));
    row.entries[entryNumber].push_back(model);
    return true;
}

BFSkinnedModel* MotionManager::GetCharacter(std::size_t row, std::size_t entry) const
{
    const bool isThere = row < mRows.size() && entry < mRows[row].entries.size();
    return isThere && !mRows[row].entries[entry].empty() ? mRows[row].entries[entry].front().Get() : nullptr;
}

void MotionManager::UpdateModelBounds()
{
    for (const Row& row : mRows) {
        const BFSphere bounds = row.skeleton ? row.skeleton->GetBounds() : BFSphere();
        for (const ModelEntry& entry : row.entries) {
            for (const BFRef<BFSkinnedModel>& model : entry) {
                model->SetBounds(bounds);
            }
        }
    }
}

void MotionManager::BindSkeleton(std::size_t number, std::shared_ptr<SkeletonInstance> skeleton)
{
    if (!skeleton) {
        return;
    }
    Row& row = mRows[number];
    row.skeleton = std::move(skeleton);
    row.firstBone = mSums.size();
    const std::size_t count = row.firstBone + row.skeleton->GetBones().size();
    mSums.resize(count);
    mClaimed.resize(count);
    mTurns.resize(count);
    for (MotionLayer& layer : mLayers) {
        AddBones(layer, row, 0, row.skeleton->GetBones().size());
    }
}

void MotionManager::AddBones(MotionLayer& layer, const Row& row, std::size_t first, std::size_t end)
{
    for (std::size_t i = first; i < end; ++i) {
        layer.mBones.push_back(
            {&row.skeleton->GetBones()[i], std::uint8_t(row.firstBone + i), std::uint8_t(i)});
    }
}

void MotionManager::SetLayerBones(std::size_t number, std::span<const char* const> names)
{
    MotionLayer& layer = mLayers[number];
    const Row& row = mRows[std::size_t(layer.mRow)];
    layer.mBones.clear();
    for (const char* const name : names) {
        const std::span<BoneTreeNode> bones = row.skeleton->GetBones();
        if (const BoneTreeNode* const bone = row.skeleton->FindBone(name)) {
            AddBones(layer, row, std::size_t(bone - bones.data()), bone->end);
        }
    }
}

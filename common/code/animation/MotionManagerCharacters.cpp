// The models of a person, and their bones.
#include "common/code/animation/BFCharacterDataMgr.h"
#include "common/code/animation/MotionManager.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFMemoryLog.h"

#include <algorithm>

bool MotionManager::LoadCharacter(const BFString& file, std::size_t rowNumber, std::size_t entryNumber,
                                  const CharacterLoader::Textures* textures)
{
    BFMemoryLog::Write("MotionManager::LoadCharacter", "Loading Character START");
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
    row.entries[entryNumber].levels.push_back(model);
    BFMemoryLog::Write("MotionManager::LoadCharacter", "Loading Character FINISH");
    return true;
}

void MotionManager::ShowCharacter(std::size_t rowNumber, const BFRef<BFSkinnedModel>& model)
{
    Row& row = mRows[rowNumber];
    row.entries.clear();
    if (model) {
        row.entries.push_back({{model}});
    }
    BindSkeleton(rowNumber, model ? model->ShareSkeleton() : nullptr);
}

BFSkinnedModel* MotionManager::GetCharacter(std::size_t row, std::size_t entryNumber) const
{
    if (row >= mRows.size() || entryNumber >= mRows[row].entries.size()) {
        return nullptr;
    }
    const ModelEntry& entry = mRows[row].entries[entryNumber];
    return entry.shown < entry.levels.size() ? entry.levels[entry.shown].Get() : nullptr;
}

std::vector<BFRef<BFSkinnedModel>> MotionManager::GetLevels(std::size_t row, std::size_t entry) const
{
    return entry < mRows[row].entries.size() ? mRows[row].entries[entry].levels
                                             : std::vector<BFRef<BFSkinnedModel>>();
}

bool MotionManager::SetLevelOfDetail(std::size_t level)
{
    bool changes = false;
    for (Row& row : mRows) {
        for (ModelEntry& entry : row.entries) {
            const std::size_t wanted = entry.levels.empty() ? 0 : std::min(level, entry.levels.size() - 1);
            changes |= std::exchange(entry.shown, wanted) != wanted;
        }
    }
    return changes;
}

// Searches the finest level, as coarser ones may lack some points.
std::optional<MotionManager::Attachment> MotionManager::FindAttachmentPoint(std::string_view name,
                                                                            std::size_t row) const
{
    for (std::size_t entry = 0; entry < mRows[row].entries.size(); ++entry) {
        if (mRows[row].entries[entry].levels.empty()) {
            continue;
        }
        const auto& points = mRows[row].entries[entry].levels.front()->GetAttachmentPoints();
        const auto point =
            std::ranges::find(points, name, [](const AttachmentPoint& one) { return one.name.View(); });
        if (point != points.end()) {
            return Attachment{entry, std::size_t(point - points.begin())};
        }
    }
    return std::nullopt;
}

BonePlace MotionManager::GetAttachmentPlace(const Attachment& attachment, std::size_t row) const
{
    const auto& entries = mRows[row].entries;
    if (attachment.entry >= entries.size() || entries[attachment.entry].levels.empty() ||
        attachment.point >= entries[attachment.entry].levels.front()->GetAttachmentPoints().size()) {
        return {};
    }
    const AttachmentPoint& point =
        entries[attachment.entry].levels.front()->GetAttachmentPoints()[attachment.point];
    const SkeletonInstance& skeleton = *mRows[row].skeleton;
    BFMatrix43 carrier = skeleton.GetSkinMatrix(point.bones[0]);
    if (point.boneCount > 1) {
        carrier *= point.weights[0];
    }
    for (std::size_t i = 1; i < point.boneCount; ++i) {
        carrier += skeleton.GetSkinMatrix(point.bones[i]) * point.weights[i];
    }
    BFQuaternion turn = BFQuaternion::FromMatrix(carrier.rotation);
    turn.Normalize();
    return {carrier.TransformPoint(point.offset), turn * point.rotation};
}

void MotionManager::UpdateModelBounds()
{
    for (std::size_t row = 0; row < mRows.size(); ++row) {
        const BFSphere bounds = mRows[row].skeleton ? mRows[row].skeleton->GetBounds() : BFSphere();
        for (std::size_t entry = 0; entry < mRows[row].entries.size(); ++entry) {
            if (BFSkinnedModel* const model = GetCharacter(row, entry)) {
                model->SetBounds(bounds);
            }
        }
    }
}

void MotionManager::BindSkeleton(std::size_t row, std::shared_ptr<SkeletonInstance> skeleton)
{
    if (mRows[row].skeleton != skeleton) {
        StopAllMotions();
        mRows[row].skeleton = std::move(skeleton);
        RebuildLayerBones();
    }
}

void MotionManager::RebuildLayerBones()
{
    std::size_t count = 0;
    for (Row& row : mRows) {
        row.firstBone = count;
        count += row.skeleton ? row.skeleton->GetBones().size() : 0;
    }
    mSums.resize(count);
    mClaimed.resize(count);
    mTurns.resize(count);
    for (MotionLayer& layer : mLayers) {
        layer.mBones.clear();
        if (const Row& row = mRows[std::size_t(layer.mRow)]; row.skeleton) {
            AddBones(layer, row, 0, row.skeleton->GetBones().size());
        }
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

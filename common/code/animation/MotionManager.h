#pragma once

#include "common/code/animation/BFSkinnedModel.h"
#include "common/code/animation/CharacterLoader.h"
#include "common/code/animation/MotionLayer.h"
#include "common/code/animation/MotionLoader.h"

#include <optional>

// The models, the bones and the motions of somebody. People have one row; what a player sees of himself has
// three: each arm, and what they hold.
class MotionManager {
public:
    static constexpr float kFrameRate = 60; // of motions, unless somebody makes haste

    MotionManager(std::size_t layerCount, float scale, std::size_t rowCount = 1);
    MotionManager(const MotionManager&) = delete;
    MotionManager& operator=(const MotionManager&) = delete;

    // Motions by their numbers; null, and one error record, for one that there is not.
    void SetMotionTable(const MotionTable* motions, std::size_t row = 0) { mRows[row].motions = motions; }
    const Motion* GetMotion(std::uint16_t id, std::size_t row = 0) const;
    float GetMotionLastFrame(std::uint16_t id, std::size_t row = 0) const;
    BFVector3 GetMotionBaseTranslation(std::uint16_t id, std::size_t row = 0) const;
    BFVector3 GetMotionAverageVelocity(std::uint16_t id, std::size_t row = 0) const; // in a second

    // Null when there is no such motion, or when something more important plays.
    MotionState* PlayMotion(std::uint16_t id, MotionBlendRequest request);
    MotionState* GetPlayingState(std::size_t layer, std::uint16_t id);
    void HoldMotion(std::size_t layer, std::uint16_t id);
    void RetargetStop(std::size_t layer, std::uint16_t id, bool isForward, float stopFrame, bool stops);
    void StopMotion(std::size_t layer, std::uint16_t id, bool fades, bool isImmediate);
    void StopAllMotions();

    // Layers
    MotionLayer& GetLayer(std::size_t layer) { return mLayers[layer]; }
    const MotionLayer& GetLayer(std::size_t layer) const { return mLayers[layer]; }
    void LinkLayers(std::size_t first, std::size_t second); // to a group, whose motions walk in step
    void SetLayerBones(std::size_t layer, std::span<const char* const> names); // and what hangs on them

    // MotionManagerCharacters.cpp: the models by their row, their entry there, and their level of detail.
    // What is loaded is the entry's next level; the first model of a row brings its bones.
    bool LoadCharacter(const BFString& file, std::size_t row, std::size_t entry,
                       const CharacterLoader::Textures* textures);
    void ShowCharacter(std::size_t row, const BFRef<BFSkinnedModel>& model); // with its bones, alone; or none
    bool SetLevelOfDetail(std::size_t level); // of all that have so many; true when something changes
    BFSkinnedModel* GetCharacter(std::size_t row, std::size_t entry) const; // as it is shown; or null
    std::vector<BFRef<BFSkinnedModel>> GetLevels(std::size_t row, std::size_t entry) const; // of detail
    struct Attachment {
        std::size_t entry, point;
    };
    std::optional<Attachment> FindAttachmentPoint(std::string_view name, std::size_t row = 0) const;
    BonePlace GetAttachmentPlace(const Attachment& attachment, std::size_t row = 0) const;
    SkeletonInstance* GetSkeleton(std::size_t row = 0) const { return mRows[row].skeleton.get(); }
    void UpdateModelBounds();

    // Saved games; layers that are skipped stay as they are when the state is read.
    void WriteState(std::ostream& out, std::span<const std::uint8_t> skipped) const;
    void ReadState(std::istream& in);

    // One frame. The pose follows when somebody wants it, then the turns of bones by others. That places
    // them.
    void SetTimeScale(float framesPerSecond) { mTimeScale = framesPerSecond; }
    void Update(float seconds, bool movesRoot, MotionEventContext* owner);
    void EvaluatePose();
    void SetBoneOverride(std::size_t bone, const BFQuaternion& turn) // after others of the frame
    {
        mTurns[bone] = turn * mTurns[bone].value_or(BFQuaternion());
    }
    void ApplyBoneOverrides();
    const BFVector3& GetRootVelocity() const { return mRootVelocity; } // in a second, against the body

private:
    struct ModelEntry {
        std::vector<BFRef<BFSkinnedModel>> levels; // of detail
        std::size_t shown = 0;
    };
    struct Row {
        const MotionTable* motions = nullptr;
        std::shared_ptr<SkeletonInstance> skeleton;
        std::size_t firstBone = 0; // among all bones
        std::vector<ModelEntry> entries;
    };

    void BindSkeleton(std::size_t row, std::shared_ptr<SkeletonInstance> skeleton);
    void RebuildLayerBones();
    void AddBones(MotionLayer& layer, const Row& row, std::size_t first, std::size_t end);
    void CollectActiveLayers();
    void ComputeBoneWeights();
    void ComputeRootVelocity(bool movesRoot);

    float mScale;
    float mTimeScale = kFrameRate;
    std::vector<Row> mRows;
    std::vector<MotionLayer> mLayers;
    std::vector<MotionLayer*> mActiveLayers; // the highest first
    std::vector<std::uint8_t> mClaimed;      // these have an item for each bone
    std::vector<MotionLayer::Sums> mSums;
    std::vector<std::optional<BFQuaternion>> mTurns;
    BFVector3 mRootVelocity;
    mutable std::vector<std::uint16_t> mMissing; // motions, reported once
};

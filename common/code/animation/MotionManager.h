#pragma once

#include "common/code/animation/BFSkinnedModel.h"
#include "common/code/animation/CharacterLoader.h"
#include "common/code/animation/MotionLayer.h"
#include "common/code/animation/MotionLoader.h"

#include <optional>

// The models, bones and motions of a person. Most have one row; the first-person view has three: each arm and
// the item in hand.
class MotionManager {
public:
    static constexpr float kFrameRate = 60; // default playback rate; see SetTimeScale

    MotionManager(std::size_t layerCount, float scale, std::size_t rowCount = 1);
    MotionManager(const MotionManager&) = delete;
    MotionManager& operator=(const MotionManager&) = delete;

    // For a missing motion, GetMotion returns null and reports an error once.
    void SetMotionTable(const MotionTable* motions, std::size_t row = 0) { mRows[row].motions = motions; }
    const Motion* GetMotion(std::uint16_t id, std::size_t row = 0) const;
    float GetMotionLastFrame(std::uint16_t id, std::size_t row = 0) const;
    BFVector3 GetMotionBaseTranslation(std::uint16_t id, std::size_t row = 0) const;
    BFVector3 GetMotionAverageVelocity(std::uint16_t id, std::size_t row = 0) const; // per second

    // Null if the motion is missing or one with a higher priority plays.
    MotionState* PlayMotion(std::uint16_t id, MotionBlendRequest request);
    MotionState* GetPlayingState(std::size_t layer, std::uint16_t id);
    void HoldMotion(std::size_t layer, std::uint16_t id);
    void RetargetStop(std::size_t layer, std::uint16_t id, bool isForward, float stopFrame, bool stops);
    void StopMotion(std::size_t layer, std::uint16_t id, bool fades, bool isImmediate);
    void StopAllMotions();

    MotionLayer& GetLayer(std::size_t layer) { return mLayers[layer]; }
    const MotionLayer& GetLayer(std::size_t layer) const { return mLayers[layer]; }
    void LinkLayers(std::size_t first, std::size_t second); // forms a group, whose motions stay in step
    void SetLayerBones(std::size_t layer, std::span<const char* const> names); // includes all bones below

    // MotionManagerCharacters.cpp: models, by row, entry and level of detail. Each LoadCharacter adds the
    // next level to the entry; the first model of a row determines its skeleton.
    bool LoadCharacter(const BFString& file, std::size_t row, std::size_t entry,
                       const CharacterLoader::Textures* textures);
    void ShowCharacter(std::size_t row, const BFRef<BFSkinnedModel>& model); // the row's only model, or null
    bool SetLevelOfDetail(std::size_t level); // uses the coarsest if there are fewer; true if a model changes
    BFSkinnedModel* GetCharacter(std::size_t row, std::size_t entry) const; // the visible level, or null
    std::vector<BFRef<BFSkinnedModel>> GetLevels(std::size_t row, std::size_t entry) const;
    struct Attachment {
        std::size_t entry, point;
    };
    std::optional<Attachment> FindAttachmentPoint(std::string_view name, std::size_t row = 0) const;
    BonePlace GetAttachmentPlace(const Attachment& attachment, std::size_t row = 0) const;
    SkeletonInstance* GetSkeleton(std::size_t row = 0) const { return mRows[row].skeleton.get(); }
    void UpdateModelBounds();

    // Saved games. Skipped layers are not written, and reading the state leaves them unchanged.
    void WriteState(std::ostream& out, std::span<const std::uint8_t> skipped) const;
    void ReadState(std::istream& in);

    // A frame begins with Update. If the pose is needed, EvaluatePose and ApplyBoneOverrides follow; only the
    // latter updates the world transforms of the bones.
    void SetTimeScale(float framesPerSecond) { mTimeScale = framesPerSecond; }
    void Update(float seconds, bool movesRoot, MotionEventContext* owner);
    void EvaluatePose();
    void SetBoneOverride(std::size_t bone, const BFQuaternion& turn) // adds to this frame's earlier ones
    {
        mTurns[bone] = turn * mTurns[bone].value_or(BFQuaternion());
    }
    void ApplyBoneOverrides();
    const BFVector3& GetRootVelocity() const { return mRootVelocity; } // per second, relative to the body

private:
    struct ModelEntry {
        std::vector<BFRef<BFSkinnedModel>> levels; // one per level of detail
        std::size_t shown = 0;
    };
    struct Row {
        const MotionTable* motions = nullptr;
        std::shared_ptr<SkeletonInstance> skeleton;
        std::size_t firstBone = 0; // index among all bones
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
    std::vector<MotionLayer*> mActiveLayers; // highest first
    std::vector<std::uint8_t> mClaimed;      // this and the next two have one entry per bone
    std::vector<MotionLayer::Sums> mSums;
    std::vector<std::optional<BFQuaternion>> mTurns;
    BFVector3 mRootVelocity;
    mutable std::vector<std::uint16_t> mMissing; // motions already reported
};

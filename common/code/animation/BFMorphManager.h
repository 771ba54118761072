#pragma once

#include "common/code/animation/BFSkinnedModel.h"
#include "common/code/animation/MorphMotion.h"

#include <map>
#include <span>

using MorphMotionTable = std::vector<std::shared_ptr<const MorphMotion>>; // by their numbers

// The face of one person: it plays motions, such as a blink or speech, and holds expressions. Only who is
// near moves his face, and only a few at once.
class BFMorphManager {
public:
    static constexpr std::size_t kLevelsThatMove = 2, kMostAtOnce = 3;

    BFMorphManager();
    ~BFMorphManager();
    BFMorphManager(const BFMorphManager&) = delete;
    BFMorphManager& operator=(const BFMorphManager&) = delete;

    void SetMotions(const MorphMotionTable& motions) { mMotions = &motions; }
    void SetModels(std::vector<BFRef<BFSkinnedModel>> levels); // of detail; those without shapes don't count
    void SetLOD(std::size_t level);
    int FindTarget(std::string_view name) const; // -1: none

    // Expressions, which stay until they are taken back.
    void SetChannel(int target, float weight);
    void RemoveChannel(int target);

    // Motions by their bits: one that is more important, or as much, takes the place of those that share a
    // bit.
    bool PlayMorphMotion(std::shared_ptr<const MorphMotion> motion, float startTime, std::uint8_t mask,
                         int priority);
    bool PlayMorphMotionById(std::uint16_t id, float startTime, std::uint8_t mask, int priority);
    void StopMorphs();
    // A pair for each tenth of a second: the shape of the mouth, and how much of it in percent.
    struct Viseme {
        std::uint8_t code, intensity;
    };
    bool PlayLipSync(std::span<const Viseme> visemes, float startTime, int priority);

    void Update(float time); // once a frame, in seconds

private:
    struct Playback {
        std::shared_ptr<const MorphMotion> motion;
        float startTime;
        std::uint8_t mask;
        int priority;
    };
    std::shared_ptr<const MorphMotion> GetMorphMotion(std::uint16_t id); // null when there is none
    BFSkinnedModel* GetModel() const; // that is seen; null when its face does not move
    bool IsAllowed() const;

    static inline std::vector<const BFMorphManager*> sMoving;

    const MorphMotionTable* mMotions = nullptr;
    std::vector<std::uint16_t> mMissing; // of them: each is reported once
    std::vector<BFRef<BFSkinnedModel>> mModels;
    std::size_t mLevel = 0;
    std::map<int, float> mChannels; // weights by their targets
    std::vector<Playback> mPlaybacks;
    bool mHasChanged = false;
};

// The mouth that belongs to the visemes, for a face with these shapes.
std::shared_ptr<MorphMotion> BuildLipSyncMotion(std::span<const BFMorphManager::Viseme> visemes,
                                                const BFSkinnedModel& face);

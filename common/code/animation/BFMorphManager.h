#pragma once

#include "common/code/animation/BFSkinnedModel.h"
#include "common/code/animation/MorphMotion.h"

#include <map>
#include <span>

using MorphMotionTable = std::vector<std::shared_ptr<const MorphMotion>>; // indexed by ID

// Animates one person's face: plays motions, such as a blink or speech, and holds expressions. Only nearby
// faces move, and only a few at once.
class BFMorphManager {
public:
    static constexpr std::size_t kLevelsThatMove = 2, kMostAtOnce = 3;

    BFMorphManager();
    ~BFMorphManager();
    BFMorphManager(const BFMorphManager&) = delete;
    BFMorphManager& operator=(const BFMorphManager&) = delete;

    void SetMotions(const MorphMotionTable& motions) { mMotions = &motions; }
    void SetModels(std::vector<BFRef<BFSkinnedModel>> levels); // LODs; those without targets are skipped
    void SetLOD(std::size_t level);
    int FindTarget(std::string_view name) const; // -1: none

    // Expressions, which last until they are removed.
    void SetChannel(int target, float weight);
    void RemoveChannel(int target);

    // Each bit of the mask is a part of the face. A motion replaces those that share a bit, unless one of
    // them has a higher priority.
    bool PlayMorphMotion(std::shared_ptr<const MorphMotion> motion, float startTime, std::uint8_t mask,
                         int priority);
    bool PlayMorphMotionById(std::uint16_t id, float startTime, std::uint8_t mask, int priority);
    void StopMorphs();
    // The shape of the mouth during a tenth of a second, and its intensity in percent.
    struct Viseme {
        std::uint8_t code, intensity;
    };
    bool PlayLipSync(std::span<const Viseme> visemes, float startTime, int priority);

    void Update(float time); // once a frame; time in seconds

private:
    struct Playback {
        std::shared_ptr<const MorphMotion> motion;
        float startTime;
        std::uint8_t mask;
        int priority;
    };
    std::shared_ptr<const MorphMotion> GetMorphMotion(std::uint16_t id); // null when there is none
    BFSkinnedModel* GetModel() const; // at the current LOD; null if that is too coarse to be animated
    bool IsAllowed() const;

    static inline std::vector<const BFMorphManager*> sMoving;

    const MorphMotionTable* mMotions = nullptr;
    std::vector<std::uint16_t> mMissing; // motions already reported
    std::vector<BFRef<BFSkinnedModel>> mModels;
    std::size_t mLevel = 0;
    std::map<int, float> mChannels; // weights by target
    std::vector<Playback> mPlaybacks;
    bool mHasChanged = false;
};

// Converts visemes to a motion that blends this face's mouth shapes.
std::shared_ptr<MorphMotion> BuildLipSyncMotion(std::span<const BFMorphManager::Viseme> visemes,
                                                const BFSkinnedModel& face);

#pragma once

#include "common/code/animation/Motion.h"
#include "common/code/animation/Skeleton.h"

#include <functional>

// A stack of motions: the newest fades in over those below it, and queued ones wait until the current one
// ends. Each bone also fades on its own when higher layers claim or release it. MotionManager blends all
// layers by these weights.
class MotionLayer {
public:
    struct Bone {
        enum class Fade : std::uint8_t { None, In, Out }; // stored in saved games

        BoneTreeNode* node;
        std::uint8_t number;     // index among all bones of the person
        std::uint8_t channel;    // the bone's channel in the motions
        float channelWeight = 1; // given by the motions, then multiplied by normWeight
        float normWeight = 1;    // the layer's share within its group, by priority
        float fadeTime = 0, fadeWeight = 0;
        Fade fade = Fade::None;
        bool isEnabled = true; // no higher layer claims it
    };
    struct Sums { // totals over all layers for one bone
        float bias = 0, inverse = 0, normaliser = 0;
        float written = 0; // by the layers evaluated so far: their share of the pose
    };

    // MotionLayer.cpp: the stack. The share is how far the motion has already faded in, from 0 to 1.
    bool Play(const Motion& motion, MotionBlendRequest request, float share = 0); // true: the layer was empty
    void PlayFromCurrent(std::size_t place, MotionBlendRequest request);
    bool StopMotion(std::size_t place, bool fades, bool isImmediate); // true: the layer may now be inactive
    void RetargetStop(std::size_t place, bool isForward, float stopFrame, bool stops);
    void ReleaseAll() { mStack.clear(); }
    void LengthenFade(float frames); // to at least this, until the next motion is played
    // These return positions on the stack, counted from the bottom, or -1.
    int FindMotion(std::uint16_t id) const;
    int FindActiveTop() const;
    MotionState& GetState(int place) { return mStack[std::size_t(place)].state; }
    const Motion& GetMotion(int place) const { return *mStack[std::size_t(place)].motion; }
    bool IsEmpty() const { return mStack.empty(); }
    bool IsActive() const { return FindActiveTop() >= 0; }

    // MotionLayerUpdate.cpp: one frame. Update returns true when the layer starts or stops claiming bones.
    bool Update(float frames, MotionEventContext* owner);
    bool UpdateBoneFades(std::span<const std::uint8_t> claimed); // true unless the stack is empty
    void ClaimBones(std::span<std::uint8_t> claimed) const;

    // MotionLayerPose.cpp: the effect on the bones.
    void SeedChannelWeights();
    void Accumulate(std::span<Sums> sums);
    void EvaluatePose(float scale, std::span<Sums> sums);
    bool GetRootVelocity(BFVector3& velocity, bool movesRoot, float scale) const;
    float GetRootShare(std::span<const Sums> sums) const; // of the velocity of all layers
    static BFVector3 BlendRootVelocity(const BFVector3& from, const BFVector3& to, float weight);

    // MotionLayerState.cpp: saved games, which store motion IDs. If one of them is not found, the layer
    // starts empty.
    using FindById = std::function<const Motion*(std::uint16_t id)>;
    void WriteState(std::ostream& out) const;
    void ReadState(std::istream& in, const FindById& find);

    std::vector<Bone> mBones;
    int mRow = 0; // the MotionManager's row with the motions of this layer
    bool mIsExclusive = false;
    float mPriority = 1;                                // within its group
    MotionLayer *mPrevious = nullptr, *mNext = nullptr; // neighbours in its group
    std::uint32_t mEventBits = 0;                       // event mask of the newest motion

private:
    struct Entry {
        const Motion* motion;
        MotionState state;
    };

    MotionLayer* FindActive(MotionLayer* MotionLayer::* way) const; // the nearest one in that direction
    float GetPhaseFrame(const Motion& motion, bool isForward) const;
    bool CanInterrupt(int active, std::uint8_t priority) const;
    bool GoesOn() const { return !IsEmpty() && !mStack.back().state.Has(MotionState::kFinished); }
    void ChooseEventSource();
    void FollowPriorities(float frames);
    void ShareWeights();
    void StartFade(Bone::Fade fade);
    void StartFade(Bone& bone, Bone::Fade fade);
    static bool AdvanceFade(Bone& bone, float frames, float length); // true if the bone is active

    std::vector<Entry> mStack;
    std::vector<Bone*> mActiveBones;
    float mFadeLength = 0;
    float mShare = 1;         // of the group's pose; follows mPriority
    bool mFiresEvents = true; // only one layer of each group fires events
};

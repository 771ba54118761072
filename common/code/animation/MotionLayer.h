#pragma once

#include "common/code/animation/Motion.h"
#include "common/code/animation/Skeleton.h"

#include <functional>

// Motions that play one over the other: the newest fades in over those below, and queued ones wait for the
// end of what plays. Each bone fades on its own too, as higher layers claim it or let it go. MotionManager
// mixes what all layers want of a bone by these weights.
class MotionLayer {
public:
    struct Bone {
        enum class Fade : std::uint8_t { None, In, Out }; // saved games hold these numbers

        BoneTreeNode* node;
        std::uint8_t number;     // among all bones of the person
        std::uint8_t channel;    // of the motions
        float channelWeight = 1; // what the motions say; then what counts in this frame
        float normWeight = 1;    // by the priorities of the group
        float fadeTime = 0, fadeWeight = 0;
        Fade fade = Fade::None;
        bool isEnabled = true; // no higher layer claims it
    };
    struct Sums { // of all layers, for one bone
        float bias = 0, inverse = 0, normaliser = 0;
    };

    // MotionLayer.cpp: what plays. A motion may have its share in what is seen already.
    bool Play(const Motion& motion, MotionBlendRequest request, float share = 0); // true: nothing did before
    void PlayFromCurrent(std::size_t place, MotionBlendRequest request);
    bool StopMotion(std::size_t place, bool fades, bool isImmediate); // true: the weights change
    void RetargetStop(std::size_t place, bool isForward, float stopFrame, bool stops);
    void ReleaseAll() { mStack.clear(); }
    // Places on the stack, counted from below; -1: none.
    int FindMotion(std::uint16_t id) const;
    int FindActiveTop() const;
    MotionState& GetState(int place) { return mStack[std::size_t(place)].state; }
    const Motion& GetMotion(int place) const { return *mStack[std::size_t(place)].motion; }
    bool IsEmpty() const { return mStack.empty(); }
    bool IsActive() const { return FindActiveTop() >= 0; }

    // MotionLayerUpdate.cpp: one frame. True when the layer begins or ends to claim its bones.
    bool Update(float frames, MotionEventContext* owner);
    bool UpdateBoneFades(std::span<const std::uint8_t> claimed); // true: the layer has something to say
    void ClaimBones(std::span<std::uint8_t> claimed) const;

    // MotionLayerPose.cpp: what it does to the bones.
    void SeedChannelWeights();
    void Accumulate(std::span<Sums> sums);
    void EvaluatePose(float scale, std::span<const Sums> sums);
    bool GetRootVelocity(BFVector3& velocity, bool movesRoot, float scale) const;
    float GetRootShare(std::span<const Sums> sums) const; // against the layers above
    static BFVector3 BlendRootVelocity(const BFVector3& from, const BFVector3& to, float weight);

    // MotionLayerState.cpp: saved games. Motions are named by their numbers; null for one that is not there,
    // and then the layer starts empty.
    using FindById = std::function<const Motion*(std::uint16_t id)>;
    void WriteState(std::ostream& out) const;
    void ReadState(std::istream& in, const FindById& find);

    std::vector<Bone> mBones;
    int mRow = 0; // whose motions it plays
    bool mIsExclusive = false;
    float mPriority = 1;                                // in its group
    MotionLayer *mPrevious = nullptr, *mNext = nullptr; // in its group, by their numbers
    std::uint32_t mEventBits = 0;                       // of what plays

private:
    struct Entry {
        const Motion* motion;
        MotionState state;
    };

    MotionLayer* FindActive(MotionLayer* MotionLayer::* way) const; // the next one of the group
    float GetPhaseFrame(const Motion& motion, bool isForward) const;
    bool CanInterrupt(int active, std::uint8_t priority) const;
    void ChooseEventSource();
    void ShareWeights();
    void StartFade(Bone::Fade fade);
    void StartFade(Bone& bone, Bone::Fade fade);
    static bool AdvanceFade(Bone& bone, float frames, float length); // true: the bone counts

    std::vector<Entry> mStack;
    std::vector<Bone*> mActiveBones;
    float mFadeLength = 0;
    bool mFiresEvents = true; // for its group
};

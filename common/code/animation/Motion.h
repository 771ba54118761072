#pragma once

#include "common/code/animation/MotionEvent.h"
#include "common/code/animation/MotionState.h"
#include "common/code/core/BFQuaternion.h"

#include <vector>

// How all bones of somebody turn over time. Its channels are the numbers of the bones. Time is in frames.
class Motion {
public:
    enum Kind : std::uint32_t { kRotation, kDisplacement, kTranslation }; // files hold these numbers
    static constexpr std::size_t kMostChannels = 32;
    static constexpr float kFileVersion = 2.4f;

    static std::unique_ptr<Motion> Create(std::uint32_t kind); // null for an unknown one
    virtual ~Motion() = default;
    virtual Kind GetKind() const = 0;

    // False when the data can't be right.
    bool ReadBin(std::istream& in, float version);
    void WriteBin(std::ostream& out) const;

    // Plays on. Events reach the owner; without one they pass unheard. A shift brings it into step with
    // another motion, and takes no time.
    void Advance(float frames, MotionState& state, MotionEventContext* owner, float shift = 0) const;
    void SeekEvent(MotionState& state) const;
    std::uint16_t FindKey(float frame, std::uint16_t near = 0) const;

    float GetLastFrame() const { return float(mFrameCount - 1); }
    std::size_t GetChannelCount() const { return mChannelWeights.size(); }
    BFQuaternion GetChannelRotation(const MotionState& state, std::size_t channel) const;
    // False: the bone stays at its place.
    virtual bool GetChannelTranslation(BFVector3& place, const MotionState& state,
                                       std::size_t channel) const = 0;
    virtual BFVector3 GetBaseTranslation() const = 0;

    struct Key {
        std::uint16_t start = 0, length = 1;
    };
    BFString mName;
    std::uint16_t mId = 0;
    std::uint16_t mFrameCount = 1;
    std::vector<Key> mKeys;                            // one begins where the one before ends
    std::vector<BFQuaternion> mRotations;              // key by key, all channels
    std::vector<BFVector3> mTranslations;              // likewise, of a TranslationMotion
    std::vector<float> mChannelWeights;                // against other motions
    std::uint32_t mEventMask = 0;                      // what is true while it plays; the game knows the bits
    std::vector<std::unique_ptr<MotionEvent>> mEvents; // in the order of their frames

protected:
    // What the kinds hold beside it in files.
    virtual void ReadRest(std::istream& in, float version) = 0;
    virtual void WriteRest(std::ostream& out) const = 0;

    const Key& GetKeyOf(const MotionState& state) const { return mKeys[state.key]; }
    bool IsOnLastKey(const MotionState& state) const { return state.key + 1u == mKeys.size(); }

private:
    float GetStep(float frames, const MotionState& state) const;
    void Start(MotionState& state) const;
    void LocateKey(MotionState& state) const;
    void AdvanceForward(MotionState& state, MotionEventContext* owner) const;
    void AdvanceBackward(MotionState& state, MotionEventContext* owner) const;
    void FireEvents(MotionState& state, int way, MotionEventContext* owner) const; // 1: forward, -1: back
    bool ReadKeys(std::istream& in, float version);
};

// The first bone stays at one place.
class RotationMotion : public Motion {
public:
    Kind GetKind() const override { return kRotation; }
    bool GetChannelTranslation(BFVector3& place, const MotionState& state,
                               std::size_t channel) const override;
    BFVector3 GetBaseTranslation() const override { return mBaseTranslation; }

    BFVector3 mBaseTranslation;

protected:
    void ReadRest(std::istream& in, float version) override;
    void WriteRest(std::ostream& out) const override;
};

// The first bone goes a way, which moves the person.
class DisplacementMotion : public Motion {
public:
    Kind GetKind() const override { return kDisplacement; }
    bool GetChannelTranslation(BFVector3& place, const MotionState& state,
                               std::size_t channel) const override;
    BFVector3 GetBaseTranslation() const override { return mBaseTranslation; }

    // These are in a frame; the scale is that of the person.
    BFVector3 GetRootVelocity(const MotionState& state, float scale) const; // on the axes of its mask
    BFVector3 GetAverageVelocity(float scale) const;
    BFVector3 GetTotalDisplacement(float scale) const { return scale * mPath.back(); }

    void SetKeyDisplacements(std::vector<BFVector3> displacements);

    BFVector3 mBaseTranslation;

protected:
    void ReadRest(std::istream& in, float version) override;
    void WriteRest(std::ostream& out) const override;

private:
    BFVector3 GetDisplacement(std::size_t key) const;

    std::vector<BFVector3> mKeyDisplacements; // in a frame of each key but the last
    std::vector<BFVector3> mPath;             // to the start of each key
};

// All bones move.
class TranslationMotion : public Motion {
public:
    Kind GetKind() const override { return kTranslation; }
    bool GetChannelTranslation(BFVector3& place, const MotionState& state,
                               std::size_t channel) const override;
    BFVector3 GetBaseTranslation() const override { return mTranslations.front(); }

protected:
    void ReadRest(std::istream&, float) override {}
    void WriteRest(std::ostream&) const override {}
};

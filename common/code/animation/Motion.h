#pragma once

#include "common/code/animation/MotionEvent.h"
#include "common/code/animation/MotionState.h"
#include "common/code/core/BFQuaternion.h"

#include <vector>

// An animation of all bones of a skeleton. Channel numbers are bone numbers. Times are in frames.
class Motion {
public:
    enum Kind : std::uint32_t { kRotation, kDisplacement, kTranslation }; // stored in files
    static constexpr std::size_t kMostChannels = 32;
    static constexpr float kFileVersion = 2.4f;

    static std::unique_ptr<Motion> Create(std::uint32_t kind); // null for an unknown kind
    virtual ~Motion() = default;
    virtual Kind GetKind() const = 0;

    // False if the data is invalid.
    bool ReadBin(std::istream& in, float version);
    void WriteBin(std::ostream& out) const;

    // Events are passed to the owner; without one they are dropped. The shift brings the motion into step
    // with another one and does not count towards fades.
    void Advance(float frames, MotionState& state, MotionEventContext* owner, float shift = 0) const;
    void SeekEvent(MotionState& state) const;
    std::uint16_t FindKey(float frame, std::uint16_t near = 0) const;

    float GetLastFrame() const { return float(mFrameCount - 1); }
    std::size_t GetChannelCount() const { return mChannelWeights.size(); }
    BFQuaternion GetChannelRotation(const MotionState& state, std::size_t channel) const;
    // False if the motion leaves the bone in place.
    virtual bool GetChannelTranslation(BFVector3& place, const MotionState& state,
                                       std::size_t channel) const = 0;
    virtual BFVector3 GetBaseTranslation() const = 0;

    struct Key {
        std::uint16_t start = 0, length = 1;
    };
    BFString mName;
    std::uint16_t mId = 0;
    std::uint16_t mFrameCount = 1;
    std::vector<Key> mKeys;               // without gaps between them
    std::vector<BFQuaternion> mRotations; // all channels of the first key, then of the next
    std::vector<BFVector3> mTranslations; // TranslationMotion only; in the same order as mRotations
    std::vector<float> mChannelWeights;   // relative to other motions
    std::uint32_t mEventMask = 0; // conditions that hold while the motion plays; the game defines the bits
    std::vector<std::unique_ptr<MotionEvent>> mEvents; // sorted by frame

protected:
    // The part of a file that depends on the kind.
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

// The root bone stays in one place.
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

// The root bone travels, which moves the person.
class DisplacementMotion : public Motion {
public:
    Kind GetKind() const override { return kDisplacement; }
    bool GetChannelTranslation(BFVector3& place, const MotionState& state,
                               std::size_t channel) const override;
    BFVector3 GetBaseTranslation() const override { return mBaseTranslation; }

    // Velocities are per frame. The scale is the size of the person.
    BFVector3 GetRootVelocity(const MotionState& state, float scale) const; // on the axes of state.axisMask
    BFVector3 GetAverageVelocity(float scale) const;
    BFVector3 GetTotalDisplacement(float scale) const { return scale * mPath.back(); }

    void SetKeyDisplacements(std::vector<BFVector3> displacements);

    BFVector3 mBaseTranslation;

protected:
    void ReadRest(std::istream& in, float version) override;
    void WriteRest(std::ostream& out) const override;

private:
    BFVector3 GetDisplacement(std::size_t key) const;

    std::vector<BFVector3> mKeyDisplacements; // per-frame displacement from each key to the next
    std::vector<BFVector3> mPath;             // displacement at the start of each key
};

// Every bone has a translation of its own.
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

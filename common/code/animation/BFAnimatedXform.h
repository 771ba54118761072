#pragma once

#include "common/code/animation/AnimationClip.h"
#include "common/code/animation/AnimationController.h"
#include "common/code/scene/nodes/BFGroupNode.h"

// An animated group, such as a door or a fan. It can hold several clips but plays one at a time.
class BFAnimatedXform : public BFGroupNode, public AnimationController {
public:
    BFAnimatedXform() : BFGroupNode(kAnimatedGroupNode), mClips(1) {}
    AnimationController* GetAnimationController() override { return this; }

    void Update(float time) override;
    void SelectClip(std::uint32_t index);   // restarts the clip; ignores unknown indices
    void SetClipCount(std::uint32_t count); // new clips are empty; at least one clip remains
    std::uint32_t GetClipCount() const { return std::uint32_t(mClips.size()); }
    std::uint32_t GetCurrentClip() const { return mCurrentClip; }
    void GetMaxSpeeds(float& moving, float& turning) const; // raises both to at least the current speeds
    const AnimationClip& GetClip(std::uint32_t index) const { return mClips[index]; }

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;
    bool LoadPOB(std::istream& in, std::uint32_t fileVersion, std::uint32_t version) override;
    bool ReadTrack(std::istream& in, std::uint32_t version); // replaces the clips with those of a file

    void SetAnimSetting1(int value) override;
    void SetAnimSetting2(int value, bool recurse) override;
    void SetAnimSetting3(int value, bool recurse) override;
    void SetAnimSetting4(std::uint8_t value, bool recurse) override;
    void ResetAnimSetting(bool recurse) override;
    bool GetAnimSetting1() const override { return mIsAnimated; }
    void SampleAnimation(float& moving, float& turning, bool recurse) override;
    void ClearAnimationData() override;

protected:
    BFRef<BFGroupNode> Copy() override;

private:
    void CopyFrom(const BFAnimatedXform& source);
    bool ReadClips(std::istream& in, std::uint32_t count);
    bool ReadClip(std::istream& in, std::uint32_t index);
    void UseClipRange();

    std::vector<AnimationClip> mClips;
    std::uint32_t mCurrentClip = 0;
    std::uint32_t mLastPositionKey = 0, mLastRotationKey = 0; // found by the last Update
    BFVector3 mRestPosition;                                  // used by clips without positions
    BFQuaternion mRestOrientation;                            // used by clips without rotations
};

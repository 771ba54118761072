#pragma once

#include "common/code/animation/AnimationController.h"
#include "common/code/animation/BFMorphBuffer.h"
#include "common/code/animation/MorphMotion.h"
#include "common/code/scene/geometry/BFPolygonalModel.h"

// A model with animated vertices, such as a flag. Copies share the motion but have their own time.
class BFVertexMorphModel : public BFPolygonalModel, public AnimationController {
public:
    Code GetCode() const override { return kMorphing; }
    BFRef<BFGeometryNode> Clone(std::uint32_t shareMask) override;
    AnimationController* GetAnimationController() override { return this; }

    // Call once, after adding all parts and positions. Returns false if the buffer doesn't match them.
    bool FinishMorphSetup(BFMorphBuffer buffer);
    void SetMorphMotion(std::shared_ptr<const MorphMotion> motion);
    void Update(float time) override;

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;

    void SetAnimSetting1(int value) override { mIsAnimated = value != 0; }
    void SetAnimSetting2(int value, bool) override { mTiming.anchor = std::uint32_t(value); }
    void SetAnimSetting3(int value, bool) override { mRestart = value != 0; }
    void SetAnimSetting4(std::uint8_t value, bool) override { mIsPaused = value != 0; }
    bool HasSkinnedModel(bool) override { return true; }
    void SetSkinnedModelPair(float weight, float speed) override { mWeight = weight, mSpeed = speed; }

private:
    std::shared_ptr<const BFMorphBuffer> mBuffer; // null: nothing moves
    std::shared_ptr<const MorphMotion> mMotion;
    float mWeight = 1, mSpeed = 1;
};

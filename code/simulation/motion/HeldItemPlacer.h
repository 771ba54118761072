#pragma once

#include "code/simulation/motion/HandEffectors.h"
#include "common/code/animation/MotionManager.h"

class BFGroupNode;
class SimHuman;

// Puts what a person holds into his hands, or the stock of his weapon against his shoulder, and lets his
// hands reach for it.
class HeldItemPlacer {
public:
    HeldItemPlacer();
    ~HeldItemPlacer();

    void FindPoints(const MotionManager& manager);                      // of his body, once it is loaded
    void Place(SimHuman& human, MotionManager& manager, float seconds); // after each pose
    void Reset();

    bool mShowsWeapon = true, mShowsItem = false;

private:
    enum Mode { kInRightHand, kInLeftHand, kAtShoulder, kOnShoulder };
    struct Held { // a node of the person, and the model in it, perhaps in other hands too; null: none
        BFRef<BFGroupNode> node;
        BFRef<BFModelNode> model;
    };
    static void Show(SimHuman& human, Held& held, const BFRef<BFModelNode>& model);
    void ChooseMode(const MotionManager& manager);
    BonePlace FindPlace(const MotionManager& manager) const;
    void Reach(MotionManager& manager) const;

    Held mWeapon, mItem;
    Mode mMode = kInRightHand;
    bool mIsItemInLeftHand = false;
    float mMoveTime = 0; // left of the move to a new place
    HandEffectors mHands;
    std::optional<MotionManager::Attachment> mShoulder, mShoulderTop, mLeftPalm, mRightPalm;
};

#pragma once

#include "code/simulation/motion/HandEffectors.h"
#include "common/code/animation/MotionManager.h"

class BFGroupNode;
class SimHuman;

// Attaches a person's weapon and item to their hands, or the stock of the weapon to their shoulder, and lets
// the hands reach for the weapon.
class HeldItemPlacer {
public:
    HeldItemPlacer();
    ~HeldItemPlacer();

    void FindPoints(const MotionManager& manager); // attachment points of the body, once it is loaded
    void Place(SimHuman& human, MotionManager& manager, float seconds); // after each pose update
    void EndMove() { mMoveTime = 0; }
    void LetGo() { mHands.Reset(); } // the hands stop reaching for the weapon at once
    void Reset();

    bool mShowsWeapon = true, mShowsItem = false;

private:
    enum Mode { kInRightHand, kInLeftHand, kAtShoulder, kOnShoulder };
    struct Held { // a node of the person; its model may be shared with others, and is null if nothing is held
        BFRef<BFGroupNode> node;
        BFRef<BFModelNode> model;
    };
    static void Show(SimHuman& human, Held& held, const BFRef<BFModelNode>& model);
    void ChooseMode(const MotionManager& manager);
    BonePlace FindPlace(const MotionManager& manager) const;
    void Reach(MotionManager& manager) const;

    Held mWeapon, mItem;
    BFRef<BFModelNode> mReached; // the last weapon; once it is gone, the hands let go of its place gradually
    Mode mMode = kInRightHand;
    bool mIsItemInLeftHand = false;
    float mMoveTime = 0; // seconds left of the move to a new place
    HandEffectors mHands;
    std::optional<MotionManager::Attachment> mShoulder, mShoulderTop, mLeftPalm, mRightPalm;
};

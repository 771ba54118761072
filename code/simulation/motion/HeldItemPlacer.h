#pragma once

#include "common/code/core/BFRef.h"

class BFGroupNode;
class BFModelNode;
class SimHuman;
class SkeletonInstance;

// Puts the weapon that a person has selected into his right hand.
class HeldItemPlacer {
public:
    HeldItemPlacer();
    ~HeldItemPlacer();

    void Place(SimHuman& human, const SkeletonInstance& skeleton); // after each pose

private:
    BFRef<BFGroupNode> mHand;  // a node of the person
    BFRef<BFModelNode> mModel; // in it, perhaps in other hands too; null: none
};

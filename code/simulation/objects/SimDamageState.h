#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "platform/physics/PhysConstraint.h"

#include <vector>

class BFNodeCollision;
class BFSimRoom;

// A group of a model that has collision shapes. The group holds their transform; the model node has none.
struct PhysicsNode {
    BFGroupNode* group;
    const BFNodeCollision* collision;
};
std::vector<PhysicsNode> CollectPhysicsNodes(BFGroupNode& group); // includes visible subgroups
void SetWorldPlace(BFXformObject& node, const BFTransform& world);
// The room of an object after physics has moved it, perhaps through an opening.
BFSimRoom* FindRoomAfterMove(BFSimRoom* room, const BFVector3& from, const BFVector3& to);
BFRef<BFGroupNode> LoadThingModel(const BFString& file); // with collision shapes; null if it can't be read

// The physics bodies of one group of a model, which move with it.
struct SimBody {
    struct Piece {
        BFRef<PhysBody> body;
        PhysTransform place; // in the frame of the group
    };
    PhysTransform GetPlace(const Piece& piece) const; // in the world, from the group's current transform

    BFRef<BFGroupNode> mGroup;
    BFTransform mFirstPlace; // the group's initial local transform, as physics may move it
    std::vector<Piece> mPieces;
};

// One damage state of an object: intact, broken, or broken further.
struct SimDamageState {
    BFRef<BFGroupNode> mNode;
    std::uint16_t mCollisionSubGroup = 0; // objects with the same value don't collide, except for 0
    BFBox mBox;
    float mSizeFactor = 0; // scales the force of blasts
    std::vector<SimBody> mBodies;
    std::vector<BFRef<PhysConstraint>> mHinges; // added to the physics world with the bodies
};

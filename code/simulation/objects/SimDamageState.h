#pragma once

#include "common/code/core/BFBox.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "platform/physics/PhysConstraint.h"

#include <vector>

class BFNodeCollision;
class BFSimRoom;

// Where a model has shapes for the physics: the group has the place, the model none of its own.
struct PhysicsNode {
    BFGroupNode* group;
    const BFNodeCollision* collision;
};
std::vector<PhysicsNode> CollectPhysicsNodes(BFGroupNode& group); // and all below but hidden ones
void SetWorldPlace(BFXformObject& node, const BFTransform& world);
// Where something is that the physics has moved: still in its room, or through an opening in the next one.
BFSimRoom* FindRoomAfterMove(BFSimRoom* room, const BFVector3& from, const BFVector3& to);
BFRef<BFGroupNode> LoadThingModel(const BFString& file); // with its shapes; null when it can't be read

// The bodies of one group of a model, which move with it.
struct SimBody {
    struct Piece {
        BFRef<PhysBody> body;
        PhysTransform place; // in the frame of the group
    };
    PhysTransform GetPlace(const Piece& piece) const; // in the world, as its group stands

    BFRef<BFGroupNode> mGroup;
    BFTransform mFirstPlace; // of the group, in its model: physics may move it there
    std::vector<Piece> mPieces;
};

// One look of a thing: whole, broken, broken further.
struct SimDamageState {
    BFRef<BFGroupNode> mNode;
    std::uint16_t mCollisionSubGroup = 0; // things with the same one, but 0, never collide
    BFBox mBox;
    float mSizeFactor = 0; // pushes are stronger on what is large
    std::vector<SimBody> mBodies;
    std::vector<BFRef<PhysConstraint>> mHinges; // in the world as long as the bodies
};

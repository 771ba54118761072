#pragma once

#include "common/code/animation/MotionManager.h"

#include <array>

class ActorData;
class BFGroupNode;
class BFModelNode;
class Inventory;
class Item;

// Equipment shown on a person's body: their kit, and the guns and ram that they don't hold.
class HumanGear {
public:
    static constexpr std::size_t kGunCount = 2;

    void Load(const ActorData& actor, const BFRef<BFGroupNode>& person, const MotionManager& body);
    void ShowItems(const Inventory* inventory, const Item* held); // null: none
    void Place(const MotionManager& body);                        // after each change of pose
    void SetVisible(bool on);
    void CollectNodes(std::vector<BFGroupNode*>& nodes) const;

private:
    struct Piece {
        BFRef<BFGroupNode> node;
        BFRef<BFModelNode> model; // null: none
        MotionManager::Attachment point;
        BFQuaternion turn;
    };
    bool AddPiece(Piece& piece, const char* point, const MotionManager& body) const;
    static void Show(Piece& piece, const BFRef<BFModelNode>& model);

    BFRef<BFGroupNode> mPerson;
    std::vector<Piece> mKit;
    std::array<Piece, kGunCount> mGuns; // holstered on the back and at the leg
    Piece mRam;
};

#include "code/simulation/objects/SimDamageState.h"

#include "code/effects/OzeEffectsMgr.h"
#include "common/code/scene/loaders/POBLoader.h"
#include "common/code/simcore/BFNodeCollision.h"
#include "common/code/simcore/BFSimScene.h"

static void CollectPhysicsNodes(BFGroupNode& group, std::vector<PhysicsNode>& found)
{
    for (const BFRef<BFXformObject>& child : group.GetChildren()) {
        if (BFGeometryNode* const model = child->AsGeometryNode()) {
            const auto* const collision = dynamic_cast<const BFNodeCollision*>(model->GetNodeData());
            if (collision && !collision->mShapes.empty()) {
                found.push_back({&group, collision});
            }
        } else if (BFGroupNode* const below = child->AsGroup(); below && !below->IsHidden()) {
            CollectPhysicsNodes(*below, found);
        }
    }
}

std::vector<PhysicsNode> CollectPhysicsNodes(BFGroupNode& group)
{
    std::vector<PhysicsNode> found;
    CollectPhysicsNodes(group, found);
    return found;
}

BFRef<BFGroupNode> LoadThingModel(const BFString& file)
{
    const BFRef<BFGroupNode> model = POBLoader().Load(file, true, BFPerformanceType::Level);
    if (OzeEffectsMgr* const effects = OzeEffectsMgr::Get(); model && effects) {
        effects->PrepareModelEffects(*model);
    }
    return model;
}

void SetWorldPlace(BFXformObject& node, const BFTransform& world)
{
    BFTransform local = world;
    if (const BFXformObject* const parent = node.GetParent()) {
        const BFTransform& frame = parent->GetWorld();
        const BFQuaternion turn = BFQuaternion::FromMatrix(frame.rotation).Conjugate();
        local = {frame.ToLocalPoint(world.position),
                 (turn * BFQuaternion::FromMatrix(world.rotation)).ToMatrix3(), world.scale / frame.scale};
    }
    node.SetLocal(local);
    node.UpdateTransform();
}

BFSimRoom* FindRoomAfterMove(BFSimRoom* room, const BFVector3& from, const BFVector3& to)
{
    const BFVector3 way = to - from;
    const BFSimPortal* const portal =
        way.IsZero()
            ? nullptr
            : BFSimScene::Get()->FindPortalHitByRay({from, way.GetNormalized()}, way.Length(), 0, false);
    const bool isOfRoom = portal && (portal->mRooms[0] == room || portal->mRooms[1] == room);
    BFSimRoom* const beyond = isOfRoom ? portal->GetOtherRoom(room) : nullptr;
    return beyond ? beyond : room;
}

PhysTransform SimBody::GetPlace(const Piece& piece) const
{
    const BFTransform& group = mGroup->GetWorld();
    return {group.TransformPoint(piece.place.position),
            BFQuaternion::FromMatrix(group.rotation) * piece.place.rotation};
}

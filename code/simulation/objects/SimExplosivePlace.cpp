// Placing charges, and attaching them to doors and other objects.
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFSimScene.h"

#include <cmath>

bool SimExplosive::InitializeExplosiveModel()
{
    const BFRef<BFGroupNode> model = LoadThingModel(mFile->mSimModelSet);
    if (!model) {
        BFErrorRecord("SimExplosive::InitializeExplosiveModel")
            << "SimExplosive: Couldn't load node for explosive " << mName << '\n';
        return false;
    }
    mNode = model;
    SetFlag(kHasOwnLight, true);
    if (!IsOnDoor()) {
        mActor = &BFMapScene::Get()->CreateActor();
        mActor->mKind = Actor::Kind::WorldNode;
        mActor->mName = mName;
        mActor->mNode = model;
    }
    const ItemClass kind = GetItemClass();
    if (kind == ItemClass::C4 || kind == ItemClass::LockFuser) {
        SetFlag(kDamageable, false);
    }
    SetFlag(kAdvances, kind != ItemClass::ProximityMine); // a mine's next state is for its jump
    return true;
}

void SimExplosive::PlaceNode(const BFVector3& position, const BFQuaternion& orientation)
{
    SetWorldPlace(*mNode, {position, orientation.ToMatrix3(), mNode->GetWorld().scale});
    MarkMoved();
}

void SimExplosive::SetFuse(float seconds)
{
    mDetonationTime = seconds > 0 ? BFClockMgr::Get()->GetTime() + seconds : -1;
}

void SimExplosive::HandlePlace(const BFGameMessage& message)
{
    if (mStates.empty()) {
        return;
    }
    Reset();
    std::int32_t id = -1;
    BFVector3 position;
    BFQuaternion orientation;
    float fuse = -1;
    if (!message.Read(id, position, orientation, mPlacementTime, mPlacer, mTarget, fuse)) {
        return;
    }
    SetFuse(fuse);
    mLastTriggerCheck = BFClockMgr::Get()->GetTime();
    for (const SimDamageState& state : mStates) {
        for (const SimBody& body : state.mBodies) {
            for (const SimBody::Piece& piece : body.mPieces) {
                piece.body->SetMotion(PhysMotion::Keyframed);
            }
        }
    }
    PlaceNode(position, orientation);
    LinkToPlacer();
    Settle();
    ActivateStateBodies();
    SyncBodiesToNodes();
}

void SimExplosive::Settle()
{
    SettleInWorld();
    AttachToTarget();
    if (GetItemClass() == ItemClass::LockFuser) {
        SetupFuserNodes();
    }
    if (HasFlag(kStartsAnimating)) {
        SetAnimating(true);
    }
    mNode->SetHidden(false);
    StartArmingSound();
}

BFVector3 SimExplosive::GetOpenPoint() const
{
    const float offWall = GetItemClass() == ItemClass::LaserTripmine ? 0.1f : 0.0f;
    return GetPosition() + GetOrientation().Rotate(OzeGameConstants::kForward) * offWall;
}

void SimExplosive::SettleInWorld()
{
    constexpr float kAbove = 0.2f, kOverFloor = 0.02f;
    const BFSimScene& scene = *BFSimScene::Get();
    const BFVector3 position = GetPosition();
    if (IsOnDoor()) {
        const OzeSimController* const door = OzeSimulationMgr::Get()->GetSimObjectFromID(mTarget);
        SetFirstRoom(door ? door->GetRoom() : nullptr);
    } else if (GetItemClass() == ItemClass::LaserTripmine) {
        if (BFSimRoom* const room = scene.FindRoomBelow(GetOpenPoint(), false, 0)) {
            SetFirstRoom(room);
        }
    } else {
        BFFloorQueryResult floor;
        if (scene.FindFloor(position + OzeGameConstants::kUp * kAbove, floor)) {
            SetModelNodePosition({position.x, position.y, floor.mHeight + kOverFloor});
            SetFirstRoom(floor.mRoom);
        }
    }
}

OzeSimController* SimExplosive::FindUsedThing(BFSimEntity* seen)
{
    const auto* const charge = dynamic_cast<const SimExplosive*>(seen);
    return charge && charge->IsOnDoor() ? OzeSimulationMgr::Get()->GetSimObjectFromID(charge->mTarget)
                                        : dynamic_cast<OzeSimController*>(seen);
}

void SimExplosive::AttachToTarget()
{
    OzeSimController* const target = OzeSimulationMgr::Get()->GetSimObjectFromID(mTarget);
    BFGroupNode* const group = target && target->mNode ? target->mNode->AsGroup() : nullptr;
    if (!group || mNode->GetParent()) {
        return;
    }
    const BFTransform place = mNode->GetWorld();
    target->AttachChild(*this);
    group->AddChild(mNode);
    SetWorldPlace(*mNode, place);
    MarkMoved();
}

void SimExplosive::DetachFromTarget()
{
    const std::vector<BFSimEntity*> parents = GetParents(); // a copy, as RemoveChild changes the list
    for (BFSimEntity* const parent : parents) {
        parent->RemoveChild(*this);
    }
    BFGroupNode* const group = mNode && mNode->GetParent() ? mNode->GetParent()->AsGroup() : nullptr;
    if (group) {
        group->RemoveChild(*mNode);
        mNode->UpdateTransform();
    }
    mTarget = -1;
    InvalidateTransform();
}

void SimExplosive::ShowFuser(bool isBurnt)
{
    BFGroupNode& model = *mNode->AsGroup();
    const auto show = [&model](std::string_view name, bool on) {
        if (BFGroupNode* const part = model.FindGroupByPrefix(name)) {
            part->SetHidden(!on);
        }
    };
    show("<n>plate", !isBurnt);
    show("<n>burn_plate", isBurnt);
    show("<n>burn_mark", isBurnt);
}

// The fuser burns through the door leaf, so the burn mark is on the other side.
void SimExplosive::SetupFuserNodes()
{
    constexpr float kBehind = 0.01f;
    ShowFuser(false);
    const auto* const door = dynamic_cast<SimDoor*>(OzeSimulationMgr::Get()->GetSimObjectFromID(mTarget));
    BFGroupNode* const mark = mNode->AsGroup()->FindGroupByPrefix("<n>burn_mark");
    if (door && mark) {
        const BFVector3 size = door->mBox.max - door->mBox.min;
        mark->SetPosition({-std::min(size.x, size.y) - kBehind, 0, 0});
        mNode->UpdateTransform();
    }
}

void SimExplosive::LinkToPlacer()
{
    SimHuman* const placer = SimQueries::GetSimHumanFromID(mPlacer);
    if (placer) {
        mTeam = placer->mTeam;
        if (IsOfPlacer()) {
            placer->mHands.mPlacedCharge = GetObjectID();
        }
    }
}

void SimExplosive::UnlinkFromPlacer()
{
    SimHuman* const placer = SimQueries::GetSimHumanFromID(mPlacer);
    if (placer && placer->mHands.mPlacedCharge == GetObjectID()) {
        placer->mHands.mPlacedCharge = -1;
    }
    mPlacer = -1;
}

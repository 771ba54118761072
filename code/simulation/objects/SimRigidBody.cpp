#include "code/simulation/objects/SimRigidBody.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/objects/SimDamageState.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFNodeCollision.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

PhysTransform operator*(const PhysTransform& parent, const PhysTransform& local)
{
    return {parent.position + parent.rotation.Rotate(local.position), parent.rotation * local.rotation};
}

PhysTransform GetInverse(const PhysTransform& place)
{
    const BFQuaternion back = place.rotation.Conjugate();
    return {-back.Rotate(place.position), back};
}

// The node to be drawn. It contains a shared model itself, or a copy of any other one.
BFRef<BFGroupNode> MakeNode(BFGeometryNode& model)
{
    const BFRef<BFGroupNode> node = CreateSceneNode();
    node->AddChild(model.IsShared() ? BFRef<BFXformObject>(&model)
                                    : BFRef<BFXformObject>(model.Clone(BFGeometryNode::kShareAllButColours)));
    return node;
}

} // namespace

bool SimRigidBody::Initialize(const Start& start)
{
    Release();
    if (!start.model || start.model->mShapes.empty() || !start.model->mShapes[0]->shape) {
        return false;
    }
    mCreationTime = mLastSeenTime = BFClockMgr::Get()->GetTime();
    mLifetime = start.lifetime;
    mUnseenLimit = start.unseenLimit;
    mIsRecyclable = start.isRecyclable;
    mShapePlace = start.model->mShapes[0]->place;
    CreateBody(start);

    mActor = &BFMapScene::Get()->CreateActor();
    mActor->mKind = Actor::Kind::WorldNode;
    mActor->mNode = MakeNode(*start.model->mNode);
    PlaceNode();
    BFSimRoom* const below = BFSimScene::Get()->FindRoomBelow(mActor->mNode->GetWorldSphere().center);
    SetRoom(below ? below : start.room);
    return true;
}

void SimRigidBody::CreateBody(const Start& start)
{
    const PhysTransform place = start.place * mShapePlace;
    PhysBodyInfo info;
    info.filterWord = MakeFilterWord(kDebrisLayer, kDebris);
    info.shape = start.model->mShapes[0]->shape.Get();
    info.position = place.position;
    info.rotation = place.rotation;
    info.linearVelocity = start.velocity;
    info.linearDamping = 0.1f;
    info.angularDamping = 0.9f;
    info.friction = 0.8f;
    info.restitution = start.restitution;
    info.motion = PhysMotion::SphereInertia;
    info.mass = start.model->mMass;
    if (info.mass > 0) {
        info.centreOfMass = start.model->mCentreOfMass;
        info.inertia = start.model->mInertia;
    } else if (start.usualMass > 0) {
        info.mass = start.usualMass;
    } else {
        BFErrorRecord("SimRigidBody::Initialize", 236) << "Creating SimRigidBody with mass of zero.\n";
        info.mass = 1;
    }
    mBody = BFRef<PhysBody>::Take(new PhysBody(info));
    BFSimScene::Get()->AddEntity(mBody.Get());
    if (start.sound != CollisionSoundRegistry::kSilent) {
        CollisionSoundRegistry::RegisterBody(*mBody, start.sound);
    }
    mIsAwake = true;
}

void SimRigidBody::PlaceNode()
{
    const PhysTransform place = mBody->GetTransform() * GetInverse(mShapePlace);
    mActor->mNode->SetPosition(place.position);
    mActor->mNode->SetOrientation(place.rotation);
    mActor->mNode->UpdateTransform();
}

BFGroupNode& SimRigidBody::GetNode() const
{
    return *mActor->mNode->AsGroup();
}

BFVector3 SimRigidBody::GetPosition() const
{
    return mBody->GetTransform().position;
}

void SimRigidBody::Update()
{
    const float now = BFClockMgr::Get()->GetTime();
    if (mCreationTime + mLifetime <= now || now - mLastSeenTime >= mUnseenLimit) {
        Release();
        return;
    }
    const bool wasAwake = std::exchange(mIsAwake, mBody->IsActive());
    if (wasAwake || mIsAwake) {
        const BFVector3 before = mActor->mNode->GetWorldSphere().center;
        PlaceNode();
        FollowRooms(before);
    }
}

void SimRigidBody::FollowRooms(const BFVector3& before)
{
    BFSimRoom* const room = FindRoomAfterMove(mRoom, before, mActor->mNode->GetWorldSphere().center);
    if (room != mRoom) {
        SetRoom(room);
    }
}

void SimRigidBody::SetRoom(BFSimRoom* room)
{
    mRoom = room;
    mActor->SetRoom(room ? room->mRoom : nullptr);
}

void SimRigidBody::UpdateLighting()
{
    if (!mActor) {
        return;
    }
    const bool isSeen = mActor->IsVisibleThisFrame();
    mLastSeenTime = isSeen ? BFClockMgr::Get()->GetTime() : mLastSeenTime;
    mLight.Update(GetNode(), mActor->GetRoom(), isSeen);
}

void SimRigidBody::ApplyImpulse(const BFVector3& impulse)
{
    mBody->ApplyImpulse(impulse);
}

void SimRigidBody::Release()
{
    if (mBody && mBody->GetWorld()) {
        mBody->GetWorld()->Remove(mBody.Get());
    }
    mBody = {};
    mLight.Leave();
    if (mActor && BFMapScene::Get()) {
        if (OzeEffectsMgr* const effects = OzeEffectsMgr::Get()) {
            effects->RemoveNodeDecals(GetNode());
        }
        BFMapScene::Get()->DeleteActor(*mActor);
    }
    mActor = nullptr;
    mIsRecyclable = true;
}

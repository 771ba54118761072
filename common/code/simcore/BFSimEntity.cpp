#include "common/code/simcore/BFSimEntity.h"

#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimRoom.h"

BFSimEntity::BFSimEntity(const BFString& name) : mName(name) {}

BFSimEntity::~BFSimEntity()
{
    for (BFSimEntity* const parent : mParents) {
        std::erase(parent->mChildren, this);
    }
    for (BFSimEntity* const child : mChildren) {
        std::erase(child->mParents, this);
    }
    if (mRoom) {
        mRoom->RemoveObject(*this);
    }
    if (mActor && !mIsPlacedByOwner && BFMapScene::Get()) {
        BFMapScene::Get()->DeleteActor(*mActor);
    }
}

BFTransform BFSimEntity::ComputePlace() const
{
    if (!mNode) {
        return {};
    }
    if (mActor && mActor->mKind == Actor::Kind::SharedNode) {
        const BFTransform actor = {mActor->mPosition, mActor->mOrientation.ToMatrix3(), mActor->mScale};
        return mNode->GetLocal() * actor;
    }
    if (mActor && mActor->mKind == Actor::Kind::OwnPlace) {
        mActor->SyncNodeTransform();
    }
    return mNode->GetWorld();
}

const BFTransform& BFSimEntity::GetPlace() const
{
    if (!mIsPlaceKnown) {
        mPlace = ComputePlace();
        mIsPlaceKnown = true;
    }
    return mPlace;
}

BFQuaternion BFSimEntity::GetOrientation() const
{
    return BFQuaternion::FromMatrix(GetPlace().rotation);
}

void BFSimEntity::InvalidateTransform()
{
    mIsPlaceKnown = false;
    for (BFSimEntity* const child : mChildren) {
        child->InvalidateTransform();
    }
}

std::uint16_t BFSimEntity::GetRoomID() const
{
    constexpr std::uint16_t kNoRoom = 0xFFFF;
    return mRoom ? mRoom->GetID() : kNoRoom;
}

void BFSimEntity::SetRoom(BFSimRoom* room)
{
    if (room == mRoom) {
        return;
    }
    if (mRoom) {
        mRoom->RemoveObject(*this);
    }
    mRoom = room;
    if (room) {
        room->AddObject(*this);
    }
    if (mActor && !mIsPlacedByOwner) {
        mActor->SetRoom(room ? room->mRoom : nullptr);
    }
}

void BFSimEntity::AttachChild(BFSimEntity& child)
{
    mChildren.push_back(&child);
    child.mParents.push_back(this);
}

void BFSimEntity::RemoveChild(BFSimEntity& child)
{
    std::erase(mChildren, &child);
    std::erase(child.mParents, this);
}

void BFSimEntity::WorldToPart(std::uint32_t, BFVector3& point, BFVector3& direction) const
{
    point = GetPlace().ToLocalPoint(point);
    direction = GetPlace().ToLocalVector(direction);
}

void BFSimEntity::PartToWorld(std::uint32_t, BFVector3& point, BFVector3& direction) const
{
    point = GetPlace().TransformPoint(point);
    direction = GetPlace().TransformVector(direction);
}

BFSimEntity* BFSimEntity::GetOwner(const PhysCollidable& object)
{
    return static_cast<BFSimEntity*>(object.GetProperty(kOwnerProperty));
}

void BFSimEntity::Own(PhysCollidable& object)
{
    object.SetProperty(kOwnerProperty, this);
}

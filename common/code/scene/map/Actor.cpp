/*
 * Keeps an actor and its room linked and draws the actor's node as mKind demands. A SharedNode
 * gets the actor's place only during Draw, an OwnPlace node holds it from the last
 * SyncNodeTransform, and a WorldNode never gets it.
 */
#include "common/code/scene/map/Actor.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/map/BFMapScene.h"

bool Actor::ReadBin(std::istream& in)
{
    mName.ReadBin(in);
    return bool(in);
}

void Actor::WriteBin(std::ostream& out) const
{
    mName.WriteBin(out);
}

void Actor::SetRoom(BFRoom* room)
{
    // Leaving the old room first keeps the actor in one list at most. The destructor passes null
    // and so also gets here.
    if (mRoom) {
        mRoom->RemoveActor(*this);
    }
    if (room) {
        room->AddActor(*this);
    }
    mRoom = room;
}

const BFString& Actor::GetRoomName() const
{
    // Static, because the function returns a reference.
    static const BFString kNone;
    return mRoom ? mRoom->GetName() : kNone;
}

void Actor::SetNodeLightState(std::uint32_t state)
{
    if (BFGroupNode* group = mNode ? mNode->AsGroup() : nullptr) {
        group->ApplyVisibilityMode(state);
    }
}

void Actor::SyncNodeTransform()
{
    if (mKind == Kind::OwnPlace) {
        mNode->SetLocal(GetPlace());
        mNode->UpdateTransform();
    }
}

BFSphere Actor::GetBoundingSphere() const
{
    const BFSphere& sphere = mNode->GetWorldSphere();
    // A shared node's sphere lacks the actor's place, so it is applied here.
    return mKind == Kind::SharedNode ? GetPlace().TransformSphere(sphere) : sphere;
}

bool Actor::IsVisibleThisFrame() const
{
    return mRoom && mRoom->GetScene().IsInFrame(mSeenPass);
}

void Actor::Draw(BFCamera& camera)
{
    if (mKind != Kind::SharedNode) {
        SyncNodeTransform();
        mNode->Draw(camera, mCategory);
        return;
    }
    // While it is drawn, the shared node moves here, so that its transform is right for all its users.
    const BFTransform own = mNode->GetLocal();
    mNode->SetLocal(own * GetPlace());
    mNode->UpdateTransform();
    mNode->Draw(camera, mCategory);
    mNode->SetLocal(own);
    mNode->UpdateTransform();
}

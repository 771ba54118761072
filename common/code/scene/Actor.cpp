#include "common/code/scene/Actor.h"

#include "common/code/scene/BFRoom.h"

void Actor::SetRoom(BFRoom* room)
{
    if (mRoom) {
        mRoom->RemoveActor(*this);
    }
    if (room) {
        room->AddActor(*this);
    }
    mRoom = room;
}

void Actor::SetNodeLightState(std::uint32_t state)
{
    if (BFGroupNode* group = mNode ? mNode->AsGroup() : nullptr) {
        group->ApplyVisibilityMode(state);
    }
}

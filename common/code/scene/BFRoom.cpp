/*
 * Lets go of a room's actors when it is destroyed, and lists the lights that reach it.
 */
#include "common/code/scene/BFRoom.h"

#include "common/code/scene/Actor.h"
#include "common/code/scene/BFLight.h"

BFRoom::~BFRoom()
{
    // SetRoom takes the actor off mActors, which shortens the list until the loop ends.
    while (!mActors.empty()) {
        mActors.back()->SetRoom(nullptr);
    }
}

void BFRoom::AddLight(BFLight& light, bool isHome)
{
    mLights.push_back(&light);
    // A light can be listed in several rooms but has one home.
    if (isHome) {
        light.mHomeRoom = this;
    }
}

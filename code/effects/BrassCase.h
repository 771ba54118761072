#pragma once

#include "code/effects/ThingLight.h"
#include "common/code/core/BFQuaternion.h"

class Actor;
class BFRoom;

// An empty case ejected by a gun.
class BrassCase {
public:
    struct Launch {
        BFVector3 position, velocity;
        BFQuaternion orientation;
        BFRoom* room;
    };
    void Start(const Launch& launch); // creates its actor on the first call
    void Update(float seconds);
    void Release(); // before the map is destroyed
    bool IsActive() const { return mIsActive; }
    Actor* GetActor() const { return mActor; }

private:
    Actor* mActor = nullptr; // owned by the map
    BFVector3 mVelocity;
    float mAge = 0; // seconds
    bool mIsActive = false;
    ThingLight mLight;
};

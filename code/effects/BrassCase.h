#pragma once

#include "code/effects/ThingLight.h"
#include "common/code/core/BFQuaternion.h"

class Actor;
class BFRoom;

// An empty case that a gun throws out.
class BrassCase {
public:
    struct Launch {
        BFVector3 position, velocity;
        BFQuaternion orientation;
        BFRoom* room;
    };
    void Start(const Launch& launch); // makes its actor for the first time
    void Update(float seconds);
    void Release(); // before the map goes
    bool IsActive() const { return mIsActive; }
    Actor* GetActor() const { return mActor; }

private:
    Actor* mActor = nullptr; // of the map
    BFVector3 mVelocity;
    float mAge = 0; // seconds
    bool mIsActive = false;
    ThingLight mLight;
};

#pragma once

#include "common/code/scene/nodes/BFSceneNode.h"

// The renderer's side of a piece of geometry: its buffers, and how its kind is drawn.
class BFDeviceData {
public:
    explicit BFDeviceData(BFSceneNode& owner);
    virtual ~BFDeviceData();
    BFDeviceData(const BFDeviceData&) = delete;
    BFDeviceData& operator=(const BFDeviceData&) = delete;

    BFSceneNode* GetOwner() const { return mOwner; } // null once it is gone

    virtual void Draw(BFCamera& camera, int category) = 0;
    virtual void DrawQueued(BFCamera& camera, int category) = 0; // with the world matrix of the queue
    virtual void Refresh() = 0;                                  // the material has changed

private:
    friend BFSceneNode; // signs off when it goes first

    BFSceneNode* mOwner;
};

#pragma once

#include "common/code/scene/nodes/BFSceneNode.h"

// The renderer's data for a piece of geometry: its buffers and how to draw them.
class BFDeviceData {
public:
    explicit BFDeviceData(BFSceneNode& owner);
    virtual ~BFDeviceData();
    BFDeviceData(const BFDeviceData&) = delete;
    BFDeviceData& operator=(const BFDeviceData&) = delete;

    BFSceneNode* GetOwner() const { return mOwner; } // null after its destruction

    virtual void Draw(BFCamera& camera, int category) = 0;
    virtual void DrawQueued(BFCamera& camera, int category) = 0; // the draw queue has set the world matrix
    virtual void Refresh() = 0;                                  // call after a change of the material

private:
    friend BFSceneNode; // clears mOwner in its destructor

    BFSceneNode* mOwner;
};

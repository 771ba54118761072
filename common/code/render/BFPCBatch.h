#pragma once

#include "common/code/scene/geometry/BFDeviceData.h"
#include "common/code/scene/geometry/BFGeometry.h"

// The device's triangles for a piece of geometry. Materials draw them.
class BFPCBatch : public BFDeviceData {
public:
    explicit BFPCBatch(BFGeometry& geometry) : BFDeviceData(geometry) {}

    BFGeometry& GetGeometry() const { return static_cast<BFGeometry&>(*GetOwner()); }
    const BFSphere& GetWorldSphere() const;
    bool IsLit() const { return GetGeometry().mIsLitByLights; } // lit by the scene's lights

    virtual int GetVertexFormat() const = 0;
    virtual void DrawTriangles() = 0; // uses the current shaders and states

    void Draw(BFCamera& camera, int category) override;
    void DrawQueued(BFCamera& camera, int category) override { Draw(camera, category); }

protected:
    // Updates the device's copy of changed data. Returns false if there is nothing to draw.
    virtual bool Update(const BFCamera& camera) = 0;
};

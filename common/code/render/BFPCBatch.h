#pragma once

#include "common/code/scene/geometry/BFDeviceData.h"
#include "common/code/scene/geometry/BFGeometry.h"

// What a material draws: triangles on the device, made from a piece of geometry.
class BFPCBatch : public BFDeviceData {
public:
    explicit BFPCBatch(BFGeometry& geometry) : BFDeviceData(geometry) {}

    BFGeometry& GetGeometry() const { return static_cast<BFGeometry&>(*GetOwner()); }
    const BFSphere& GetWorldSphere() const;
    bool IsLit() const { return GetGeometry().mIsLitByLights; } // by the lights of the scene

    virtual int GetVertexFormat() const = 0;
    virtual void DrawTriangles() = 0; // with the shaders and states that are set

    void Draw(BFCamera& camera, int category) override;
    void DrawQueued(BFCamera& camera, int category) override { Draw(camera, category); }

protected:
    // Takes changed data over. False when there is nothing to draw.
    virtual bool Update(const BFCamera& camera) = 0;
};

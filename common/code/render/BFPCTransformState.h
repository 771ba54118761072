#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFMatrix.h"

struct BFView;
namespace gfx {
class Device;
}

// Where the object that is being drawn stands to the eye, the screen and the fog. Vertex shaders have it in
// their registers 4 to 10; draw passes never set these.
class BFPCTransformState {
public:
    explicit BFPCTransformState(gfx::Device& device) : mDevice(device) {}

    void SetView(const BFView& view);
    void SetWorldMatrix(const BFMatrix& world);
    void SetFog(const BFColor& color, float start, float end); // distances in the world
    // Below 0 it draws what lies on a surface before it. The depths of far things lie close together, so the
    // bias counts before they are divided by the distance: everywhere it means the same share of that.
    void SetDepthBias(float bias);

    const BFMatrix& GetWorldMatrix() const { return mWorld; }
    const BFVector3& GetEyePosition() const { return mEye; } // in the space of the object

    // For the registers 0 to 3, as the shaders want them.
    BFMatrix GetEnvironmentMatrix() const;                       // SphereEnv.hlsl
    BFMatrix GetScreenMatrix() const;                            // ScreenMap.hlsl
    BFMatrix GetShadowMatrix(const BFMatrix& toShadowMap) const; // from the world

private:
    void Update();

    gfx::Device& mDevice;
    BFMatrix mWorld, mView, mViewProjection;
    BFVector3 mWorldEye, mEye;
    BFVector4 mToDepth; // without the bias
    float mDepthBias = 0;
    BFColor mFogColor;
    float mFogStart = 0, mFogEnd = 1;
};

// From clip space, -1 to 1 and up, to coordinates in a texture, 0 to 1 and down.
inline constexpr BFMatrix kTextureBias = {
    {0.5f, 0, 0, 0}, {0, -0.5f, 0, 0}, {0, 0, 1, 0}, {0.5f, 0.5f, 0, 1}};

#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFMatrix.h"

struct BFView;
namespace gfx {
class Device;
}

// The transforms and fog of the object being drawn, for vertex shaders in registers 4 to 10. Draw passes must
// not set these registers.
class BFPCTransformState {
public:
    explicit BFPCTransformState(gfx::Device& device) : mDevice(device) {}

    void SetView(const BFView& view);
    void SetWorldMatrix(const BFMatrix& world);
    void SetFog(const BFColor& color, float start, float end); // distances in world space
    // Negative values draw decals in front of their surface. The bias is applied before the perspective
    // division, so that it equals the same fraction of the distance everywhere.
    void SetDepthBias(float bias);

    const BFMatrix& GetWorldMatrix() const { return mWorld; }
    const BFVector3& GetEyePosition() const { return mEye; } // in object space

    // For registers 0 to 3, transposed for the shaders.
    BFMatrix GetEnvironmentMatrix() const;                       // SphereEnv.hlsl
    BFMatrix GetScreenMatrix() const;                            // ScreenMap.hlsl
    BFMatrix GetShadowMatrix(const BFMatrix& toShadowMap) const; // toShadowMap: from world space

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

// From clip space (-1 to 1, y up) to texture coordinates (0 to 1, v down).
inline constexpr BFMatrix kTextureBias = {
    {0.5f, 0, 0, 0}, {0, -0.5f, 0, 0}, {0, 0, 1, 0}, {0.5f, 0.5f, 0, 1}};

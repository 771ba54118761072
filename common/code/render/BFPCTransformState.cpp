#include "common/code/render/BFPCTransformState.h"

#include "common/code/scene/view/BFCamera.h"
#include "platform/graphics/Device.h"

void BFPCTransformState::SetView(const BFView& view)
{
    mView = view.view;
    mViewProjection = view.view * view.projection;
    mWorldEye = view.eye;
    Update();
}

void BFPCTransformState::SetWorldMatrix(const BFMatrix& world)
{
    mWorld = world;
    Update();
}

void BFPCTransformState::SetFog(const BFColor& color, float start, float end)
{
    mFogColor = color;
    mFogStart = start;
    mFogEnd = end;
    Update();
}

void BFPCTransformState::SetDepthBias(float bias)
{
    constexpr int kDepthRegister = 6;
    if (bias != mDepthBias) {
        mDepthBias = bias;
        const BFVector4 toDepth = mToDepth + BFVector4{0, 0, 0, bias};
        mDevice.SetConstants(gfx::Stage::Vertex, kDepthRegister, &toDepth.x, 1);
    }
}

void BFPCTransformState::Update()
{
    constexpr int kFirstRegister = 4;
    mEye = mWorld.Invert().TransformPoint(mWorldEye);
    const float scale = mWorld.r0.XYZ().Length(); // shaders measure distances in object space
    const BFMatrix toClip = (mWorld * mViewProjection).Transpose();
    mToDepth = toClip.r2;
    const BFVector4 registers[] = {toClip.r0,
                                   toClip.r1,
                                   mToDepth + BFVector4{0, 0, 0, mDepthBias},
                                   toClip.r3,
                                   {mEye.x, mEye.y, mEye.z, 1},
                                   {mFogStart / scale, mFogEnd / scale, 0, 0},
                                   {mFogColor.red, mFogColor.green, mFogColor.blue, mFogColor.alpha}};
    mDevice.SetConstants(gfx::Stage::Vertex, kFirstRegister, &registers[0].x, int(std::size(registers)));
}

BFMatrix BFPCTransformState::GetEnvironmentMatrix() const
{
    return (mWorld * mView).Transpose();
}

BFMatrix BFPCTransformState::GetScreenMatrix() const
{
    return (mWorld * mViewProjection * kTextureBias).Transpose();
}

BFMatrix BFPCTransformState::GetShadowMatrix(const BFMatrix& toShadowMap) const
{
    return (mWorld * toShadowMap).Transpose();
}

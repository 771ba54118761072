#pragma once

#include "common/code/core/BFFileSystem.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFDirect3DSurface.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "platform/graphics/DrawingProbe.h"

#include <cmath>

// A grid of darker lines. The texture's centre, which a ball shows to the camera, is plain.
inline BFRef<BFSurface> MakeStripedTexture(BFDirect3DRenderer& renderer, std::uint32_t argb)
{
    constexpr int kSide = 16;
    std::vector<std::uint32_t> pixels(kSide * kSide, argb);
    for (int i = 0; i < kSide * kSide; ++i) {
        if (i % kSide % 5 == 0 || i / kSide % 5 == 0) {
            pixels[std::size_t(i)] = (argb >> 1 & 0x7F7F7F) | (argb & 0xFF000000);
        }
    }
    const BFRef<BFSurface> texture = renderer.GetSurfaceManager().CreateScratchSurface(
        kSide, kSide, BFPerformanceType::Interface, gfx::Format::A8R8G8B8);
    static_cast<BFDirect3DSurface&>(*texture).SetPixels(
        0, 0, {reinterpret_cast<const std::uint8_t*>(pixels.data()), pixels.size() * 4});
    return texture;
}

// Test fixture that draws a ball of radius 1, or a wall behind it, with any shaders. Each drawing has its own
// cell of the image. The camera looks along x from a distance of 4; z is up and -y right.
class MaterialProbe : public testing::Test {
protected:
    static constexpr int kCell = 64, kColumns = 8;
    static constexpr float kWallDistance = 2; // behind the centre of the ball

    MaterialProbe()
    {
        const gfx::Mode mode = {.width = kCell * kColumns, .height = kCell * kColumns};
        EXPECT_TRUE(mRenderer.Initialize(gfx::Device::Open("offscreen", nullptr, mode), mode));
        mDevice = std::make_unique<BFPCDevice>(mRenderer.GetDevice(), mRenderer);
        LookFrom({-4, 0, 0});
        MakeCorners();
        mRenderer.GetDevice().Clear(gfx::ClearTarget | gfx::ClearDepth, 0, 1, 0);
    }

    BFCamera LookFrom(const BFVector3& eye) // looks at the centre of the ball
    {
        BFCamera camera;
        camera.SetLookAt(eye, {}, {0, 0, 1});
        camera.mFieldOfView = 0.6f;
        camera.mAspect = 1;
        camera.mNear = 1;
        camera.mFar = 10;
        camera.UpdateMatrices();
        mDevice->GetTransforms().SetView(camera.GetView());
        return camera;
    }

    BFRef<BFSurface> MakeTexture(std::uint32_t argb) { return MakeStripedTexture(mRenderer, argb); }
    void Bind(int stage, const BFRef<BFSurface>& texture)
    {
        mDevice->SetTexture(stage, texture.Get());
        mDevice->SetFilters(stage, {gfx::Linear, gfx::Linear, gfx::NoFilter});
        mDevice->SetAddress(stage, {gfx::Clamp, gfx::Clamp});
    }

    enum Shape { kBall, kWall };
    void Draw(const BFPCShader& vertices, const BFPCPixelShader& pixels, Shape shape = kBall)
    {
        constexpr int kFormat = 14; // matches Corner and Tangents
        mDevice->SetVertexFormat(vertices, kFormat);
        mDevice->SetPixelShader(pixels);
        gfx::Device& device = mRenderer.GetDevice();
        device.SetStream(0, mCorners.get(), 0, sizeof(Corner));
        device.SetStream(1, mTangents.get(), 0, sizeof(Tangents));
        device.Draw(gfx::Primitive::Triangles, shape == kBall ? 0 : mBallTriangles * 3,
                    shape == kBall ? mBallTriangles : 2);
    }
    void SetCell(int index)
    {
        mRenderer.GetDevice().SetViewport({index % kColumns * kCell, index / kColumns * kCell, kCell, kCell});
    }
    std::uint32_t TakeMiddle(const gfx::Picture& picture, int cell) const
    {
        return picture.At(cell % kColumns * kCell + kCell / 2, cell / kColumns * kCell + kCell / 2);
    }

    BFDirect3DRenderer mRenderer;
    std::unique_ptr<BFPCDevice> mDevice;

private:
    struct Corner {
        BFVector3 place, normal;
        std::uint32_t color;
        float u0, v0, u1, v1;
    };
    struct Tangents {
        BFVector3 tangent, binormal;
    };

    void MakeCorners()
    {
        constexpr int kAround = 32, kDown = 16;
        constexpr std::uint32_t kHalfGrey = 0xFF808080;
        std::vector<Corner> corners;
        std::vector<Tangents> tangents;
        const auto add = [&](const BFVector3& place, const BFVector3& normal, const BFVector3& side, float u,
                             float v) {
            corners.push_back({place, normal, kHalfGrey, u, v, u, v});
            tangents.push_back({side, normal.Cross(side)});
        };
        constexpr std::pair<int, int> kSquare[] = {{0, 0}, {1, 0}, {1, 1}, {0, 0}, {1, 1}, {0, 1}};
        for (int i = 0; i < kAround * kDown; ++i) {
            for (const auto& [x, y] : kSquare) {
                const float u = float(i % kAround + x) / kAround, v = float(i / kAround + y) / kDown;
                const float around = (u - 0.5f) * 2 * kBFPi, down = v * kBFPi;
                const BFVector3 side = {std::sin(around), -std::cos(around), 0};
                const BFVector3 out = {side.y * std::sin(down), -side.x * std::sin(down), std::cos(down)};
                add(out, out, side, u, v);
            }
        }
        mBallTriangles = int(corners.size() / 3);
        for (const auto& [x, y] : kSquare) {
            add({kWallDistance, 4 - 8 * float(x), 4 - 8 * float(y)}, {-1, 0, 0}, {0, -1, 0}, float(x),
                float(y));
        }
        Fill(mCorners, corners);
        Fill(mTangents, tangents);
    }
    template <class T> void Fill(std::unique_ptr<gfx::Buffer>& buffer, const std::vector<T>& items)
    {
        const std::size_t bytes = items.size() * sizeof(T);
        ASSERT_EQ(mRenderer.GetDevice().CreateBuffer(bytes, false, buffer), gfx::Result::Ok);
        std::memcpy(buffer->Lock(0, bytes, gfx::LockMode::Whole), items.data(), bytes);
        buffer->Unlock();
    }

    std::unique_ptr<gfx::Buffer> mCorners, mTangents;
    int mBallTriangles = 0;
};

#include "common/code/render/BFPCLightConstants.h"

#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/nodes/BFProjectorNode.h"
#include "platform/graphics/RecordingDevice.h"

#include <gmock/gmock.h>

namespace {

using testing::FloatNear;

class BFPCLightConstantsTest : public testing::Test {
protected:
    BFPCLightConstantsTest()
    {
        auto opened = std::make_unique<gfx::RecordingDevice>();
        mRecorder = opened.get();
        mRenderer.Initialize(std::move(opened), {.width = 640, .height = 480});
        mDevice = std::make_unique<BFPCDevice>(*mRecorder, mRenderer);
    }

    BFDirect3DRenderer mRenderer;
    gfx::RecordingDevice* mRecorder = nullptr;
    std::unique_ptr<BFPCDevice> mDevice;
};

TEST_F(BFPCLightConstantsTest, PacksTheMostImportantLightsFirst)
{
    constexpr auto A = BFLightNode::kAmbient, D = BFLightNode::kDirectional, P = BFLightNode::kPoint,
                   S = BFLightNode::kSpot, B = BFLightNode::kProjected; // spherical
    const struct {
        std::vector<BFLightNode::Kind> lights;
        int budget;
        std::uint32_t packed;
    } kCases[] = {
        {{}, 9, 0},
        {{A}, 9, 0},
        {{S, P, D}, 9, 0x10101},
        {{S, P, P, D, D}, 9, 0x202}, // 1 + 4 + 4 registers
        {{P, B, S}, 9, 0x10200},
        {{S, S, S}, 12, 0x20000},
        {{D, S, D, S, D}, 12, 0x10003},
    };
    for (const auto& c : kCases) {
        BFLightRegistry registry;
        std::vector<std::unique_ptr<BFLightNode>> lights;
        for (const BFLightNode::Kind kind : c.lights) {
            if (kind == B) {
                auto ball = std::make_unique<BFProjectorNode>();
                ball->mProjection = BFProjectorNode::kSpherical;
                lights.push_back(std::move(ball));
            } else {
                lights.push_back(std::make_unique<BFLightNode>());
                lights.back()->mKind = kind;
            }
            registry.Activate(*lights.back(), 0);
        }
        registry.TransformToModelSpace({});
        EXPECT_EQ(PackDynamicLights(*mDevice, registry, c.budget), c.packed);
    }
}

TEST_F(BFPCLightConstantsTest, LightMatricesProjectIntoTheTexture)
{
    const auto project = [](const BFMatrix& matrix, const BFVector3& point) { // as shaders do
        const BFVector4 t = matrix.Transpose().Transform({point.x, point.y, point.z, 1});
        return BFVector3{t.x / t.w, t.y / t.w, t.w};
    };
    const BFMatrix spot = BuildSpotLightMatrix({0, 0, 5}, {1, 0, 0}, 90, 20);
    const BFMatrix projector = BuildProjectorLightMatrix({0, 0, 5}, {}, 2, 2, 20);
    for (const BFMatrix& matrix : {spot, projector}) {
        const BFVector3 ahead = project(matrix, {10, 0, 5}), left = project(matrix, {10, 5, 5}),
                        corner = project(matrix, {10, -10, 15});
        EXPECT_THAT(ahead.x, FloatNear(0.5f, 1e-5f));
        EXPECT_THAT(ahead.y, FloatNear(0.5f, 1e-5f));
        EXPECT_THAT(ahead.z, FloatNear(10, 1e-4f));
        EXPECT_THAT(left.x, FloatNear(0.25f, 1e-5f));
        EXPECT_THAT(corner.x, FloatNear(1, 1e-5f));
        EXPECT_THAT(corner.y, FloatNear(0, 1e-5f));
    }
}

} // namespace

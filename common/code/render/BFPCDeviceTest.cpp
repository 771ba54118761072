#include "common/code/render/BFPCDevice.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "platform/graphics/RecordingDevice.h"

#include <functional>
#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;
using testing::Pointwise;

class BFPCDeviceTest : public testing::Test {
protected:
    BFPCDeviceTest()
    {
        auto opened = std::make_unique<gfx::RecordingDevice>();
        mRecorder = opened.get();
        mRenderer.Initialize(std::move(opened), {.width = 640, .height = 480});
        mDevice = std::make_unique<BFPCDevice>(*mRecorder, mRenderer);
        mRecorder->calls.clear();
    }
    std::vector<std::string> TakeCalls() { return std::exchange(mRecorder->calls, {}); }

    BFDirect3DRenderer mRenderer;
    gfx::RecordingDevice* mRecorder = nullptr;
    std::unique_ptr<BFPCDevice> mDevice;
};

TEST_F(BFPCDeviceTest, SkipsRedundantStateChanges)
{
    using Device = BFPCDevice;
    const struct {
        const char* name;
        std::function<void(Device&)> act;
        std::vector<std::string> calls;
    } kSteps[] = {
        {"as after a reset", [](Device& d) { d.SetDepth(true, gfx::LessEqual, true, 0); }, {}},
        {"cull", [](Device& d) { d.SetCullMode(gfx::CullClockwise); }, {"Set CullMode 2"}},
        {"swapped in a mirror",
         [](Device& d) {
             d.SetMirrored(true);
             d.SetCullMode(gfx::CullClockwise);
         },
         {"Set CullMode 3"}},
        {"but not none", [](Device& d) { d.SetCullMode(gfx::CullNone); }, {"Set CullMode 1"}},
        {"blend",
         [](Device& d) { d.SetBlend(true, gfx::SrcAlpha, gfx::One); },
         {"Set BlendEnable 1", "Set DestBlend 2"}},
        {"off: factors stay",
         [](Device& d) { d.SetBlend(false, gfx::Zero, gfx::Zero); },
         {"Set BlendEnable 0"}},
        {"depth off: its bias counts",
         [](Device& d) { d.SetDepth(false, gfx::Never, false, 1); },
         {"Set DepthTest 0", "SetConstants Vertex 6 1"}},
        {"the first address always",
         [](Device& d) { d.SetAddress(1, {gfx::Wrap, gfx::Wrap}); },
         {"Set 1 AddressU 1", "Set 1 AddressV 1"}},
        {"then no more", [](Device& d) { d.SetAddress(1, {gfx::Wrap, gfx::Wrap}); }, {}},
        {"anisotropy is limited",
         [](Device& d) {
             d.SetMaxAnisotropy(99);
             d.SetFilters(0, {gfx::Anisotropic, gfx::Linear, gfx::NoFilter});
         },
         {"Set 0 MinFilter 3", "Set 0 MagFilter 2", "Set 0 MaxAnisotropy 16"}},
        {"and given back",
         [](Device& d) { d.SetFilters(0, {gfx::Linear, gfx::Linear, gfx::NoFilter}); },
         {"Set 0 MinFilter 2", "Set 0 MaxAnisotropy 1"}},
    };
    for (const auto& step : kSteps) {
        step.act(*mDevice);
        EXPECT_EQ(TakeCalls(), step.calls) << step.name;
    }
}

TEST_F(BFPCDeviceTest, BindsTexturesOnce)
{
    const auto make = [this] {
        return mRenderer.GetSurfaceManager().CreateScratchSurface(4, 4, BFPerformanceType::Effect);
    };
    const BFRef<BFSurface> plain = make(), thermal = make();
    plain->SetLinkedTexture(thermal);
    const auto bind = [&](const BFRef<BFSurface>& texture) {
        mDevice->SetTexture(0, texture.Get());
        std::vector<std::string> calls = TakeCalls();
        std::erase_if(calls, [](const std::string& call) { return !call.starts_with("SetTexture"); });
        return calls;
    };
    EXPECT_THAT(bind(plain), ElementsAre("SetTexture 0 texture1"));
    EXPECT_THAT(bind(plain), IsEmpty());
    EXPECT_THAT(bind({}), IsEmpty());
    mRenderer.SetAlternateVision(true);
    EXPECT_THAT(bind(plain), ElementsAre("SetTexture 0 texture2"));
    EXPECT_TRUE(mDevice->IsBound(*thermal));
    mDevice->ResetTextureStages();
    TakeCalls();
    EXPECT_THAT(bind(plain), ElementsAre("SetTexture 0 texture2"));
}

TEST_F(BFPCDeviceTest, WritesTransformsToVertexShaderRegisters)
{
    BFCamera camera;
    camera.SetLookAt({-10, 0, 0}, {}, {0, 0, 1});
    camera.mNear = 1;
    camera.mFar = 100;
    camera.UpdateMatrices();
    BFPCTransformState& transforms = mDevice->GetTransforms();
    transforms.SetView(camera.GetView());
    transforms.SetFog({1, 0.5f, 0, 1}, 20, 60);
    transforms.SetWorldMatrix({{2, 0, 0, 0}, {0, 2, 0, 0}, {0, 0, 2, 0}, {10, 0, 0, 1}}); // scaled by 2
    const struct {
        int reg;
        std::array<float, 4> value;
    } kRegisters[] = {{7, {2, 0, 0, 20}},  // clip w: the distance from the eye
                      {8, {-10, 0, 0, 1}}, // the eye's position
                      {9, {10, 30, 0, 0}}, // start and end of the fog
                      {10, {1, 0.5f, 0, 1}}};
    for (const auto& [reg, value] : kRegisters) {
        EXPECT_THAT(mRecorder->GetConstant(gfx::Stage::Vertex, reg), Pointwise(FloatNear(1e-4f), value))
            << reg;
    }
}

TEST(BFPCVertexFormat, ElementsAreTightlyPacked)
{
    const struct {
        int format, size, second;
    } kCases[] = {{0, 24, 0},  {3, 48, 0},  {7, 60, 0},   {8, 52, 0},
                  {9, 40, 12}, {10, 16, 0}, {12, 32, 24}, {15, 52, 24}};
    for (const auto& c : kCases) {
        EXPECT_EQ(GetVertexSize(c.format, 0), c.size) << c.format;
        EXPECT_EQ(GetVertexSize(c.format, 1), c.second) << c.format;
    }
    const std::vector<gfx::Element> people = GetVertexElements(9);
    EXPECT_EQ(people.front().semantic, gfx::Semantic::Normal);
    EXPECT_EQ(people[4].offset, 32);
    EXPECT_EQ(people.back().stream, 1);
}

} // namespace

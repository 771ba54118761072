#include "platform/graphics/DrawingProbe.h"

namespace {

using namespace gfx;
using enum State;

class GLStatesTest : public DrawingTest {};

std::uint32_t Bits(float value)
{
    return std::bit_cast<std::uint32_t>(value);
}

// Draws a quad of one colour at depth 0.5 over a cleared picture.
TEST_F(GLStatesTest, StatesDetermineTheDrawnColour)
{
    constexpr std::uint32_t kBack = 0x40102080;
    constexpr std::uint32_t kQuad = 0x80FF4000;
    constexpr float kDepth = 0.5f;
    constexpr std::uint32_t kStencil = 2;
    const struct {
        const char* name;
        std::vector<std::pair<State, std::uint32_t>> states;
        std::uint32_t argb;
    } kCases[] = {
        {"defaults", {}, kQuad},
        {"blending off", {{SrcBlend, SrcAlpha}, {DestBlend, InvSrcAlpha}}, kQuad},
        {"alpha", {{BlendEnable, 1}, {SrcBlend, SrcAlpha}, {DestBlend, InvSrcAlpha}}, 0x60883040},
        {"additive", {{BlendEnable, 1}, {SrcBlend, One}, {DestBlend, One}}, 0xC0FF6080},
        {"modulate", {{BlendEnable, 1}, {SrcBlend, DestColor}, {DestBlend, Zero}}, 0x20100800},
        {"modulate twice", {{BlendEnable, 1}, {SrcBlend, DestColor}, {DestBlend, SrcColor}}, 0x40201000},
        {"target's alpha", {{BlendEnable, 1}, {SrcBlend, DestAlpha}, {DestBlend, InvDestAlpha}}, 0x504C2860},
        {"both by alpha", {{BlendEnable, 1}, {SrcBlend, BothInvSrcAlpha}}, 0x60873040},
        {"unknown factors", {{BlendEnable, 1}, {SrcBlend, 99}, {DestBlend, Zero}}, kQuad},
        {"green only", {{ColorWrite, 2}}, 0x40104080},
        {"alpha test passes", {{AlphaTest, 1}, {AlphaFunc, GreaterEqual}, {AlphaRef, 128}}, kQuad},
        {"alpha test fails", {{AlphaTest, 1}, {AlphaFunc, Greater}, {AlphaRef, 128}}, kBack},
        {"alpha test equal", {{AlphaTest, 1}, {AlphaFunc, Equal}, {AlphaRef, 128}}, kQuad},
        {"alpha test never", {{AlphaTest, 1}, {AlphaFunc, Never}}, kBack},
        {"fog", {{FogEnable, 1}, {FogColor, 0x0000FF80}}, 0x8040CF60},
        {"equal depth", {{DepthFunc, Equal}}, kQuad},
        {"less depth", {{DepthFunc, Less}}, kBack},
        {"no depth test", {{DepthTest, 0}, {DepthFunc, Never}}, kQuad},
        {"pushed back", {{DepthBias, Bits(0.001f)}}, kBack},
        {"pulled forward", {{DepthBias, Bits(-0.001f)}, {DepthFunc, Less}}, kQuad},
        {"stencil passes", {{StencilTest, 1}, {StencilFunc, Equal}, {StencilRef, 2}}, kQuad},
        {"stencil fails", {{StencilTest, 1}, {StencilFunc, Equal}, {StencilRef, 3}}, kBack},
        {"stencil masked",
         {{StencilTest, 1}, {StencilFunc, Equal}, {StencilRef, 3}, {StencilMask, 2}},
         kQuad},
        {"clockwise culled", {{CullMode, CullClockwise}}, kBack},
        {"others culled", {{CullMode, CullCounterClockwise}}, kQuad},
        {"clipped", {{ClipPlane, 1}}, kBack},
    };
    const auto vertices = MakeShader(R"(
        void main(float4 place : POSITION, float4 color : COLOR0,
                  out float4 outPlace : POSITION, out float4 outColor : COLOR0, out float fog : FOG)
        {
            outPlace = place;
            outColor = color;
            fog = 0.25;
        })",
                                     Stage::Vertex);
    UseShaders(vertices, plainPixels);
    const float kRightHalf[] = {1, 0, 0, 0};
    device->SetClipPlane(kRightHalf);
    const std::pair<State, std::uint32_t> kDefaults[] = {
        {BlendEnable, 0}, {ColorWrite, 15},   {AlphaTest, 0},         {AlphaRef, 0},
        {FogEnable, 0},   {DepthTest, 1},     {DepthFunc, LessEqual}, {DepthBias, 0},
        {StencilTest, 0}, {StencilMask, ~0u}, {ClipPlane, 0},         {CullMode, CullNone},
    };
    for (const auto& c : kCases) {
        for (const auto& [state, value] : kDefaults) {
            device->Set(state, value);
        }
        for (const auto& [state, value] : c.states) {
            device->Set(state, value);
        }
        device->Clear(ClearTarget | ClearDepth | ClearStencil, kBack, kDepth, kStencil);
        DrawQuad(kQuad, {.z = kDepth});
        EXPECT_TRUE(IsNear(TakePixel(16, 32), c.argb)) << c.name;
    }
}

TEST_F(GLStatesTest, OnlyClearIgnoresWriteMasks)
{
    device->Set(StencilTest, 1);
    device->Set(StencilPass, Incr);
    device->Set(StencilDepthFail, Invert);
    DrawQuad();
    DrawQuad();
    device->Set(StencilWriteMask, 0xF0);
    DrawQuad(~0u, {.z = 0.5f}); // behind the others: 2 becomes 0xFD, of which the upper half is written
    std::uint32_t stencil = 0;
    const Rect kPixel{5, 5, 6, 6};
    EXPECT_EQ(device->Read(*device->GetBackDepth(), &kPixel, &stencil, 4, true), Result::Ok);
    EXPECT_EQ(stencil & 255, 0xF2u);

    device->Set(ColorWrite, 0); // a clear ignores all masks
    device->Clear(ClearTarget | ClearStencil, 0xFF336699, 1, 7);
    EXPECT_EQ(device->Read(*device->GetBackDepth(), &kPixel, &stencil, 4, true), Result::Ok);
    EXPECT_EQ(stencil & 255, 7u);
    EXPECT_EQ(TakePixel(), 0xFF336699);
}

// Objects in front of smoke must keep sharp edges, even at an odd pixel.
TEST_F(GLStatesTest, SoftDrawsMatchNormalDraws)
{
    constexpr std::uint32_t kWall = 0xFFFF0000, kSmoke = 0x80FFFFFF;
    constexpr Viewport kWhole = {.width = 64, .height = 64}, kHalf = {.y = 32, .width = 64, .height = 32};
    for (const Viewport& view : {kWhole, kHalf}) { // a split screen draws halves
        device->SetViewport(view);
        Picture pictures[2];
        for (const bool isSoft : {false, true}) {
            device->Set(ColorWrite, 15);
            device->Set(BlendEnable, 0);
            device->Set(DepthWrite, 1);
            device->Clear(ClearTarget | ClearDepth, 0xFF102080, 1, 0);
            DrawQuad(kWall, {.right = 21 / 32.0f - 1, .z = 0.2f});
            device->Set(BlendEnable, 1);
            device->Set(SrcBlend, SrcAlpha);
            device->Set(DestBlend, InvSrcAlpha);
            device->Set(DepthWrite, 0);
            device->Set(ColorWrite, isSoft ? 0 : 7);
            DrawQuad(kSmoke, {.z = 0.5f});
            if (isSoft) {
                device->Set(ColorWrite, 7);
                device->DrawSoftly(Primitive::Triangles, 0, 2);
            }
            pictures[isSoft] = TakePicture(*device, *device->GetBackBuffer());
        }
        EXPECT_EQ(pictures[0].At(20, 40), kWall);
        for (std::size_t i = 0; i < pictures[0].argb.size(); ++i) {
            ASSERT_TRUE(IsNear(pictures[1].argb[i], pictures[0].argb[i])) << i % 64 << ' ' << i / 64;
        }
    }
}

// Pixel centres lie on whole numbers: an area from 8 to 16 covers the pixels 8 to 15.
TEST_F(GLStatesTest, QuadsCoverExactPixels)
{
    device->SetViewport({.x = 10, .y = 20, .width = 32, .height = 16});
    device->Clear(ClearTarget, 0xFF0000FF, 1, 0);
    DrawQuad(0xFFFF0000, {.left = -0.5f, .top = 0.75f, .right = 0, .bottom = 0.25f}); // 8 x 4 pixels
    const Picture picture = TakePicture(*device, *device->GetBackBuffer());
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 64; ++x) {
            const bool quad = x >= 18 && x < 26 && y >= 22 && y < 26;
            const bool cleared = x >= 10 && x < 42 && y >= 20 && y < 36;
            ASSERT_EQ(picture.At(x, y), quad ? 0xFFFF0000 : cleared ? 0xFF0000FF : 0) << x << ", " << y;
        }
    }
}

} // namespace

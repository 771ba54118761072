#include "platform/graphics/DrawingProbe.h"

#include <thread>

namespace {

using namespace gfx;

class GLTargetsTest : public DrawingTest {
protected:
    // Gives every pixel a different colour.
    void FillBackBuffer()
    {
        Picture picture{64, 64, {}};
        for (std::uint32_t i = 0; i < 64 * 64; ++i) {
            picture.argb.push_back(0xFF000000 | i * 4057);
        }
        device->Write(*device->GetBackBuffer(), 0, 0, picture.argb.data(), 64 * 4);
        mFilled = picture;
    }
    Picture mFilled;
    const std::unique_ptr<Shader> mTexturePixels = MakeShader(kTexturePixels, Stage::Pixel);
};

TEST_F(GLTargetsTest, DrawnTexturesAreSampledLikeLoadedOnes)
{
    FillBackBuffer();
    const auto copy = MakeTexture({.width = 64, .height = 64, .target = true});
    device->SetTargets(copy.get(), nullptr);
    device->SetTexture(0, device->GetBackBuffer());
    UseShaders(quadVertices, mTexturePixels);
    constexpr float kHalfTexel = 0.5f / 64;
    DrawQuad(~0u, {.u = kHalfTexel, .v = kHalfTexel});
    EXPECT_EQ(TakePicture(*device, *copy).argb, mFilled.argb);
}

TEST_F(GLTargetsTest, CopiesAndScalesParts)
{
    FillBackBuffer();
    const auto copy = MakeTexture({.width = 32, .height = 32, .target = true});
    const Rect kSource{8, 16, 16, 24}, kTarget{4, 4, 20, 20};
    device->Copy(*device->GetBackBuffer(), &kSource, *copy, &kTarget, Point);
    const Picture picture = TakePicture(*device, *copy);
    EXPECT_EQ(picture.At(4, 4), mFilled.At(8, 16));
    EXPECT_EQ(picture.At(9, 6), mFilled.At(10, 17));
    EXPECT_EQ(picture.At(19, 19), mFilled.At(15, 23));

    std::uint32_t part[2][3] = {}; // the last column must stay unchanged
    const Rect kPart{9, 17, 11, 19};
    EXPECT_EQ(device->Read(*device->GetBackBuffer(), &kPart, part, sizeof part[0], true), Result::Ok);
    EXPECT_EQ(part[0][1], mFilled.At(10, 17));
    EXPECT_EQ(part[1][0], mFilled.At(9, 18));
    EXPECT_EQ(part[0][2], 0u);
    const Rect kOutside{60, 60, 65, 64};
    EXPECT_EQ(device->Read(*device->GetBackBuffer(), &kOutside, part, sizeof part[0], true), Result::Failed);
}

TEST_F(GLTargetsTest, ReadsWithoutWaitingOnceDrawn)
{
    DrawQuad(0xFF00FF00);
    std::uint32_t pixel = 0;
    const Rect kPixel{3, 3, 4, 4};
    Result result = Result::StillDrawing;
    for (int tries = 0; tries < 10000 && result == Result::StillDrawing; ++tries) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        result = device->Read(*device->GetBackBuffer(), &kPixel, &pixel, 4, false);
    }
    EXPECT_EQ(result, Result::Ok);
    EXPECT_EQ(pixel, 0xFF00FF00);
}

// Colour remaps change the picture in place, so each pixel reads its own old value.
TEST_F(GLTargetsTest, ShadersCanReadThePixelTheyOverwrite)
{
    device->Clear(ClearTarget, 0xFF102030, 1, 0);
    const auto doubled = MakeShader(R"(
        sampler2D primaryMap : register(s0);
        float4 main(float3 uvw : TEXCOORD0) : COLOR { return tex2D(primaryMap, uvw.xy) * 2; })",
                                    Stage::Pixel);
    device->SetTexture(0, device->GetBackBuffer());
    UseShaders(quadVertices, doubled);
    for (int i = 0; i < 2; ++i) {
        DrawQuad(~0u, {.u = 0.5f / 64, .v = 0.5f / 64});
    }
    EXPECT_TRUE(IsNear(TakePixel(), 0xFF4080C0));
}

TEST_F(GLTargetsTest, DepthTexturesSeparateLitFromShadowed)
{
    const auto depth = MakeTexture({.format = Format::D24S8, .width = 64, .height = 64, .target = true});
    device->SetTargets(nullptr, depth.get());
    device->Clear(ClearDepth, 0, 1, 0);
    DrawQuad(~0u, {.right = 0, .z = 0.25f});

    device->SetTargets(device->GetBackBuffer(), device->GetBackDepth());
    const auto receiver = MakeShader(R"(
        Texture2D shadowMap : register(t0);
        SamplerComparisonState shadowMapState : register(s0);
        float4 main(float3 uvw : TEXCOORD0) : SV_Target
        {
            return shadowMap.SampleCmpLevelZero(shadowMapState, uvw.xy, 0.5);
        })",
                                     Stage::Pixel);
    device->SetTexture(0, depth.get());
    UseShaders(quadVertices, receiver);
    DrawQuad();
    EXPECT_EQ(TakePixel(16, 32), 0u);
    EXPECT_EQ(TakePixel(48, 32), ~0u);
}

class GLSamplesTest : public DrawingTest {
protected:
    GLSamplesTest() : DrawingTest({.width = 64, .height = 64, .samples = 4}) {}
};

TEST_F(GLSamplesTest, EdgesAreSmoothAndCopiesAreResolved)
{
    ASSERT_TRUE(device->GetCaps().sampleMask & 1 << 4);
    DrawQuad(~0u, {.right = 0}); // ends in the middle of pixel 32
    const std::uint32_t edge = TakePixel(32, 32);
    EXPECT_EQ(TakePixel(31, 32), ~0u);
    EXPECT_EQ(TakePixel(33, 32), 0u);
    EXPECT_TRUE(IsNear(edge, 0x80808080));

    for (const int size : {64, 32}) {
        const auto copy = MakeTexture({.width = size, .height = size, .target = true});
        device->Copy(*device->GetBackBuffer(), nullptr, *copy, nullptr, Linear);
        EXPECT_EQ(TakePicture(*device, *copy).At(size / 4, size / 2), ~0u) << size;
        EXPECT_EQ(TakePicture(*device, *copy).At(size * 3 / 4, size / 2), 0u) << size;
    }

    device->Set(State::DepthTest, 0); // as in menus, which only cover whole pixels
    DrawQuad(0xFF00FF00, {.right = 0});
    EXPECT_EQ(TakePixel(31, 32), 0xFF00FF00);
    EXPECT_EQ(TakePixel(32, 32), edge);
}

} // namespace

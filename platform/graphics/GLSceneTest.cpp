#include "platform/graphics/DrawingProbe.h"

#include <cmath>
#include <numeric>

namespace {

using namespace gfx;

using Vector = std::array<float, 4>;
using Matrix = std::array<Vector, 4>; // for row vectors

Vector Transform(const Vector& v, const Matrix& m)
{
    Vector result{};
    for (std::size_t column = 0; column < 4; ++column) {
        for (std::size_t row = 0; row < 4; ++row) {
            result[column] += v[row] * m[row][column];
        }
    }
    return result;
}
Matrix operator*(const Matrix& a, const Matrix& b)
{
    return {Transform(a[0], b), Transform(a[1], b), Transform(a[2], b), Transform(a[3], b)};
}
float Dot(const Vector& a, const Vector& b)
{
    return std::inner_product(a.begin(), a.end(), b.begin(), 0.0f);
}
Vector operator-(const Vector& a, const Vector& b)
{
    return {a[0] - b[0], a[1] - b[1], a[2] - b[2], a[3] - b[3]};
}
Vector Normalize(const Vector& v)
{
    const float length = std::sqrt(Dot(v, v));
    return {v[0] / length, v[1] / length, v[2] / length, v[3] / length};
}
Vector Cross(const Vector& a, const Vector& b)
{
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0], 0};
}

Matrix Look(const Vector& eye, const Vector& at) // z is up
{
    const Vector z = Normalize(eye - at), x = Normalize(Cross({0, 0, 1, 0}, z)), y = Cross(z, x);
    return {{{x[0], y[0], z[0], 0},
             {x[1], y[1], z[1], 0},
             {x[2], y[2], z[2], 0},
             {-Dot(x, eye), -Dot(y, eye), -Dot(z, eye), 1}}};
}
Matrix Project(float zoom, float aspect, float nearest, float farthest)
{
    const float depth = farthest / (nearest - farthest);
    return {{{zoom / aspect, 0, 0, 0}, {0, zoom, 0, 0}, {0, 0, depth, -1}, {0, 0, nearest * depth, 0}}};
}

constexpr int kWidth = 480, kHeight = 320, kShadowSize = 512;
constexpr Vector kEye{-4, -7, 4, 1}, kSun{6, -4, 10, 1};
constexpr Vector kFog{10, 40, 0, 0}; // start and end
constexpr std::uint32_t kFogColor = 0xFF8CA0B4;
constexpr float kAmbient = 0.25f;

constexpr const char* kVertices = R"(
    float4x4 g_mWVP : register(c4);
    float4 g_CamPos : register(c8);
    float4 g_FogParams : register(c9);
    float4 g_Sun : register(c11);
    float4x4 g_mShadow : register(c12);
    struct Corner { float4 place : POSITION; float3 normal : NORMAL; float4 color : COLOR0; };
    struct Seen
    {
        float4 place : POSITION; float4 color : COLOR0; float4 light : COLOR1; float fog : FOG;
        float2 texel : TEXCOORD0; float4 shadow : TEXCOORD1;
    };
    Seen main(Corner corner)
    {
        Seen seen;
        seen.place = mul(corner.place, g_mWVP);
        seen.color = corner.color;
        seen.light = max(dot(corner.normal, g_Sun.xyz), 0);
        seen.fog = (g_FogParams.y - distance(g_CamPos, corner.place)) / (g_FogParams.y - g_FogParams.x);
        seen.texel = corner.place.xy * 0.5 + 0.25; // boxes end within a check
        seen.shadow = mul(corner.place, g_mShadow);
        return seen;
    })";
constexpr const char* kPixels = R"(
    sampler2D primaryMap : register(s0);
    Texture2D shadowMap : register(t1);
    SamplerComparisonState shadowMapState : register(s1);
    float4 main(float4 color : COLOR0, float4 light : COLOR1, float2 texel : TEXCOORD0, float4 t : TEXCOORD1) : COLOR
    {
        float lit = shadowMap.SampleCmpLevelZero(shadowMapState, t.xy / t.w, t.z / t.w);
        return float4((tex2D(primaryMap, texel) * color * (0.25 + 0.75 * lit * light)).rgb, 1);
    })";

class GLSceneTest : public DrawingTest {
protected:
    struct Corner {
        std::array<float, 3> place, normal;
        std::uint32_t color;
    };
    GLSceneTest() : DrawingTest({.width = kWidth, .height = kHeight}) {}

    void AddBox(const std::array<float, 3>& low, const std::array<float, 3>& high, std::uint32_t color)
    {
        for (std::size_t axis = 0; axis < 3; ++axis) {
            for (const float side : {-1.0f, 1.0f}) {
                std::array<float, 3> normal{};
                normal[axis] = side;
                for (const auto& [u, v] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 0}, {1, 1}, {0, 1}}) {
                    std::array<float, 3> place;
                    place[axis] = side < 0 ? low[axis] : high[axis];
                    place[(axis + 1) % 3] = u ? high[(axis + 1) % 3] : low[(axis + 1) % 3];
                    place[(axis + 2) % 3] = v ? high[(axis + 2) % 3] : low[(axis + 2) % 3];
                    mCorners.push_back({place, normal, color});
                }
            }
        }
    }
    void DrawAll() { device->Draw(Primitive::Triangles, 0, int(mCorners.size() / 3)); }
    void SetMatrix(int reg, const Matrix& m)
    {
        Matrix columns;
        for (std::size_t i = 0; i < 16; ++i) {
            columns[i % 4][i / 4] = m[i / 4][i % 4];
        }
        device->SetConstants(Stage::Vertex, reg, columns[0].data(), 4);
    }

    std::vector<Corner> mCorners;
};

TEST_F(GLSceneTest, LightShadowAndFogAreCombined)
{
    for (int tile = 0; tile < 20 * 24; ++tile) { // small, because light and fog are computed per vertex
        const float x = float(tile % 20 * 2 - 20), y = float(tile / 20 * 2 - 8);
        AddBox({x, y, -1}, {x + 2, y + 2, 0}, 0xFFFFFFFF);
    }
    AddBox({0, 0, 0}, {1, 1, 2}, 0xFFE06040);
    AddBox({-3, 3, 0}, {-1, 5, 1}, 0xFF40A060);
    AddBox({2, 8, 0}, {4, 9, 3}, 0xFF6080E0);
    const Element kElements[] = {{0, 0, ElementType::Float3, Semantic::Position},
                                 {0, 12, ElementType::Float3, Semantic::Normal},
                                 {0, 24, ElementType::PackedColor, Semantic::Color}};
    std::unique_ptr<Declaration> declaration;
    std::unique_ptr<Buffer> buffer;
    const std::size_t bytes = mCorners.size() * sizeof(Corner);
    ASSERT_EQ(device->CreateDeclaration(kElements, declaration), Result::Ok);
    ASSERT_EQ(device->CreateBuffer(bytes, false, buffer), Result::Ok);
    std::memcpy(buffer->Lock(0, 0, LockMode::Whole), mCorners.data(), bytes);
    buffer->Unlock();
    device->SetDeclaration(declaration.get());
    device->SetStream(0, buffer.get(), 0, sizeof(Corner));

    const auto vertices = MakeShader(kVertices, Stage::Vertex);
    const auto pixels = MakeShader(kPixels, Stage::Pixel);
    const auto checks = MakeTexture({.width = 2, .height = 2});
    constexpr std::uint32_t kChecks[] = {0xFFFFFFFF, 0xFFC0C0C0, 0xFFC0C0C0, 0xFFFFFFFF};
    device->Write(*checks, 0, 0, kChecks, 8);

    const Matrix toSun = Look(kSun, {0, 2, 0, 1}) * Project(1.2f, 1, 4, 30);
    const auto shadow =
        MakeTexture({.format = Format::D24S8, .width = kShadowSize, .height = kShadowSize, .target = true});
    device->SetTargets(nullptr, shadow.get());
    device->Clear(ClearDepth, 0, 1, 0);
    UseShaders(vertices, plainPixels);
    SetMatrix(4, toSun);
    device->Set(State::DepthBias, std::bit_cast<std::uint32_t>(0.002f));
    DrawAll();
    device->Set(State::DepthBias, 0);

    const Matrix toScreen =
        Look(kEye, {0, 2, 0.5f, 1}) * Project(1.5f, float(kWidth) / float(kHeight), 0.5f, 100);
    const Vector sunlight = Normalize(kSun - Vector{0, 2, 0, 1});
    constexpr float kHalfTexel = 0.5f / kShadowSize;
    device->SetTargets(device->GetBackBuffer(), device->GetBackDepth());
    device->Clear(ClearTarget | ClearDepth, kFogColor, 1, 0);
    UseShaders(vertices, pixels);
    SetMatrix(4, toScreen);
    SetMatrix(12, toSun * Matrix{{{0.5f, 0, 0, 0},
                                  {0, -0.5f, 0, 0},
                                  {0, 0, 1, 0},
                                  {0.5f + kHalfTexel, 0.5f + kHalfTexel, 0, 1}}});
    device->SetConstants(Stage::Vertex, 8, kEye.data(), 1);
    device->SetConstants(Stage::Vertex, 9, kFog.data(), 1);
    device->SetConstants(Stage::Vertex, 11, sunlight.data(), 1);
    device->SetTexture(0, checks.get());
    device->SetTexture(1, shadow.get());
    device->Set(1, Sampler::AddressU, Clamp);
    device->Set(1, Sampler::AddressV, Clamp);
    device->Set(State::FogEnable, 1);
    device->Set(State::FogColor, kFogColor);
    DrawAll();

    const Picture picture = TakePicture(*device, *device->GetBackBuffer());
    const float sunny = kAmbient + (1 - kAmbient) * sunlight[2];
    const struct {
        const char* name;
        Vector place;
        float color[3];
    } kCases[] = {
        {"sunny floor", {-1, -1, 0, 1}, {sunny, sunny, sunny}},
        {"grey check", {0, -1, 0, 1}, {sunny * 0.753f, sunny * 0.753f, sunny * 0.753f}},
        {"shadow of the red box", {-0.6f, 1.1f, 0, 1}, {kAmbient, kAmbient, kAmbient}},
        {"top of the green box", {-2, 4, 1, 1}, {sunny * 0.251f, sunny * 0.627f, sunny * 0.376f}},
        {"floor in the fog", {-3, 13, 0, 1}, {sunny, sunny, sunny}},
    };
    for (const auto& c : kCases) {
        const Vector seen = Transform(c.place, toScreen);
        const float clear =
            std::min((kFog[1] - std::sqrt(Dot(c.place - kEye, c.place - kEye))) / (kFog[1] - kFog[0]), 1.0f);
        std::uint32_t expected = 0xFF;
        for (int i = 0; i < 3; ++i) {
            const float fog = float(kFogColor >> (16 - 8 * i) & 255);
            expected = expected << 8 | std::uint32_t(c.color[i] * 255 * clear + fog * (1 - clear));
        }
        const auto x = int(std::lround((seen[0] / seen[3] + 1) / 2 * kWidth));
        const auto y = int(std::lround((1 - seen[1] / seen[3]) / 2 * kHeight));
        EXPECT_TRUE(IsNear(picture.At(x, y), expected)) << c.name;
    }
    EXPECT_EQ(picture.At(5, 5), kFogColor);
}

} // namespace

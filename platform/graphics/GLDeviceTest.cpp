#include "platform/graphics/DrawingProbe.h"

#include <SDL2/SDL.h>
#include <epoxy/gl.h>

namespace {

using namespace gfx;

class GLDeviceTest : public DrawingTest {};

TEST_F(GLDeviceTest, StatesAndObjectsSurviveAReset)
{
    const auto texture = MakeTexture({.width = 1, .height = 1});
    constexpr std::uint32_t kTexel = 0xFF123456;
    device->Write(*texture, 0, 0, &kTexel, 4);
    const auto pixels = MakeShader(kTexturePixels, Stage::Pixel);
    UseShaders(quadVertices, pixels);
    device->SetTexture(0, texture.get());

    ASSERT_EQ(device->Reset({.width = 100, .height = 50, .vsync = true}), Result::Ok);
    device->Clear(ClearTarget | ClearDepth, 0, 1, 0);
    DrawQuad();
    EXPECT_EQ(TakePixel(99, 49), kTexel);

    for (const Mode& refused :
         {Mode{.width = 0, .height = 50}, Mode{.width = 64, .height = 64, .samples = 99}}) {
        EXPECT_EQ(device->Reset(refused), Result::Failed);
        EXPECT_EQ(device->GetBackBuffer()->desc.width, 100);
    }
    device->Clear(ClearTarget | ClearDepth, 0, 1, 0);
    DrawQuad();
    EXPECT_EQ(TakePixel(99, 49), kTexel);
}

TEST_F(GLDeviceTest, ObjectsCanBeDestroyedWhileInUse)
{
    const auto pixels = MakeShader(kTexturePixels, Stage::Pixel);
    for (const std::uint32_t texel : {0xFF111111, 0xFF222222}) { // the second often gets the first one's ID
        const auto texture = MakeTexture({.width = 1, .height = 1});
        device->Write(*texture, 0, 0, &texel, 4);
        UseShaders(quadVertices, pixels);
        device->SetTexture(0, texture.get());
        DrawQuad();
        EXPECT_EQ(TakePixel(), texel);
    }
    UseShaders(quadVertices, plainPixels);
    device->SetTargets(MakeTexture({.width = 8, .height = 8, .target = true}).get(), nullptr); // deleted here
    DrawQuad();
    device->SetTargets(device->GetBackBuffer(), device->GetBackDepth());
    device->Clear(ClearTarget, 0, 1, 0);
    corners.reset();
    device->Draw(Primitive::Triangles, 0, 2);
    plainPixels.reset();
    device->Draw(Primitive::Triangles, 0, 2);
    layout.reset();
    device->Draw(Primitive::Triangles, 0, 2);
    EXPECT_EQ(TakePixel(), 0u);
    device.reset(); // before quadVertices, as happens with caches
}

TEST_F(GLDeviceTest, ShadersCalculateWithMatrices)
{
    // By columns: a matrix whose first row is green, and the identity matrix.
    constexpr float kMatrices[8][4] = {{}, {1}, {}, {1}, {1}, {0, 1}, {0, 0, 1}, {0, 0, 0, 1}};
    device->SetConstants(Stage::Pixel, 0, kMatrices[0], 8);
    for (const std::string matrix : {"green * 0.5 + green * 0.5", "mul(green, same)"}) {
        const auto pixels =
            MakeShader("float4x4 green; float4x4 same; float4 main() : COLOR { return (" + matrix + ")[0]; }",
                       Stage::Pixel);
        UseShaders(quadVertices, pixels);
        DrawQuad();
        EXPECT_TRUE(IsNear(TakePixel(), 0xFF00FF00)) << matrix;
    }
}

TEST_F(GLDeviceTest, DamagedShadersAreRefused)
{
    ShaderCode code;
    code.stage = Stage::Pixel;
    code.text = "void main() { x = 1; }";
    std::unique_ptr<Shader> shader;
    const std::string errors =
        TakeErrors([&] { EXPECT_EQ(device->CreateShader(code, shader), Result::Failed); });
    EXPECT_THAT(errors, testing::HasSubstr("[ERROR | GLShader::Create"));
    EXPECT_THAT(errors, testing::HasSubstr("`x' undeclared"));
    EXPECT_FALSE(shader);
}

TEST(GLDevice, ReportsWhyItCannotOpen)
{
    const struct {
        const char* driver;
        Mode mode;
        const char* error;
    } kCases[] = {
        {"paper", {.width = 8, .height = 8}, "there is no graphics driver paper"},
        {"window", {.width = 8, .height = 8}, "no OpenGL in the window"},
        {"offscreen",
         {.width = 8, .height = 8, .samples = 99},
         "no back buffer of 8 x 8 with 99 samples: Failed"},
    };
    for (const auto& c : kCases) {
        EXPECT_THAT(TakeErrors([&] { EXPECT_FALSE(Device::Open(c.driver, nullptr, c.mode)); }),
                    testing::HasSubstr(c.error));
    }
}

TEST(GLDevice, PictureIsScaledToTheWindow)
{
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_VIDEO), 0) << SDL_GetError();
    SDL_Window* window = SDL_CreateWindow("", 0, 0, 80, 40, SDL_WINDOW_OPENGL);
    ASSERT_TRUE(window) << SDL_GetError();
    for (const auto& [width, samples] : {std::pair(40, 0), {40, 4}, {80, 0}}) { // the last isn't scaled
        const auto device =
            Device::Open("window", window, {.width = width, .height = 40, .samples = samples});
        ASSERT_TRUE(device);
        device->Clear(ClearTarget, 0xFF400000, 1, 0);
        device->SetViewport({.width = width, .height = 10});
        device->Clear(ClearTarget, 0xFF004000, 1, 0);
        for (const float gamma : {1.0f, 2.0f}) {
            device->Present(gamma);
            std::array<std::uint32_t, 80 * 40> shown;
            glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
            glReadPixels(0, 0, 80, 40, GL_BGRA, GL_UNSIGNED_BYTE, shown.data()); // bottom row first
            EXPECT_TRUE(IsNear(shown[79 + 39 * 80] | 0xFF000000, gamma == 1 ? 0xFF004000 : 0xFF008000));
            EXPECT_TRUE(IsNear(shown[79 + 20 * 80] | 0xFF000000, gamma == 1 ? 0xFF400000 : 0xFF800000));
        }
        device->Clear(ClearTarget, 0xFFFFFFFF, 1, 0); // Present must not change the viewport
        std::uint32_t pixel[2] = {};
        const Rect kBorder{0, 9, 1, 11};
        EXPECT_EQ(device->Read(*device->GetBackBuffer(), &kBorder, pixel, 4, true), Result::Ok);
        EXPECT_EQ(pixel[0], 0xFFFFFFFF);
        EXPECT_EQ(pixel[1], 0xFF400000);
    }
    SDL_DestroyWindow(window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

} // namespace

/*
 * Measures how quickly the graphics layer handles thousands of small draws in a frame. The set-up
 * compiles two shaders and creates a vertex buffer for 1000 objects. Between draws only the matrix
 * and the lights change, and in the streamed variant the vertices are also copied anew. Each frame
 * ends by reading a pixel back, so that unfinished drawing can't slip out of the measurement.
 */
#include "platform/graphics/Device.h"

#include <array>
#include <benchmark/benchmark.h>
#include <cstdlib>
#include <cstring>
#include <iostream>

namespace {

using namespace gfx;

constexpr int kDraws = 5000;
constexpr int kTriangles = 12;
// Register 0 is the ambient colour, 1 and 2 are the direction and colour of the directional light,
// 3 and 4 the place and colour of the point light. The array in the shader must have the same
// length.
constexpr int kLightRegisters = 5; // ambient, one directional and one point light

// The vertex declaration relies on this layout: the normal begins at byte 12 and the colour at 24,
// and a corner takes 28 bytes.
struct Corner {
    float place[3], normal[3];
    std::uint32_t color;
};
using Object = std::array<Corner, kTriangles * 3>;

// Registers c4 and c11 must match the SetConstants calls in the loop. The vector to the point
// light isn't normalized, so its light falls with the distance: 2 units straight ahead give 2 / 4
// = 0.5.
constexpr const char* kVertices = R"(
    float4x4 g_mWVP : register(c4);
    float4 g_Lights[5] : register(c11);
    struct Corner { float4 place : POSITION; float3 normal : NORMAL; float4 color : COLOR0; };
    struct Seen { float4 place : POSITION; float4 color : COLOR0; };
    Seen main(Corner corner)
    {
        Seen seen;
        seen.place = mul(corner.place, g_mWVP);
        float3 way = g_Lights[3].xyz - corner.place.xyz;
        float3 light = g_Lights[0].xyz + max(dot(corner.normal, -g_Lights[1].xyz), 0) * g_Lights[2].xyz
            + max(dot(corner.normal, way), 0) / dot(way, way) * g_Lights[4].xyz;
        seen.color = corner.color * float4(light, 1);
        return seen;
    })";
constexpr const char* kPixels = "float4 main(float4 color : COLOR0) : COLOR { return color; }";

// Ends the program if the shader can't be made, so callers needn't check the result. The device
// sees the code only after it has compiled.
std::unique_ptr<Shader> MakeShader(Device& device, const char* text, Stage stage)
{
    ShaderCode code;
    std::string messages;
    std::unique_ptr<Shader> shader;
    if (!CompileShader(text, "main", stage, {}, code, messages) ||
        device.CreateShader(code, shader) != Result::Ok) {
        std::cerr << messages;
        std::exit(1);
    }
    return shader;
}

// A frame of small objects, each with its own matrix and lights and, when streamed, new vertices.
void SmallDraws(benchmark::State& state)
{
    const bool streamed = state.range(0) != 0;
    const auto device = Device::Open("offscreen", nullptr, {.width = 1024, .height = 768});
    const auto vertices = MakeShader(*device, kVertices, Stage::Vertex);
    const auto pixels = MakeShader(*device, kPixels, Stage::Pixel);
    const Element kElements[] = {{0, 0, ElementType::Float3, Semantic::Position},
                                 {0, 12, ElementType::Float3, Semantic::Normal},
                                 {0, 24, ElementType::PackedColor, Semantic::Color}};
    std::unique_ptr<Declaration> declaration;
    std::unique_ptr<Buffer> buffer;
    constexpr int kPlaces = 1000;
    device->CreateDeclaration(kElements, declaration);
    device->CreateBuffer(kPlaces * sizeof(Object), true, buffer);
    device->SetDeclaration(declaration.get());
    device->SetStream(0, buffer.get(), 0, sizeof(Corner));
    device->SetShader(Stage::Vertex, vertices.get());
    device->SetShader(Stage::Pixel, pixels.get());
    device->Set(State::CullMode, CullNone);

    Object object;
    for (std::size_t i = 0; i < object.size(); ++i) {
        // Each triangle is a little smaller than the last: triangle 3 has the corners (0.003,
        // 0.003), (0.01, 0.003) and (0.003, 0.01).
        const float step = float(i / 3) * 0.001f;
        object[i] = {{i % 3 == 1 ? 0.01f : step, i % 3 == 2 ? 0.01f : step, 0.5f}, {0, 0, -1}, 0xFFFFFFFF};
    }
    int place = 0;
    // Uses the buffer as a ring. NoOverwrite promises that no pending draw reads the slot, which
    // holds because a slot is written once per round. Back at slot 0, Discard asks for fresh
    // memory, so that earlier draws keep their vertices.
    const auto fill = [&] {
        place = (place + 1) % kPlaces;
        void* memory = buffer->Lock(std::size_t(place) * sizeof object, sizeof object,
                                    place == 0 ? LockMode::Discard : LockMode::NoOverwrite);
        std::memcpy(memory, object.data(), sizeof object);
        buffer->Unlock();
    };
    // Without streaming this is the only copy, and every draw reads slot 1, from vertex 36 on.
    fill();
    float matrix[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
    float lights[kLightRegisters][4] = {
        {0.2f, 0.2f, 0.2f, 1}, {0, 0, 1, 0}, {0.5f, 0.5f, 0.4f, 1}, {0, 0, -1, 0}};
    for (auto _ : state) {
        device->Clear(ClearTarget | ClearDepth, 0, 1, 0);
        for (int i = 0; i < kDraws; ++i) {
            // Spreads the objects over a grid of 100 columns and 50 rows. Object 250 goes to x = 0
            // and y = -0.92.
            matrix[0][3] = float(i % 100) * 0.02f - 1;
            matrix[1][3] = float(i / 100) * 0.04f - 1;
            lights[4][0] = float(i) / kDraws;
            device->SetConstants(Stage::Vertex, 4, matrix[0], 4);
            device->SetConstants(Stage::Vertex, 11, lights[0], kLightRegisters);
            if (streamed) {
                fill();
            }
            device->Draw(Primitive::Triangles, place * kTriangles * 3, kTriangles);
        }
        std::uint32_t pixel = 0; // reading it back waits for the whole frame
        const Rect kPixel{0, 0, 1, 1};
        device->Read(*device->GetBackBuffer(), &kPixel, &pixel, sizeof pixel, true);
        benchmark::DoNotOptimize(pixel);
    }
}
// Real time is reported because waiting for the pixel needn't use this thread's processor time.
BENCHMARK(SmallDraws)->ArgName("streamed")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace

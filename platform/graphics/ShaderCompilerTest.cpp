#include "platform/graphics/Types.h"

#include <gmock/gmock.h>

namespace {

using namespace gfx;

constexpr const char* kLitVertices = R"(
float4x4 g_mWVP : register(c4);
float4 g_Lights[12] : register(c11);
float4x3 g_mBones[23] : register(c24);
static const float kHalf = 0.5;
struct Corner { float4 place : POSITION; float4 color : COLOR0; float4 bones : BLENDINDICES; };
struct Result { float4 place : POSITION; float4 color : COLOR0; float fog : FOG; };
Result Lit(Corner corner)
{
    Result result;
    int4 bones = D3DCOLORtoUBYTE4(corner.bones);
    result.place = mul(float4(mul(corner.place, g_mBones[bones.x]), 1), g_mWVP);
    result.color = corner.color * g_Lights[LIGHTS] * kHalf;
    result.fog = 1;
    return result;
}
)";

std::string List(const ShaderCode& code)
{
    std::string list;
    for (const Constant& constant : code.constants) {
        list +=
            constant.name + " " + std::to_string(constant.reg) + "+" + std::to_string(constant.count) + ", ";
    }
    return list;
}

TEST(ShaderCompiler, ListsConstantsAndInputs)
{
    const struct {
        Stage stage;
        std::string text;
        const char* entry;
        const char* constants;
        int registers;
        std::uint32_t inputs;
    } kCases[] = {
        {Stage::Vertex, kLitVertices, "Lit", "g_mWVP 4+4, g_Lights 11+12, g_mBones 24+69, ", 93, 0x1005},
        {Stage::Pixel,
         R"(sampler2D primaryMap : register(s1); samplerCUBE cubeMap : register(s2);
            Texture2D shadowMap : register(t0); SamplerComparisonState shadowMapState : register(s0);
            half4 tFactor : register(c7);
            half4 main(float4 place : POSITION, float4 t : TEXCOORD1) : COLOR
            {
                return tex2Dproj(primaryMap, t) + texCUBE(cubeMap, t.xyz) * tFactor
                    + shadowMap.SampleCmpLevelZero(shadowMapState, t.xy, t.z);
            })",
         "main", "$primaryMap 1+0, $cubeMap 2+0, $shadowMap 0+0, tFactor 7+1, ", 8, 0x10},
        // An array may overlap constants that the entry point doesn't use; those are left out.
        {Stage::Vertex,
         R"(float4 fog : register(c10); float4 lights [30] : register(c11); float4 bones[2] : register(c24);
            float4 main(float4 p : POSITION) : POSITION { return p * lights[3] + fog; })",
         "main", "fog 10+1, lights 11+30, ", 41, 1},
        // Globals without a register number each get whole registers that are still free.
        {Stage::Vertex,
         R"(float4 first; float4 second : register(c0); float small; float other; float4x4 wide : register(c2);
            float4 main(float4 p : POSITION) : POSITION { return mul(p, wide) + first + second + small + other; })",
         "main", "first 6+1, second 0+1, small 7+1, other 8+1, wide 2+4, ", 9, 1},
    };
    for (const auto& c : kCases) {
        ShaderCode code;
        std::string messages;
        const Macro kMacros[] = {{"LIGHTS", "3"}};
        ASSERT_TRUE(CompileShader(c.text, c.entry, c.stage, kMacros, code, messages)) << messages;
        EXPECT_EQ(List(code), c.constants);
        EXPECT_EQ(code.registers, c.registers);
        EXPECT_EQ(code.inputs, c.inputs);
    }
}

TEST(ShaderCompiler, ReportsErrors)
{
    const struct {
        Stage stage;
        const char* text;
        const char* message;
    } kCases[] = {
        {Stage::Vertex, "float4 main(float4 p : POSITION) : POSITION\n{\n return q;\n}", "ERROR: 0:3: 'q'"},
        {Stage::Vertex, "float4 other(float4 p : POSITION) : POSITION { return p; }",
         "Entry point not found"},
        {Stage::Vertex, "", "Entry point not found"},
        {Stage::Vertex, "\x01\xFF{", "ERROR: 0:1"},
        {Stage::Vertex, "#error no lights\n", "no lights"},
        {Stage::Vertex, "#include \"lights.hlsl\"\n", "lights.hlsl"},
        {Stage::Vertex, "technique T { pass P {} }", "ERROR: 0:1"},
        {Stage::Vertex, "float4 main(float4 p : COLOR7) : POSITION { return p; }", "COLOR7"},
        {Stage::Vertex, "float4 a : register(c256); float4 main() : POSITION { return a; }", "256 registers"},
        {Stage::Pixel, "float4 main(float4 t : TEXCOORD8) : COLOR { return t; }", "TEXCOORD8"},
        {Stage::Pixel, "void main(out float4 a : COLOR0, out float4 b : COLOR1) { a = b = 1; }", "COLOR1"},
        {Stage::Pixel,
         "sampler2D map : register(s8); float4 main(float2 t : TEXCOORD0) : COLOR { return tex2D(map, t); }",
         "there is no texture stage 8"},
    };
    for (const auto& c : kCases) {
        ShaderCode code;
        std::string messages;
        EXPECT_FALSE(CompileShader(c.text, "main", c.stage, {}, code, messages)) << c.text;
        EXPECT_THAT(messages, testing::HasSubstr(c.message)) << c.text;
    }
}

TEST(ShaderCompiler, SurvivesACompilerCrash)
{
    ShaderCode code;
    std::string messages;
    // Each bracket uses some of the compiler's stack, until it overflows.
    const std::string deep = "float4 main() : POSITION { return " + std::string(100'000, '(');
    EXPECT_FALSE(CompileShader(deep, "main", Stage::Vertex, {}, code, messages));
    EXPECT_THAT(messages, testing::HasSubstr("the compiler crashes on this source"));
    EXPECT_TRUE(CompileShader("float4 a; float4 main() : POSITION { return a; }", "main", Stage::Vertex, {},
                              code, messages));
}

} // namespace

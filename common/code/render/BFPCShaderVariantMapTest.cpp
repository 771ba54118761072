#include "common/code/render/BFPCShaderVariantMap.h"

#include "common/code/core/BFFileSystem.h"
#include "platform/graphics/DrawingProbe.h"
#include "platform/graphics/RecordingDevice.h"
#include "platform/os/TestFolder.h"

namespace {

using gfx::TakeErrors;
using testing::AllOf;
using testing::HasSubstr;

// Rejects more than one spot or point light, and encodes the light counts in the shader.
constexpr const char* kPicky = R"(
#if NUM_SPOT_LIGHTS > 1 || NUM_POINT_LIGHTS > 1
#error too many lights
#endif
float4 g_Count : register(c11);
float4 main() : POSITION
{
    return g_Count * NUM_DIR_LIGHTS + NUM_POINT_LIGHTS * 10 + NUM_SPOT_LIGHTS * 100 + FOG_ON * 1000;
})";

class BFPCShaderVariantMapTest : public testing::Test {
protected:
    BFPCShaderVariantMapTest()
    {
        TestFolder::Write("data/picky.hlsl", kPicky);
        BFFileSystem::Get().BuildRoots("data/");
    }

    TestFolder mFolder;
    gfx::RecordingDevice mDevice;
    int mFreed = 0;
    BFPCShaderFactory mFactory{mDevice, [this] { ++mFreed; }};
    BFPCShaderVariantMap mPicky{mFactory, "Picky.hlsl", "main"};
};

TEST_F(BFPCShaderVariantMapTest, DropsLightsUntilTheShaderCompiles)
{
    const struct {
        std::uint32_t lights, equal;
    } kCases[] = {
        {0x30002, 0x10002},             // spot lights are halved first
        {0x10403, 0x10103 & ~0x10000u}, // point lights are halved next
        {0x80000001, 0x80000001},       // fog
        {0x0A, 0x0},                    // counts above 9 become 0
    };
    for (const auto& c : kCases) {
        TakeErrors([&] {
            EXPECT_TRUE(mPicky.Find(c.lights));
            EXPECT_EQ(mPicky.Find(c.lights), mPicky.Find(c.equal)) << std::hex << c.lights;
        });
    }
}

TEST_F(BFPCShaderVariantMapTest, ResolvesIncludes)
{
    TestFolder::Write("data/whole.hlsl", "#include \"Picky.hlsl\"\n#include \"whole.hlsl\"\n");
    TestFolder::Write("data/half.hlsl", "#include \"other.hlsl\"\n");
    BFFileSystem::Get().BuildRoots("data/");
    EXPECT_EQ(BFPCShaderVariantMap(mFactory, "whole.hlsl", "main").Find(0x101), mPicky.Find(0x101));
    BFPCShaderVariantMap half(mFactory, "half.hlsl", "main");
    EXPECT_THAT(TakeErrors([&] { EXPECT_FALSE(half.Find(0)); }), HasSubstr("is missing"));
}

TEST_F(BFPCShaderVariantMapTest, LogsFailuresOnce)
{
    BFPCShaderVariantMap missing(mFactory, "missing.hlsl", "main");
    EXPECT_THAT(TakeErrors([&] { EXPECT_FALSE(missing.Find(0)); }),
                HasSubstr("Failed to compile shader missing.hlsl : file not found.\n"));
    EXPECT_EQ(TakeErrors([&] { EXPECT_FALSE(missing.Find(0)); }), "");
    EXPECT_THAT(TakeErrors([&] { mPicky.PreBuildCommonDynLitVertexShaders(); }),
                AllOf(HasSubstr("too many lights"),
                      HasSubstr("Couldn't build dynamically lit shader Picky.hlsl light combo 513\n")));

    mDevice.results = {gfx::Result::OutOfVideoMemory, gfx::Result::OutOfVideoMemory};
    BFPCShaderVariantMap other(mFactory, "Picky.hlsl", "main");
    EXPECT_THAT(TakeErrors([&] { EXPECT_TRUE(other.Find(0x10103)); }),
                HasSubstr("Still can't create vertex shader after releasing all video surfaces.\n"));
    EXPECT_EQ(mFreed, 1);
}

} // namespace

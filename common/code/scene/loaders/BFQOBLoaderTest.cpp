#include "common/code/scene/loaders/BFQOBLoader.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/geometry/BFPolygonalModel.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "platform/os/TestFolder.h"
#include "tools/makedata/Bytes.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

constexpr std::uint32_t kNone = ~0u;
constexpr std::uint8_t kNo = 0, kYes = 1;
constexpr BFColor kRed = {1, 0, 0, 1}, kGreen = {0, 1, 0, 1}, kBlue = {0, 0, 1, 1};

// Both versions read the same bytes for the highlight, but interpret them differently.
TEST(BFQOBLoader, ReadsOldAndNewMaterials)
{
    const std::string start =
        Bytes(7u, 4u, kRed, kGreen, kBlue, std::uint16_t(20), std::uint16_t(50), kNo, 1u, 0.5f);
    const std::string highlight = Bytes(kBlue, std::uint8_t(2), std::uint8_t(9), 0.25f);
    const std::string materials = Chunk(kMaterialChunk, 6, "old", start + highlight.substr(0, 17)) +
                                  Chunk(kMaterialChunk, 7, "new", start + highlight);
    std::istringstream in(Chunk(kMaterialListChunk, 2, "list", Bytes(2u, materials, 0u)));
    BFQOBLoader loader;
    ASSERT_TRUE(loader.LoadMaterials(in, {}));
    ASSERT_EQ(loader.mMaterials.size(), 2u);
    const BFMaterialProperties &old = loader.mMaterials[0], &recent = loader.mMaterials[1];
    EXPECT_THAT(old.mColours, ElementsAre(kGreen, BFColor(), kBlue, BFColor{0, 0, 0, 0}));
    EXPECT_EQ(old.mSpecularPower, 0);
    EXPECT_EQ(recent.mSpecularPower, 20);
    EXPECT_EQ(recent.mMirrorBlend, 0.5f);
    EXPECT_THAT(old.mHighlight.bytes, ElementsAre(0, 1, 16));
    EXPECT_EQ(old.mHighlight.strength, 0.17f);
    EXPECT_THAT(recent.mHighlight.bytes, ElementsAre(0, 2, 9));
    EXPECT_EQ(recent.mHighlight.strength, 0.25f);
    EXPECT_EQ(recent.mHighlight.colour, 0xFF0000FFu);
}

TEST(BFQOBLoader, ReadsOldAndNewTextures)
{
    const std::string start = Bytes(kNo, BFString("Map\\Wall.bfb"), 7u, 9u, 0.0f);
    const std::string textures =
        Chunk(kTextureChunk, 4, "old", start + Bytes(kNo, kNo)) +
        Chunk(kTextureChunk, 6, "new",
              start + Bytes(2.0f, kYes, std::array<float, 6>{1, 2, 3, 4, 5, 6}, kNo));
    std::istringstream in(Chunk(kMaterialListChunk, 2, "list", Bytes(0u, 2u, textures)));
    BFQOBLoader loader;
    loader.mLoadsTextures = false;
    ASSERT_TRUE(loader.LoadMaterials(in, {}));
    const BFTextureRecord &old = loader.mTextures[0], &recent = loader.mTextures[1];
    EXPECT_EQ(old.mName, "map/wall.bfb");
    EXPECT_EQ(old.mVariant, 1u);
    EXPECT_EQ(recent.mVariant, 7u);
    EXPECT_EQ(recent.mAddress, 3u);
    EXPECT_EQ(old.mStrength, 1);
    EXPECT_EQ(recent.mStrength, 2);
    ASSERT_TRUE(recent.mDistortion);
    EXPECT_EQ(recent.mDistortion->offset, 6);
}

// A triangle in the format of each version. Its corners are the last three of four positions.
struct Form {
    std::uint32_t version;
    BFModelNode::Code code;
};

std::string MakeTriangle(const Form& form)
{
    const std::uint32_t v = form.version;
    const std::vector<BFVector3> positions = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    const std::array<std::uint16_t, 3> links = {1, 2, 3}, corners = {0, 1, 2};
    const bool isStripped = form.code == BFModelNode::kStripped;
    const std::string kind = v >= 23 ? Bytes(isStripped ? '=' + 0u : '<' + 0u) : v >= 16 ? Bytes(kNo) : "";
    std::string body = kind + Bytes(std::array<std::uint8_t, 9>{}, kNo, kYes, CountedBytes(positions), 1u);
    body += v >= 15 ? Bytes(isStripped ? '=' + 0u : '<' + 0u) : "";
    body +=
        Bytes(kYes, kNo, kNo, std::vector<std::uint32_t>{kNone, 0, kNone, kNone, kNone, kNone, kNone, kNone});
    body += Bytes(std::vector<std::uint32_t>(v >= 12 ? 4 : 0, kNone), std::vector<std::uint32_t>(v >= 21, 0));
    const BFPlane plane(positions[1], positions[2], positions[3]);
    if (isStripped) {
        body +=
            Bytes(std::vector<std::uint32_t>(v <= 19, 0), 1u, 1u, 3u, plane, 0u, 1u, 2u, std::uint16_t(3));
        body += Bytes(std::array<std::uint8_t, 3>{}, corners, 3u, 0u, links);
    } else {
        body += Bytes(0u, 1u, plane,
                      std::vector<std::uint16_t>(links.begin(), v <= 16 ? links.end() : links.begin()),
                      corners, 3u, 0u);
        body += Bytes(std::vector<std::uint16_t>(links.begin(), v <= 16 ? links.begin() : links.end()));
    }
    body += Bytes(std::array<BFVector3, 3>{});
    body += v >= 21 ? Bytes(std::array{0xFF0000FFu, 0xFF0000FFu, 0xFF0000FFu})
                    : Bytes(std::array{kBlue, kBlue, kBlue});
    body += v >= 24 ? Bytes(kNo) : "";
    return body +
           Bytes(1u, BFString("top"), 2.0f, 0.0f, 0.0f, 0.0f, 2.0f, 0.0f, 0.0f, 0.0f, 2.0f, 0.0f, 0.0f, 1.0f);
}

TEST(BFQOBLoader, ReadsModelsOfAllVersions)
{
    constexpr Form kForms[] = {{14, BFModelNode::kIndexed},  {16, BFModelNode::kIndexed},
                               {18, BFModelNode::kIndexed},  {19, BFModelNode::kStripped},
                               {21, BFModelNode::kStripped}, {22, BFModelNode::kStripped},
                               {23, BFModelNode::kIndexed},  {24, BFModelNode::kStripped}};
    for (const Form& form : kForms) {
        SCOPED_TRACE(form.version);
        const std::string model = Chunk(kModelChunk, form.version, "any", MakeTriangle(form));
        std::istringstream in(Bytes(BFString("BeginModel"),
                                    Chunk(kMaterialListChunk, 2, "list", Bytes(0u, 0u)),
                                    Chunk(kGeometryListChunk, 1, "list", Bytes(1u, model))));
        const BFRef<BFModelNode> loaded = BFQOBLoader().Load(in, {});
        ASSERT_TRUE(loaded);
        EXPECT_EQ(loaded->GetCode(), form.code);
        EXPECT_TRUE(loaded->mCastsShadow);
        EXPECT_EQ(loaded->GetTriangle(0, 0).c, BFVector3(0, 0, 1));
        EXPECT_EQ(loaded->GetSubMesh(0)->Get<kColours>()[2], kBlue);
        EXPECT_EQ(loaded->GetSubMesh(0)->Get<kPackedColours>()[2], 0xFF0000FFu);
        ASSERT_EQ(loaded->GetHelperPoints().size(), 1u);
        EXPECT_EQ(loaded->GetHelperPoints()[0].position, BFVector3(0, 0, 1));
        EXPECT_NEAR(loaded->GetHelperPoints()[0].orientation.w, 1, 0.001);
    }
}

// Draws nothing, but loads textures and records the materials that are requested.
class MaterialProbe : public BFDirect3DRenderer {
public:
    BFRef<BFPCPrimitive> FindOrCreateMaterial(const BFPCMaterialDescEx& desc) override
    {
        mAsked.push_back(desc);
        return BFRef<BFPCPrimitive>::Take(new BFPCPrimitive);
    }

    std::vector<BFPCMaterialDescEx> mAsked;
};

std::string MakeTexture(const BFString& name)
{
    TestFolder::Write("data/" + std::string(name),
                      Bytes(std::array{1, 4, 4, 8, 8, 8, 8}, std::array<int, 16>{}));
    return Chunk(kTextureChunk, 5, name, Bytes(kNo, name, 1u, 0u, 0.5f, std::uint16_t(0)));
}

TEST(BFQOBLoader, RequestsAMaterialForEachPart)
{
    TestFolder folder;
    TestLog log;
    const std::string textures = Bytes(0u, 4u, MakeTexture("wall.bfb"), MakeTexture("light.bfb"),
                                       MakeTexture("relief.bfb"), MakeTexture("other.bfb"));
    BFFileSystem::Get().BuildRoots("data/");
    MaterialProbe renderer;
    const gfx::Mode mode = {.width = 64, .height = 64};
    ASSERT_TRUE(renderer.Initialize(gfx::Device::Open("offscreen", nullptr, mode), mode));
    renderer.SetFeature(BFRenderer::kBumpMaps, true);

    // The first part has a bump map. The second one has a darkmap and is a poster on a wall.
    std::string model = MakeTriangle({23, BFModelNode::kIndexed});
    const std::size_t count = model.find(Bytes(1u, '<' + 0u)), part = count + 4;
    const std::string end = Bytes(1u, BFString("top"));
    std::string first = model.substr(part, model.find(end) - part), second = first;
    const std::string bare = Bytes(std::vector<std::uint32_t>{kNone, 0, kNone, kNone, kNone, kNone});
    first.replace(first.find(bare), bare.size(),
                  Bytes(std::vector<std::uint32_t>{kNone, 1, 0, kNone, kNone, kNone, 2}));
    second.replace(second.find(bare), bare.size(),
                   Bytes(std::vector<std::uint32_t>{kNone, 1, 0, kNone, 1, kNone, kNone}));
    const std::string noFlags = Bytes(kNone, 0u, 0u, 1u), overlay = Bytes(kNone, 8u, 0u, 1u);
    second.replace(second.find(noFlags), noFlags.size(), overlay);
    model = model.substr(0, count) + Bytes(2u) + first + second + model.substr(model.find(end));

    std::istringstream in(
        Bytes(BFString("BeginModel"), Chunk(kMaterialListChunk, 2, "list", textures),
              Chunk(kGeometryListChunk, 1, "list", Bytes(1u, Chunk(kModelChunk, 23, "any", model)))));
    BFQOBLoader loader;
    const BFRef<BFModelNode> loaded = loader.Load(in, {});
    ASSERT_TRUE(loaded);
    ASSERT_EQ(renderer.mAsked.size(), 2u);
    const BFPCMaterialDescEx &relief = renderer.mAsked[0], &painted = renderer.mAsked[1];
    EXPECT_EQ(relief.mTextureFlags, 0u | BFPCMaterialDesc::kPrimary | BFPCMaterialDesc::kNormal);
    EXPECT_EQ(relief.mPrimaryTexture.surface->GetName(), "wall");
    EXPECT_EQ(relief.mPrimaryTexture.variant, 1u);
    EXPECT_EQ(relief.mNormalTexture.surface->GetName(), "relief");
    EXPECT_TRUE(relief.Has(BFPCMaterialDesc::kHasColour));
    EXPECT_EQ(relief.mColor, (BFColor{0.5f, 0.5f, 0.5f, 1}));
    EXPECT_EQ(painted.mTextureFlags, 0u | BFPCMaterialDesc::kPrimary | BFPCMaterialDesc::kDarkmap);
    EXPECT_EQ(painted.mPrimaryTexture.variant, 0u); // the light is in the darkmap
    EXPECT_TRUE(loader.mUsesDarkmap);
    EXPECT_EQ(relief.mDepthBias, 0);
    EXPECT_LT(painted.mDepthBias, 0);
    EXPECT_FALSE(loaded->GetSubMesh(0)->IsBatchedDraw());
    EXPECT_TRUE(loaded->GetSubMesh(1)->IsBatchedDraw()); // drawn after the wall
    EXPECT_THAT(TestLog::Take(), testing::EndsWith("] Texture not used in a model other\n"));
}

} // namespace

#include "common/code/render/BFPCBatch.h"
#include "common/code/render/BFPCMaterial.h"
#include "common/code/render/BFPCShadow.h"
#include "common/code/render/MaterialProbe.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/scene/nodes/BFProjectorNode.h"

#include <map>

namespace {

using Desc = BFPCMaterialDescEx;
using Kind = BFPCKind;

// A ball with the vertices of a skinned person, all attached to one bone.
class SkinnedBall : public BFPCBatch {
public:
    explicit SkinnedBall(BFGeometry& geometry) : BFPCBatch(geometry)
    {
        struct Corner { // vertex format 8
            BFVector3 place, normal;
            std::uint32_t bones;
            BFVector3 weights;
            std::uint32_t colour;
            BFVector2 texture;
        };
        std::vector<BFVector3> places;
        geometry.CollectPositions(places);
        std::vector<Corner> corners;
        for (const BFIndexedFace& face : geometry.Get<kFaces>()) {
            for (const std::uint16_t i : face) {
                corners.push_back({places[i],
                                   geometry.Get<kNormals>()[i],
                                   0,
                                   {1, 0, 0},
                                   ~0u,
                                   geometry.Get<kTextureSets>()[0][i]});
            }
        }
        mTriangles = int(corners.size() / 3);
        const std::size_t bytes = corners.size() * sizeof(Corner);
        mBuffer = BFDirect3DRenderer::Get()->CreateVertexBuffer(bytes, false);
        std::memcpy(mBuffer->Lock(0, bytes, gfx::LockMode::Whole), corners.data(), bytes);
        mBuffer->Unlock();
    }
    int GetVertexFormat() const override { return 8; }
    void DrawTriangles() override
    {
        BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
        const BFVector4 bone[] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
        renderer.GetPCDevice().SetVSVectors(24, bone);
        renderer.GetDevice().SetStream(0, mBuffer.get(), 0, 52);
        renderer.GetDevice().Draw(gfx::Primitive::Triangles, 0, mTriangles);
    }
    void Refresh() override {}

protected:
    bool Update(const BFCamera&) override { return true; }

private:
    std::unique_ptr<gfx::Buffer> mBuffer;
    int mTriangles = 0;
};

// Draws a sheet with a ball for each kind of material.
class BFPCKindsTest : public testing::Test {
protected:
    static constexpr int kCell = 64, kColumns = 8, kRows = 6;

    BFPCKindsTest()
    {
        BFFileSystem::Get().BuildRoots("assets/sample/");
        const gfx::Mode mode = {.width = kCell * kColumns, .height = kCell * kRows};
        EXPECT_TRUE(mRenderer.Initialize(gfx::Device::Open("offscreen", nullptr, mode), mode));
        mCamera.SetLookAt({-4, 0, 0}, {}, {0, 0, 1});
        mCamera.mFieldOfView = 0.6f;
        mCamera.mAspect = 1;
        mCamera.mNear = 1;
        mCamera.mFar = 10;
        mCamera.mCulling = false;
    }

    BFRef<BFPolygonalModelBase> MakeBall(const Kind& kind)
    {
        auto ball = BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase);
        ball->BuildSphere(24, 1);
        BFPolygonalGeometry& part = ball->GetPart(0);
        part.SetTextureSetCount(3);
        for (std::uint32_t i = 0; i < part.GetVertexCount(); ++i) {
            const BFVector3& place = part.GetPosition(i);
            for (std::uint32_t set = 0; set < 3; ++set) {
                part.SetVertexUV(i, {0.5f - place.y / 2, 0.5f - place.z / 2}, set);
            }
        }
        part.SetColor({0.5f, 0.5f, 0.5f, 1});
        ball->UpdateVertexColours();
        ball->ComputeWorldTransform();
        ball->RefreshMaterial();
        if (kind.number == Kind::kSkinnedPrimary || kind.number == Kind::kSkinnedPrimarySpecMask) {
            mSkinned.push_back(std::make_unique<SkinnedBall>(part));
        }
        return ball;
    }

    BFRef<BFSurface> MakeTexture(const BFColor& colour)
    {
        return MakeStripedTexture(mRenderer, colour.ToARGB());
    }

    Desc Describe() // sets all textures at once: each kind must pick its own
    {
        Desc desc;
        for (const auto& [slot, texture] : mTextures) {
            desc.mTextureFlags |= slot;
            desc.GetTexture(slot).surface = texture;
            desc.GetTexture(slot).variant = 1;
            desc.GetTexture(slot).filter = Desc::kLinear;
        }
        desc.mMaterial.mColours[2] = kShine;
        desc.mMaterial.mSpecularPower = 20;
        desc.mMaterial.mSpecularScale = 100;
        desc.SetAlphaTest(mCutsOut, Desc::kGreater, 0);
        desc.mMaterial.mExtra.resize(42); // for water: no waves, a single colour
        for (const std::size_t at : {26, 30}) {
            const std::uint32_t colour = kWater.ToARGB();
            std::memcpy(&desc.mMaterial.mExtra[at], &colour, 4);
        }
        return desc;
    }

    // Draws the material alone, or over a plain textured ball if it is an overlay; then the shadows.
    void DrawKind(const Kind& kind)
    {
        BFPolygonalModelBase& ball = *mBalls[kind.number];
        const BFRef<BFPCPrimitive> material = BFRef<BFPCPrimitive>::Take(new BFPCMaterial(kind, Describe()));
        const bool isOverlay = std::ranges::count(std::array{14, 16, 30, 31, 38}, int(kind.number)) > 0;
        const BFRef<BFPCPrimitive> own =
            isOverlay ? BFRef<BFPCPrimitive>::Take(new BFPCMaterial(*Kind::Find(2), Describe())) : material;
        if (isOverlay) {
            material->SetColor(kTint);
        }
        ball.GetSubMesh(0)->SetMaterial(own.Get());
        const auto x = float(kind.number % kColumns * kCell), y = float(kind.number / kColumns * kCell);
        mCamera.mViewport = {x, x + kCell, y, y + kCell};
        mCamera.UpdateMatrices();
        mCamera.Apply();
        if (isOverlay) {
            ball.Draw(mCamera, 0);
            mRenderer.SetMaterialOverride(material);
        }
        ball.Draw(mCamera, 0);
        if (mShadows && !isOverlay) {
            mRenderer.SetMaterialOverride(mShadows);
            ball.Draw(mCamera, 0);
        }
        mRenderer.ClearMaterialOverride();
    }

    gfx::Picture DrawSheet(std::uint32_t background = 0xFF000000)
    {
        mRenderer.RestoreMainTargets();
        mRenderer.Clear(gfx::ClearTarget | gfx::ClearDepth, background);
        for (const auto& [number, ball] : mBalls) {
            DrawKind(*Kind::Find(number));
        }
        return gfx::TakePicture(mRenderer.GetDevice(), *mRenderer.GetDevice().GetBackBuffer());
    }

    // Renders the shadow map of a small ball that the camera doesn't show.
    void DrawShadowMap(BFLightNode& sun)
    {
        constexpr std::uint32_t kSize = 256;
        BFSurfaceManager& textures = mRenderer.GetSurfaceManager();
        BFPCShadow& shadow = mRenderer.GetShadow();
        const auto makeTarget = [&](gfx::Format format) {
            return textures.GetRenderTarget(kSize, kSize, false, false, BFPerformanceType::Effect, format);
        };
        const BFRef<BFSurface> colours = makeTarget(gfx::Format::A8R8G8B8);
        shadow.map = makeTarget(gfx::Format::D24S8);
        shadow.light.light = &sun;
        shadow.light.diffuse = sun.mDiffuse;
        shadow.light.direction = sun.GetDirection();
        shadow.origin = {5, 0, 0};
        shadow.color = {0.5f, 0.5f, 0.5f, 1};
        ASSERT_TRUE(mRenderer.PrepareTexture(shadow.map.Get(), true));
        ASSERT_TRUE(mRenderer.SetShadowTargets(*colours, shadow.map->GetTexture()));
        mRenderer.Clear(gfx::ClearTarget | gfx::ClearDepth, 0xFFFFFFFF);

        BFCamera view;
        view.SetLookAt({-5, 0, 0}, {}, {0, 0, 1});
        view.mProjection = BFCamera::kOrthographic;
        view.mFieldOfView = 2.5f;
        view.mAspect = 1;
        view.mNear = 0.1f;
        view.mFar = 10;
        view.mViewport = {0, kSize, 0, kSize};
        view.UpdateMatrices();
        view.Apply();
        shadow.toMap = view.GetViewProjection() * kTextureBias;

        const BFRef<BFPolygonalModelBase> ball = MakeBall(*Kind::Find(2));
        ball->SetScale(0.3f);
        ball->SetPosition({-3, 0, 0});
        ball->UpdateTransform();
        ball->GetSubMesh(0)->SetMaterial(
            BFRef<BFPCPrimitive>::Take(new BFPCMaterial(*Kind::Find(2), Describe())).Get());
        mShadows = BFRef<BFPCPrimitive>::Take(new BFPCMaterial(*Kind::Find(Kind::kShadowPass), {}));
        mRenderer.SetMaterialOverride(mShadows); // mode 0 renders the map
        ball->Draw(view, 0);
        mRenderer.ClearMaterialOverride();
    }

    static constexpr BFColor kTint = {0, 1, 0.5f, 1}, kWater = {0, 0.4f, 0.6f, 1},
                             kShine = {0.4f, 0.4f, 0.4f, 1};
    BFDirect3DRenderer mRenderer;
    BFCamera mCamera;
    std::map<std::uint32_t, BFRef<BFSurface>> mTextures = {};
    std::map<int, BFRef<BFPolygonalModelBase>> mBalls = {};
    std::vector<std::unique_ptr<SkinnedBall>> mSkinned;
    BFRef<BFPCPrimitive> mShadows;
    bool mCutsOut = false; // where textures are transparent
};

BFColor operator*(const BFColor& a, const BFColor& b)
{
    return {a.red * b.red, a.green * b.green, a.blue * b.blue, 1};
}

TEST_F(BFPCKindsTest, EveryKindCombinesItsTexturesAndLights)
{
    // Colours of the textures and, in V, of the vertices. Masks have an alpha of 0.5.
    constexpr BFColor P = {0.6f, 0.4f, 0.2f, 1}, D = {0.5f, 0.5f, 0.5f, 1}, E = {0.1f, 0.2f, 0.3f, 1},
                      A = {0, 0.2f, 0.1f, 1}, B = {0.4f, 0.4f, 0, 0.5f}, C = {0.1f, 0, 0.1f, 1}, V = D;
    mTextures = {{Desc::kPrimary, MakeTexture(P)},
                 {Desc::kDarkmap, MakeTexture(D)},
                 {Desc::kSphereEnv, MakeTexture(E)},
                 {Desc::kSpecMask, MakeTexture({1, 1, 1, 0.5f})},
                 {Desc::kNormal, MakeTexture({0.5f, 0.5f, 1, 0.5f})},
                 {Desc::kDistortion, MakeTexture({0.5f, 0.5f, 1, 1})},
                 {Desc::kFirstAux, MakeTexture(A)},
                 {Desc::kFirstBlend, MakeTexture(B)},
                 {Desc::kFirstBlend << 1, MakeTexture(C)}};
    enum Lamps { kNone, kOnPicture, kOnWhite }; // is their light multiplied by the texture?
    struct Case {
        int kind;
        BFColor colour;
        Lamps lamps = kNone;
        float shine = 0; // fraction of a highlight that its mask or light map leaves
        bool inFog = true, inGrey = true;
    };
    const auto kCases = std::to_array<Case>({
        {0, {1, 1, 0, 1}},
        {1, V},
        {2, P * V, kOnPicture},
        {3, D, kOnWhite, 0, false},
        {4, P, kOnPicture},
        {6, E, kOnWhite},
        {7, P * V + E, kOnPicture},
        {8, P + 0.5f * E, kOnPicture, 0.5f},
        {9, P + E, kOnPicture},
        {10, P + 0.5f * E, kOnPicture, 0.25f},
        {14, kTint, kNone, 0, false, false},
        {15, P.Scale(0.5f), kNone, 0, false, false}, // samples the texture's darker border
        {16, P * BFColor{1, 0, 0, 1}, kNone, 0, false},
        {17, P * V + E},
        {18, P, kNone, 1},
        {19, P, kNone, 0.5f},
        {20, P, kOnPicture, 0.5f},
        {21, P, kOnPicture, 0.25f},
        {22, P * V, kOnPicture, 0.5f},
        {23, P, kOnPicture, 0.25f},
        {24, P + 0.5f * A, kOnPicture, 0.5f},
        {25, P + A, kOnPicture},
        {26, P + A, kOnPicture, 0.5f},
        {27, P + 0.5f * A, kOnPicture, 0.25f},
        {28, P + A, kOnPicture},
        {29, P + A, kOnPicture, 0.25f},
        {31, kTint, kNone, 0, false, false},
        {32, {0, 0, 0, 1}},
        {33, 2 * P * V * A, kNone, 0, false},
        {34, (0.5f * P + 0.5f * B) * V},
        {35, B + C, kNone, 0, false},
        {37, P, kNone, 0, false, false},
        {39, kWater},
        {40, (0.5f * P + 0.5f * B) * V + 0.25f * E},
    });
    for (int number = 0; number < Kind::kNumberCount; ++number) {
        if (const Kind* kind = Kind::Find(number)) {
            mBalls[number] = MakeBall(*kind);
        }
    }
    EXPECT_EQ(mBalls.size(), 37u);

    const auto check = [&](const char* name, std::span<const Case> cases, auto expect) {
        const gfx::Picture picture = DrawSheet();
        for (const Case& row : cases) {
            const int x = row.kind % kColumns * kCell + kCell / 2,
                      y = row.kind / kColumns * kCell + kCell / 2;
            EXPECT_TRUE(
                gfx::IsNear(picture.At(x, y) | 0xFF000000, BFColor(expect(row)).ToARGB() | 0xFF000000))
                << name << " kind " << row.kind;
        }
    };
    check("plain", kCases, [](const Case& row) { return row.colour; });

    constexpr BFColor kFog = {0, 0, 1, 1};
    mRenderer.SetFog({.mode = BFDirect3DRenderer::Fog::kLinear, .color = kFog, .start = 2, .end = 4});
    check("fog", kCases,
          [&](const Case& row) { return row.inFog ? 0.5f * row.colour + 0.5f * kFog : row.colour; });
    mRenderer.SetFog({});

    mRenderer.SetAlternateVision(true);
    check("monochrome", kCases, [](const Case& row) {
        const BFColor& c = row.colour;
        const float brightness = 0.3f * c.red + 0.59f * c.green + 0.11f * c.blue;
        return row.inGrey ? BFColor{0.960784f, 1, 0.898039f, 1}.Scale(brightness) : c;
    });
    mRenderer.SetAlternateVision(false);

    auto sun = BFRef<BFLightNode>::Take(new BFLightNode);
    sun->mKind = BFLightNode::kDirectional; // shines along x
    sun->ComputeWorldTransform();
    DrawShadowMap(*sun);
    mShadows->mEffect.mode = 2;
    check("shadow", kCases, [&](const Case& row) {
        return row.kind == 14 || row.kind == 16 || row.kind == 31 ? row.colour : 0.5f * row.colour;
    });
    mShadows = {};

    auto picture = BFRef<BFProjectorNode>::Take(new BFProjectorNode);
    const BFRef<BFSurface> film = MakeTexture({0.4f, 0.2f, 0, 1});
    picture->mTexture = film.Get();
    picture->SetPosition({-4, 0, 0});
    auto clipped = BFRef<BFProjectorNode>::Take(new BFProjectorNode);
    const BFRef<BFSurface> blue = MakeTexture({0, 0, 0.2f, 1});
    clipped->mTexture = blue.Get();
    clipped->mClips = true;
    clipped->SetPosition({-4, 0, 0});
    auto lamp = BFRef<BFProjectorNode>::Take(new BFProjectorNode);
    lamp->mProjection = BFProjectorNode::kSpherical;
    lamp->mWidth = 4;
    lamp->mDiffuse = {0.4f, 0.4f, 0.4f, 1};
    lamp->SetPosition({-2, 0, 0});
    for (BFLightNode* light :
         std::initializer_list<BFLightNode*>{sun.Get(), picture.Get(), clipped.Get(), lamp.Get()}) {
        light->UpdateTransform();
        for (const auto& [number, ball] : mBalls) {
            ball->AddPassEntry(*light, 0);
        }
    }
    mRenderer.SetFeature(BFRenderer::kWorldPixelLights, true);
    const auto addLights = [&](const Case& row) {
        if (row.kind == Kind::kBulletHole) {
            return (P + kShine) * V;
        }
        BFColor colour = row.colour + kShine.Scale(row.shine);
        if (row.lamps != kNone) {
            const BFColor light = BFColor{0.4f, 0.2f, 0, 1} + BFColor{0.3f, 0.3f, 0.3f, 1};
            colour = colour + (row.lamps == kOnPicture ? light * P : light) + BFColor{0, 0, 0.2f, 1};
        }
        return colour;
    };
    check("lights", kCases, addLights);
    mRenderer.SetFeatures(mRenderer.GetFeatures() | 0x100); // in mirrors, too
    mRenderer.SetRenderOptions(false);
    mRenderer.SetBaseMatrix(BFMatrix{{1, 0, 0, 0}, {0, -1, 0, 0}, {0, 0, 1, 0}, {0, 3, 0, 1}});
    mCamera.SetLookAt({-4, 3, 0}, {0, 3, 0}, {0, 0, 1});
    check("lights in a mirror", kCases, addLights);
    mRenderer.SetBaseMatrix({});
    mCamera.SetLookAt({-4, 0, 0}, {}, {0, 0, 1});

    // People and objects lit by the scene's lights. Mode 1 adds the light where no shadow falls.
    mBalls.clear();
    sun->mDiffuse = {0.5f, 0.5f, 0.5f, 1};
    mRenderer.GetShadow().light.diffuse = sun->mDiffuse;
    auto sky = BFRef<BFLightNode>::Take(new BFLightNode);
    sky->mKind = BFLightNode::kAmbient;
    sky->mAmbient = {0.2f, 0.2f, 0.2f, 1};
    for (const int number : {1, 2, 7, 8, 18, 19, 20, 22, 40}) {
        mBalls[number] = MakeBall(*Kind::Find(number));
        mBalls[number]->SetSubMeshFlag25(true);
        mBalls[number]->AddPassEntry(*sun, 0);
        mBalls[number]->AddPassEntry(*sky, 0);
    }
    mRenderer.SetFeature(BFRenderer::kWorldPixelLights, false);
    constexpr BFColor L = {0.7f, 0.7f, 0.7f, 1};
    const auto kLit = std::to_array<Case>({{1, V * L},
                                           {2, P * V * L},
                                           {7, P * V * L + E},
                                           {8, P * V * L + 0.5f * E},
                                           {18, P * L},
                                           {19, P * L},
                                           {20, P * V * L},
                                           {22, P * V * L},
                                           {40, (0.5f * P + 0.5f * B) * V * L + 0.25f * E}});
    check("lit", kLit, [](const Case& c) { return c.colour; });
    mRenderer.SetFeature(BFRenderer::kWorldPixelLights, true);
    mShadows = BFRef<BFPCPrimitive>::Take(new BFPCMaterial(*Kind::Find(Kind::kShadowPass), {}));
    mShadows->mEffect.mode = 1;
    const gfx::Picture sheet = DrawSheet();
    const auto getGreen = [&sheet](int x) {
        return sheet.At(2 * kCell + kCell / 2 + x, kCell / 2) >> 8 & 255;
    };
    EXPECT_GT(getGreen(14), getGreen(0) * 3 / 2); // kind 2: outside and inside the shadow

    // Mode 2 removes the light where a shadow falls.
    mShadows->mEffect.mode = 2;
    for (const float strength : {1.0f, 0.5f}) {
        mRenderer.GetShadow().strength = strength;
        const BFColor left = (1 - strength) * L + strength * sky->mAmbient;
        check("shadow on lit", std::array<Case, 1>{{{2, P * V * left}}},
              [](const Case& c) { return c.colour; });
    }
}

// As in a fence: one sees through its holes, whatever light, shadow and fog is on the rest.
TEST_F(BFPCKindsTest, NothingIsDrawnInHoles)
{
    constexpr std::uint32_t kBehind = 0xFF808080;
    constexpr BFColor kFog = {0, 0, 1, 1};
    for (const std::uint32_t slot : {Desc::kDarkmap, Desc::kSphereEnv, Desc::kSpecMask, Desc::kNormal,
                                     Desc::kDistortion, Desc::kFirstAux}) {
        mTextures[slot] = MakeTexture({0.5f, 0.5f, 1, 1});
    }
    mTextures[Desc::kPrimary] = mTextures[Desc::kDarkmap];
    mCutsOut = true;
    const auto sun = BFRef<BFLightNode>::Take(new BFLightNode);
    sun->mKind = BFLightNode::kDirectional; // shines along x
    sun->ComputeWorldTransform();
    DrawShadowMap(*sun);
    mShadows->mEffect.mode = 2;
    mRenderer.SetFeature(BFRenderer::kWorldPixelLights, true);
    for (const int number : {2, 4, 7, 8, 9, 10, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29}) {
        mBalls[number] = MakeBall(*Kind::Find(number));
        mBalls[number]->AddPassEntry(*sun, 0);
    }
    const auto check = [this](const char* name, std::uint32_t colour) {
        const gfx::Picture picture = DrawSheet(kBehind);
        for (const auto& [number, ball] : mBalls) {
            const int x = number % kColumns * kCell + kCell / 2, y = number / kColumns * kCell + kCell / 2;
            EXPECT_TRUE(gfx::IsNear(picture.At(x, y) | 0xFF000000, colour)) << name << " kind " << number;
        }
    };
    const BFRef<BFSurface> solid = std::exchange(mTextures[Desc::kPrimary], MakeTexture({0.5f, 0.5f, 1, 0}));
    check("hole in light and shadow", kBehind);
    mShadows = {};
    mRenderer.SetFog({.mode = BFDirect3DRenderer::Fog::kLinear, .color = kFog, .start = 1, .end = 2});
    check("hole in fog", kBehind);
    mTextures[Desc::kPrimary] = solid;
    check("the rest in fog", kFog.ToARGB());
}

TEST_F(BFPCKindsTest, SquareSpotsLightARectangle)
{
    constexpr int kShiny = 22, kAside = 4; // kAside: in pixels, within a round spot
    mTextures = {{Desc::kPrimary, MakeTexture({0, 0, 0, 1})}, {Desc::kSpecMask, MakeTexture({1, 1, 1, 1})}};
    mBalls[kShiny] = MakeBall(*Kind::Find(kShiny));
    const auto spot = BFRef<BFLightNode>::Take(new BFLightNode);
    spot->mKind = BFLightNode::kSpot; // shines along x
    spot->mRange = 10;
    spot->SetPosition({-4, 0, 0});
    spot->UpdateTransform();
    mBalls[kShiny]->AddPassEntry(*spot, 0);
    mRenderer.SetFeature(BFRenderer::kWorldPixelLights, true);
    const struct {
        bool isSquare;
        float width, height;
        bool shinesBeside, shinesAbove;
    } kCases[] = {{false, 0, 0, true, true}, {true, 1, 0.05f, true, false}, {true, 0.05f, 1, false, true}};
    for (const auto& c : kCases) {
        spot->mIsSquare = c.isSquare;
        spot->mWidth = c.width;
        spot->mHeight = c.height;
        const gfx::Picture sheet = DrawSheet();
        const auto isLit = [&sheet](int x, int y) {
            return (sheet.At(kShiny % kColumns * kCell + kCell / 2 + x,
                             kShiny / kColumns * kCell + kCell / 2 + y) &
                    255) > 10;
        };
        EXPECT_TRUE(isLit(0, 0));
        EXPECT_EQ(isLit(kAside, 0), c.shinesBeside) << c.width;
        EXPECT_EQ(isLit(0, kAside), c.shinesAbove) << c.width;
    }
}

TEST_F(BFPCKindsTest, WaterDropsShowTheScreenBehindThem)
{
    constexpr int kSide = 16;
    const BFRef<BFSurface> screen = mRenderer.GetSurfaceManager().CreateScratchSurface(
        kSide, kSide, BFPerformanceType::Interface, gfx::Format::A8R8G8B8);
    std::vector<std::uint32_t> pixels(kSide * kSide, 0xFF000000);
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        pixels[i] = i % kSide < kSide / 2 ? 0xFFFFFFFF : 0xFF000000; // the left half is bright
    }
    static_cast<BFDirect3DSurface&>(*screen).SetPixels(
        0, 0, {reinterpret_cast<const std::uint8_t*>(pixels.data()), pixels.size() * 4});
    mTextures = {{Desc::kPrimary, MakeTexture({1, 1, 1, 1})},
                 {Desc::kDistortion, MakeTexture({0.5f, 0.5f, 1, 1})}, // no distortion
                 {Desc::kFirstAux, screen}};
    mBalls[Kind::kWaterDrops] = MakeBall(*Kind::Find(Kind::kWaterDrops));
    const gfx::Picture picture = DrawSheet();
    constexpr int kLeft = Kind::kWaterDrops % kColumns * kCell, kTop = Kind::kWaterDrops / kColumns * kCell;
    EXPECT_TRUE(gfx::IsNear(picture.At(kLeft + kCell / 4, kTop + kCell / 2) | 0xFF000000, 0xFFFFFFFF));
    EXPECT_TRUE(gfx::IsNear(picture.At(kLeft + 3 * kCell / 4, kTop + kCell / 2) | 0xFF000000, 0xFF000000));
}

} // namespace

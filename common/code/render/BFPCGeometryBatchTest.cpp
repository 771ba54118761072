#include "common/code/render/TextureProbe.h"

#include "common/code/render/BFPCMeshBuilder.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/geometry/BFDynamicMesh.h"
#include "common/code/scene/geometry/BFPolygonalModel.h"
#include "common/code/scene/nodes/BFRayBundleNode.h"
#include "common/code/scene/particles/BFParticleMesh.h"

namespace {

using Desc = BFPCMaterialDescEx;

class BFPCGeometryBatchTest : public TextureProbe {
protected:
    BFPCGeometryBatchTest()
    {
        Open();
        mCamera.SetLookAt({-4, 0, 0}, {}, {0, 0, 1});
        mCamera.mFieldOfView = 0.6f;
        mCamera.mAspect = 1;
        mCamera.mNear = 1;
        mCamera.mFar = 10;
        mCamera.mViewport = {0, 64, 0, 64};
        mCamera.UpdateMatrices();
        mRenderer.Clear(gfx::ClearTarget | gfx::ClearDepth, 0xFF000000);
    }
    static void SetMaterial(BFGeometryNode& node, Desc desc)
    {
        desc.mCullMode = Desc::kCullNone;
        node.GetSubMesh(0)->SetMaterial(BFRenderer::Get()->FindOrCreateMaterial(desc).Get());
    }
    gfx::Picture Look()
    {
        return gfx::TakePicture(mRenderer.GetDevice(), *mRenderer.GetDevice().GetBackBuffer());
    }
    gfx::Picture Draw(BFXformObject& node)
    {
        node.UpdateTransform();
        mRenderer.Clear(gfx::ClearTarget | gfx::ClearDepth, 0xFF000000);
        mCamera.Apply();
        node.Draw(mCamera, 2);
        return Look();
    }

    BFCamera mCamera;
};

TEST_F(BFPCGeometryBatchTest, InterfaceImagesAreBlendedInTheirRectangle)
{
    WritePicture("button.bfb", 4, 4, 0x80FF0000);
    Desc desc;
    desc.SetPrimaryTexture(Get("button.bfb"), 1, Desc::kClamp, Desc::kLinear);
    desc.SetBlend(Desc::kSrcAlpha, Desc::kInvSrcAlpha);
    desc.SetDepthState(false, Desc::kDepthAlways, false, 0);
    BFDynamicMesh button;
    button.BuildGrid({0.25f, 0.5f}, {0.75f, 1}, 1, 1, std::array{BFDynamicMesh::TextureArea{}});
    button.GetSubMesh(0)->SetMaterial(mRenderer.FindOrCreateMaterial(desc).Get());
    mRenderer.Clear(gfx::ClearTarget, 0xFF0000FF);
    mRenderer.Begin2DPass();
    button.Draw(mCamera, 3);
    const gfx::Picture picture = Look();
    const struct {
        int x, y;
        bool isInside;
    } kPixels[] = {{16, 32, true}, {47, 63, true}, {15, 40, false}, {48, 40, false}, {30, 31, false}};
    for (const auto& [x, y, isInside] : kPixels) {
        EXPECT_TRUE(gfx::IsNear(picture.At(x, y) | 0xFF000000, isInside ? 0xFF80007F : 0xFF0000FF))
            << x << ' ' << y;
    }
}

TEST_F(BFPCGeometryBatchTest, DrawsParticlesAndSplinters)
{
    constexpr std::uint32_t kRed = 0xFFFF0000;
    // The view is 2.5 wide; each particle is 1 high, in the centre.
    for (std::uint32_t form = 0; form < 4; ++form) {
        BFParticleMesh mesh;
        const auto particles = BFRef<BFParticleGeometry>::Take(new BFParticleGeometry(form));
        mesh.AddSubMesh(particles);
        mesh.SetCulled(false);
        particles->SetVertexCount(2);
        mesh.SetDrawCount(1); // the second particle is dead
        std::ranges::fill(particles->Get<kPackedColours>(), kRed);
        std::ranges::fill(particles->Get<kParticleSpins>(), BFVector3{1, 0, 1});
        std::ranges::fill(particles->Get<kParticleSizes>(), 1.0f);
        std::ranges::fill(particles->Get<kParticleRotations>(), BFMatrix3{{0, 1, 0}, {0, 0, 1}, {1, 0, 0}});
        std::ranges::fill(particles->Get<kParticleVelocities>(), BFVector3{0, 0, 5});
        particles->Get<kPositions>()[1] = {0, 1, 0};
        SetMaterial(mesh, {});
        const gfx::Picture picture = Draw(mesh);
        EXPECT_EQ(picture.At(32, 32), kRed) << form;
        EXPECT_EQ(picture.At(32, 21), kRed) << form;
        EXPECT_EQ(picture.At(32, 16), 0xFF000000) << form;
        EXPECT_EQ(picture.At(6, 32), 0xFF000000) << form;
    }

    BFTriParticleMesh mesh;
    const auto splinter = BFRef<BFTriParticleGeometry>::Take(new BFTriParticleGeometry(3, 1));
    mesh.AddSubMesh(splinter);
    mesh.SetCulled(false);
    mesh.SetDrawCount(1);
    std::ranges::fill(splinter->Get<kPackedColours>(), kRed);
    std::ranges::copy(std::array<BFVector3, 3>{{{0, 0.5f, -0.3f}, {0, -0.5f, -0.3f}, {0, 0, 0.5f}}},
                      splinter->Get<kPositions>().begin());
    splinter->Get<kTriangleCentres>()[0] = {0, 0.5f, 0}; // to the left
    splinter->Get<kParticleRotations>()[0] = {};
    SetMaterial(mesh, {});
    const gfx::Picture picture = Draw(mesh);
    EXPECT_EQ(picture.At(19, 32), kRed);
    EXPECT_EQ(picture.At(45, 32), 0xFF000000);
}

TEST_F(BFPCGeometryBatchTest, NearSmokeHidesFartherParticles)
{
    constexpr std::uint32_t kRed = 0xFFFF0000, kGreen = 0xFF00FF00;
    constexpr float kHuge = 40; // each fills the view
    constexpr std::uint32_t kCount = 30;
    WritePicture("puff.bfb", 4, 4, 0xFFFFFFFF);
    BFParticleMesh mesh;
    const auto particles = BFRef<BFParticleGeometry>::Take(new BFParticleGeometry(0));
    mesh.AddSubMesh(particles);
    mesh.SetCulled(false);
    particles->SetVertexCount(kCount);
    mesh.SetDrawCount(kCount);
    std::ranges::fill(particles->Get<kParticleSpins>(), BFVector3{1, 0, kHuge});
    for (std::uint32_t i = 0; i < kCount; ++i) { // the first one is the nearest
        particles->Get<kPositions>()[i] = {-2 + 0.1f * float(i), 0, 0};
        particles->Get<kPackedColours>()[i] = i == 0 ? kRed : kGreen;
    }
    Desc desc;
    desc.SetPrimaryTexture(Get("puff.bfb"), 1, Desc::kClamp, Desc::kLinear);
    desc.SetBlend(Desc::kSrcAlpha, Desc::kInvSrcAlpha);
    desc.SetDepthState(true, Desc::kDepthLessEqual, false, 0);
    SetMaterial(mesh, desc);
    EXPECT_EQ(Draw(mesh).At(32, 32), kRed);
    EXPECT_LT(BuildMesh(*particles, mCamera).corners.size(), kCount / 2 * 6);

    // In the middle of the smoke: the eye has passed many, and the red one has almost faded.
    for (std::uint32_t i = 0; i < kCount; ++i) {
        particles->Get<kPositions>()[i].x = i == 0 ? -3.399f : i < kCount / 2 ? -3.5f : -2;
    }
    EXPECT_TRUE(gfx::IsNear(Draw(mesh).At(32, 32), kGreen));

    WritePicture("haze.bfb", 4, 4, 0x66FFFFFF); // it takes more of these to hide the rest
    desc.SetPrimaryTexture(Get("haze.bfb"), 1, Desc::kClamp, Desc::kLinear);
    SetMaterial(mesh, desc);
    EXPECT_TRUE(gfx::IsNear(Draw(mesh).At(32, 32), kGreen));

    // With all of them just behind the eye, the player is still in the smoke.
    std::ranges::fill(particles->Get<kPositions>().subspan(1), BFVector3{-3.1f, 0, 0});
    EXPECT_TRUE(gfx::IsNear(Draw(mesh).At(32, 32), kGreen));
}

TEST_F(BFPCGeometryBatchTest, SmokeIsNotCutByTheFloor)
{
    constexpr float kFloor = -0.5f;
    const auto puff = BFRef<BFParticleGeometry>::Take(new BFParticleGeometry(0));
    puff->SetVertexCount(1);
    puff->mDrawCount = 1;
    puff->Get<kPositions>()[0] = {};
    puff->Get<kParticleSpins>()[0] = {1, 0, 2};
    const auto cut = BuildMesh(*puff, mCamera).corners;
    puff->mWalls = {{{0, 0, 1}, -kFloor}, {{0, 0, -1}, -5}}; // the puff is far behind the second one
    const auto whole = BuildMesh(*puff, mCamera).corners;
    for (std::size_t i = 0; i < cut.size(); ++i) {
        EXPECT_GE(whole[i].position.z, kFloor);
        const BFVector4 before = mCamera.ProjectToScreen(cut[i].position);
        const BFVector4 after = mCamera.ProjectToScreen(whole[i].position);
        EXPECT_NEAR(after.x, before.x, 0.01f); // looks the same
        EXPECT_NEAR(after.y, before.y, 0.01f);
    }
}

TEST_F(BFPCGeometryBatchTest, MirrorsShowSmokeBehindTheEye)
{
    constexpr std::uint32_t kRed = 0xFFFF0000, kGreen = 0xFF00FF00;
    WritePicture("puff.bfb", 4, 4, 0xFFFFFFFF);
    BFParticleMesh mesh;
    const auto particles = BFRef<BFParticleGeometry>::Take(new BFParticleGeometry(0));
    mesh.AddSubMesh(particles);
    mesh.SetCulled(false);
    particles->SetVertexCount(2);
    mesh.SetDrawCount(2);
    std::ranges::fill(particles->Get<kParticleSpins>(), BFVector3{1, 0, 4});
    std::ranges::copy(
        std::array<BFVector3, 2>{{{-6, 0, 0}, {-5, 0, 0}}}, // the second is nearer to the mirror
        particles->Get<kPositions>().begin());
    std::ranges::copy(std::array{kGreen, kRed}, particles->Get<kPackedColours>().begin());
    Desc desc;
    desc.SetPrimaryTexture(Get("puff.bfb"), 1, Desc::kClamp, Desc::kLinear);
    desc.SetBlend(Desc::kSrcAlpha, Desc::kInvSrcAlpha);
    desc.SetDepthState(true, Desc::kDepthLessEqual, false, 0);
    SetMaterial(mesh, desc);
    mRenderer.SetBaseMatrix(BFMatrix{{-1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {-2, 0, 0, 1}}); // at x = -1
    EXPECT_EQ(Draw(mesh).At(32, 32), kRed);
    mRenderer.SetBaseMatrix(std::nullopt);
    EXPECT_EQ(Draw(mesh).At(32, 32), 0xFF000000);
}

TEST_F(BFPCGeometryBatchTest, ModelsAreOnlyVisibleFromOutside)
{
    const BFRef<BFPolygonalModelBase> kModels[] = {
        // one has faces, the other strips
        BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase),
        BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModel)};
    for (const BFRef<BFPolygonalModelBase>& model : kModels) {
        for (const float size : {0.5f, 5.0f}) { // the camera is inside the second
            model->BuildCube(size);
            model->SetCulled(false);
            model->GetSubMesh(0)->SetMaterial(mRenderer.FindOrCreateMaterial({}).Get());
            model->SetSubMeshColour(0, {0, 1, 0, 1});
            EXPECT_EQ(Draw(*model).At(32, 32), size < 1 ? 0xFF00FF00 : 0xFF000000);
            mRenderer.SetBaseMatrix(BFMatrix{{1, 0, 0, 0}, {0, -1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}});
            EXPECT_EQ(Draw(*model).At(32, 32), size < 1 ? 0xFF00FF00 : 0xFF000000) << "in a mirror";
            mRenderer.SetBaseMatrix({});
        }
    }
}

TEST_F(BFPCGeometryBatchTest, ShowsChangedColoursAndFades)
{
    BFPolygonalModel box;
    box.BuildCube(0.5f);
    SetMaterial(box, {});
    for (const std::uint32_t colour : {0xFF00FF00, 0xFF0000FF}) {
        BFColor parts;
        parts.SetFromARGB(colour);
        box.SetSubMeshColour(0, parts);
        EXPECT_EQ(Draw(box).At(32, 32), colour);
    }
    mRenderer.SetDrawFade(0.5f);
    EXPECT_TRUE(gfx::IsNear(Draw(box).At(32, 32) | 0xFF000000, 0xFF000080));
    mRenderer.SetDrawFade(1);
}

TEST_F(BFPCGeometryBatchTest, RaysHaveAColourGradient)
{
    BFRayBundleNode rays;
    ASSERT_TRUE(rays.Rebuild(0, {.baseWidth = 1,
                                 .baseDepth = 1,
                                 .topWidth = 1,
                                 .topDepth = 1,
                                 .tiltX = 0,
                                 .tiltY = 0,
                                 .height = 4,
                                 .length = 1,
                                 .lengthNoise = {},
                                 .size = 0.5f,
                                 .sizeNoise = {},
                                 .footNoise = {},
                                 .topNoise = {},
                                 .alpha = 1,
                                 .alphaNoise = {},
                                 .firstColour = 0xFFFF0000,
                                 .secondColour = 0xFF0000FF,
                                 .pattern = BFRayBundleNode::kGrid,
                                 .countX = 1,
                                 .countY = 1}));
    const gfx::Picture picture = Draw(rays);
    EXPECT_TRUE(gfx::IsNear(picture.At(32, 19), 0xFF7F0080)); // half a metre above its foot
    EXPECT_EQ(picture.At(32, 35), 0xFF000000);
}

} // namespace

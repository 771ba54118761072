#include "common/code/scene/map/BFMirror.h"

#include "common/code/render/TextureProbe.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/map/TestMap.h"
#include "common/code/scene/nodes/BFProjectorNode.h"

namespace {

class BFMirrorTest : public TextureProbe {
protected:
    BFMirrorTest()
    {
        Open();
        mRenderer.SetFeatures(BFRenderer::kReflections | 0x7F00); // mirrors show everything
    }
    BFRef<BFPCPrimitive> Share(const BFPCMaterialDescEx& desc)
    {
        return mRenderer.FindOrCreateMaterial(desc);
    }

    // A mirror on the far wall, 5 wide, with a grey texture.
    BFRef<BFPolygonalModelBase> MakeGlass(bool blends)
    {
        const BFRef<BFPolygonalModelBase> model =
            MakePane({{9, 2.5f, 1}, {9, 2.5f, 3}, {9, 7.5f, 3}, {9, 7.5f, 1}}, {-1, 0, 0});
        WritePicture("glass.bfb", 4, 4, 0xFF404040);
        BFPCMaterialDescEx desc;
        desc.SetPrimaryTexture(Get("glass.bfb"), 1, desc.kClamp, desc.kLinear);
        desc.mMaterial.mMirrorKind = 1; // reflects
        desc.mMaterial.mMirrorBlend = 0.5f;
        if (blends) {
            desc.mStateFlags |= desc.kBlends;
            desc.SetBlend(desc.kSrcAlpha, desc.kInvSrcAlpha);
        }
        model->GetSubMesh(0)->SetMaterial(Share(desc).Get());
        model->SetSubMeshColour(0, {1, 1, 1, blends ? 0.5f : 1});
        return model;
    }
    Actor& AddCube(TestMap& map, const BFVector3& position, const BFColor& colour)
    {
        const auto cube = BFRef<BFPolygonalModel>::Take(new BFPolygonalModel);
        cube->BuildCube(1);
        cube->GetSubMesh(0)->SetMaterial(Share({}).Get());
        cube->SetSubMeshColour(0, colour);
        return map.AddActor(0, position, cube);
    }

    // Returns the middle row of the picture, as seen from the middle of the room.
    std::vector<std::uint32_t> Look(TestMap& map)
    {
        BFSceneCamera camera = map.MakeCamera({4, 5, 2}, {6, 5, 2});
        camera.mViewport = {0, 64, 0, 64};
        camera.UpdateMatrices();
        mRenderer.Clear(gfx::ClearTarget | gfx::ClearDepth, 0xFF000000);
        camera.Apply();
        map.scene.BuildSceneImages(camera);
        for (std::size_t left = map.scene.GetImages().size(); left > 0; --left) {
            const std::size_t image = map.scene.NextImageToDraw();
            map.scene.DrawSceneImage(camera, image, false);
            map.scene.DrawMirrorSurfaces(camera, image);
        }
        const gfx::Picture picture =
            gfx::TakePicture(mRenderer.GetDevice(), *mRenderer.GetDevice().GetBackBuffer());
        return {picture.argb.begin() + 64 * 32, picture.argb.begin() + 64 * 33};
    }
};

} // namespace

TEST_F(BFMirrorTest, ReflectsWhatIsBehindTheCamera)
{
    TestMap map{1, 1, 0, {}};
    map.GetRoom(0).GetModel()->GetSubMesh(0)->SetHidden(true);
    AddCube(map, {2, 7, 2}, {1, 0, 0, 1}); // on the left
    const BFRef<BFPolygonalModelBase> glass = MakeGlass(false);
    map.GetRoom(0).AddMirrors(*glass);
    const std::vector<std::uint32_t> row = Look(map);
    const auto isRed = [](std::uint32_t argb) { return gfx::IsNear(argb, 0xFFFF4040); };
    EXPECT_GT(std::count_if(row.begin(), row.begin() + 32, isRed), 2);
    EXPECT_EQ(std::count_if(row.begin() + 32, row.end(), isRed), 0);
}

TEST_F(BFMirrorTest, BlendsReflectionsOverWhatIsBehindTheGlass)
{
    TestMap map{1, 1, 0, {}};
    map.GetRoom(0).GetModel()->GetSubMesh(0)->SetHidden(true);
    AddCube(map, {2, 7, 2}, {1, 0, 0, 1});
    AddCube(map, {10.5f, 6, 2}, {0, 1, 0, 1}); // behind the glass
    const BFRef<BFPolygonalModelBase> glass = MakeGlass(true);
    map.GetRoom(0).AddMirrors(*glass);
    const std::vector<std::uint32_t> row = Look(map);
    EXPECT_TRUE(std::ranges::any_of(row, [](std::uint32_t argb) { // both cubes at once
        return (argb >> 16 & 255) > 200 && (argb >> 8 & 255) > 150 && (argb & 255) < 100;
    }));
}

TEST_F(BFMirrorTest, IsLitByProjectors)
{
    TestMap map{1, 1, 0, {}};
    const BFRef<BFPolygonalModelBase> glass = MakeGlass(false);
    map.GetRoom(0).AddMirrors(*glass);
    const std::uint32_t before = Look(map)[32];
    BFProjectorNode lamp;
    lamp.mKind = BFLightNode::kProjected;
    lamp.mDiffuse = {0, 1, 0, 1};
    lamp.mWidth = lamp.mHeight = 20;
    lamp.SetPosition({6, 5, 2}); // in front of the mirror
    lamp.UpdateTransform();
    glass->AddPassEntry(lamp, 0);
    EXPECT_GT(Look(map)[32] >> 8 & 255, (before >> 8 & 255) + 20);
}

TEST_F(BFMirrorTest, StaysAPlainSurfaceIfThereAreTooManyReflections)
{
    TestMap map{1, 1, 0, {}};
    map.GetRoom(0).GetModel()->GetSubMesh(0)->SetHidden(true);
    for (int i = 0; i < 12; ++i) { // each at another distance
        const BFRef<BFPolygonalModelBase> step = MakeGlass(false);
        const float x = 9 - 0.1f * float(i), y = 2 + 0.5f * float(i);
        step->GetPositions() = {{x, y, 1}, {x, y, 3}, {x, y + 0.6f, 3}, {x, y + 0.6f, 1}};
        step->ComputeLocalSphere();
        step->RefreshNoHook();
        map.GetRoom(0).GetDynamicChildren().AddChild(step);
        map.GetRoom(0).AddMirrors(*step);
    }
    map.GetRoom(0).GetDynamicChildren().UpdateTransform();
    const std::vector<std::uint32_t> row = Look(map);
    EXPECT_EQ(std::ranges::count(row.begin() + 12, row.begin() + 50, 0xFF000000), 0); // holes
}

#include "common/code/scene/map/BFMirror.h"

#include "common/code/render/TextureProbe.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/map/TestMap.h"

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

    // On the far wall, 5 wide.
    BFRef<BFPolygonalModelBase> MakeGlass()
    {
        const BFRef<BFPolygonalModelBase> model =
            MakePane({{9, 2.5f, 1}, {9, 2.5f, 3}, {9, 7.5f, 3}, {9, 7.5f, 1}}, {-1, 0, 0});
        WritePicture("glass.bfb", 4, 4, 0xFF000000);
        BFPCMaterialDescEx desc;
        desc.SetPrimaryTexture(Get("glass.bfb"), 1, desc.kClamp, desc.kLinear);
        desc.mMaterial.mType = 1; // reflects
        model->GetSubMesh(0)->SetMaterial(Share(desc).Get());
        model->SetSubMeshColour(0, {1, 1, 1, 1});
        return model;
    }
};

} // namespace

TEST_F(BFMirrorTest, ShowsWhatStandsBehindTheCamera)
{
    TestMap map{1, 1, 0, {}};
    BFRoom& room = map.GetRoom(0);
    room.GetModel()->GetSubMesh(0)->SetHidden(true);
    const auto post = BFRef<BFPolygonalModel>::Take(new BFPolygonalModel);
    post->BuildCube(1);
    post->GetSubMesh(0)->SetMaterial(Share({}).Get());
    post->SetSubMeshColour(0, {1, 0, 0, 1});
    map.AddActor(0, {2, 7, 2}, post); // on the left
    const BFRef<BFPolygonalModelBase> glass = MakeGlass();
    room.AddMirrors(*glass);

    BFSceneCamera camera = map.MakeCamera({4, 5, 2}, {6, 5, 2});
    camera.mViewport = {0, 64, 0, 64};
    camera.UpdateMatrices();
    mRenderer.Clear(gfx::ClearTarget | gfx::ClearDepth, 0xFF000000);
    camera.Apply();
    map.scene.BuildSceneImages(camera);
    while (const std::size_t image = map.scene.NextImageToDraw()) {
        map.scene.DrawSceneImage(camera, image, false);
        map.scene.DrawMirrorSurfaces(camera, image);
    }
    const gfx::Picture picture =
        gfx::TakePicture(mRenderer.GetDevice(), *mRenderer.GetDevice().GetBackBuffer());
    const auto row = std::span(picture.argb).subspan(64 * 32, 64);
    const auto isRed = [](std::uint32_t argb) { return gfx::IsNear(argb, 0xFFFF0000); };
    EXPECT_GT(std::ranges::count_if(row.first(32), isRed), 2);
    EXPECT_EQ(std::ranges::count_if(row.last(32), isRed), 0);
}

#include "common/code/effects/ProjectedShadowManager.h"

#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/map/TestMap.h"
#include "platform/graphics/DrawingProbe.h"

namespace {

BFRef<BFPolygonalModelBase> MakeFloor(float left, float right, float height)
{
    const BFRef<BFPolygonalModelBase> floor =
        MakePane({{left, 3, height}, {right, 3, height}, {right, 7, height}, {left, 7, height}}, {0, 0, 1});
    floor->GetPart(0).ComputeFacePlanes();
    floor->ComputeLocalSphere();
    floor->UpdateTransform();
    return floor;
}

BFRef<BFGroupNode> MakeThing(const BFRef<BFPolygonalModelBase>& model)
{
    const BFRef<BFGroupNode> node = CreateSceneNode();
    node->AddChild(model);
    node->UpdateTransform();
    return node;
}

TEST(ProjectedShadowManager, DarkensOnlySurfacesBelowTheCaster)
{
    constexpr std::uint32_t kGround = 0xFF808080, kShadow = 0xFF404040;
    const gfx::Mode mode = {.width = 64, .height = 64};
    BFDirect3DRenderer renderer;
    ASSERT_TRUE(renderer.Initialize(gfx::Device::Open("offscreen", nullptr, mode), mode));
    TestMap map(1, 1, 0, {});
    map.GetRoom(0).SetModel(MakeFloor(3, 7, 0));
    map.AddActor(0, {}, MakeThing(MakeFloor(3, 5, 0.5f))); // a table
    const auto box = BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModel);
    box->BuildCube(0.3f);
    box->GetPart(0).SetMaterial(renderer.FindOrCreateMaterial(BFPCMaterialDescEx()).Get());
    box->RefreshMaterial();
    Actor& caster = map.AddActor(0, {5, 5, 0.8f}, MakeThing(box)); // half of it over the edge of the table

    ProjectedShadowManager shadows(0.5f);
    shadows.Request(caster);
    shadows.Update(0);
    const struct {
        const char* name;
        BFVector3 target;
        std::uint32_t expected;
    } kCases[] = {
        {"on the table", {4.85f, 5, 0.5f}, kShadow},
        {"beside it", {5.15f, 5, 0.5f}, kGround},
        {"on the floor beside it", {5.15f, 5, 0}, kShadow},
        {"farther away", {5.15f, 6, 0}, kGround},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        BFSceneCamera camera = map.MakeCamera(c.target + BFVector3{0, -1.5f, 0.7f}, c.target);
        camera.mViewport = {0, 64, 0, 64};
        camera.UpdateMatrices();
        camera.Apply();
        renderer.Clear(gfx::ClearTarget | gfx::ClearDepth, kGround);
        shadows.RenderProjectedShadows();
        gfx::Device& device = renderer.GetDevice();
        EXPECT_TRUE(gfx::IsNear(gfx::TakePicture(device, *device.GetBackBuffer()).At(32, 32) | 0xFF000000,
                                c.expected));
    }
}

} // namespace

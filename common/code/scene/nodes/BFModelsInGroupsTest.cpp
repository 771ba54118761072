#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/scene/nodes/BFFadeGroupNode.h"
#include "common/code/scene/view/BFDrawBatchList.h"
#include "common/code/scene/view/BFSortedDrawQueue.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

using testing::ElementsAre;

// Adds a model with two parts. The first has one triangle, which faces along x.
BFRef<BFModelNode> AddModel(BFGroupNode& group, const char* name)
{
    auto model = BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase);
    model->SetName(name);
    model->GetPositions() = {{0, 0, 0}, {0, 0, 1}, {0, -1, 0}};
    model->AddSubMesh(BFRef<BFGeometry>::Take(new BFPolygonalGeometry(3, 1, 0)));
    model->SetTriangle(0, 0, {0, 1, 2}, {0, 1, 2});
    model->AddSubMesh(model->NewGeometry());
    model->BuildVariants();
    group.AddChild(model);
    return model;
}

BFRef<BFGroupNode> AddGroup(BFGroupNode& group)
{
    auto child = CreateSceneNode();
    group.AddChild(child);
    return child;
}

} // namespace

TEST(BFGroupNode, FindsModelsAndHelperPoints)
{
    BFGroupNode root;
    const BFRef<BFGroupNode> first = AddGroup(root), second = AddGroup(root);
    const BFRef<BFModelNode> bare = AddModel(*first, "wheel"), gun = AddModel(*second, "gun");
    gun->GetHelperPoints() = {{"Muzzle_1", {1, 0, 0}}, {"Muzzle_2", {2, 0, 0}}, {"Grip", {3, 0, 0}}};

    EXPECT_EQ(root.FindHelperPoint("GRIP", true), &gun->GetHelperPoints()[2]);
    EXPECT_EQ(root.FindHelperPoint("Grip", false), nullptr);
    std::vector<BFHelperPoint*> muzzles;
    root.CollectHelperPoints("Muzzle", muzzles, true);
    EXPECT_THAT(muzzles, ElementsAre(&gun->GetHelperPoints()[0], &gun->GetHelperPoints()[1]));
    EXPECT_EQ(root.FindModelByPrefix("gu"), gun.Get());
    EXPECT_EQ(root.FindBySerial(gun->GetSubMesh(1)->GetSerial()), gun->GetSubMesh(1));

    root.ApplyVisibilityMode(1);
    EXPECT_TRUE(bare->AreVariantsActive() && gun->AreVariantsActive());
    root.ApplyVisibilityMode(1);
    EXPECT_TRUE(bare->AreVariantsActive() && gun->AreVariantsActive());

    EXPECT_EQ(root.DetachFirstModel(true).Get(), bare.Get());
    EXPECT_EQ(root.FindFirstModel(true), gun.Get());
}

TEST(BFFadeGroupNode, BecomesMoreOpaqueWithDistance)
{
    TestRenderer renderer;
    BFSortedDrawQueue queue;
    BFDrawBatchList list;
    BFCamera camera;
    camera.SetDrawQueue(&queue);
    camera.SetBatchList(&list);
    camera.mSortedDraw = true;
    BFFadeGroupNode group;
    const BFRef<BFModelNode> card = AddModel(group, "glow");
    group.UpdateTransform();
    const std::span<std::uint32_t> colours = card->GetSubMesh(0)->Get<kPackedColours>();
    constexpr std::uint32_t kUntouched = 0x12345678;
    const struct {
        float distance;
        std::uint32_t colour;
    } kCases[] = {{-5, kUntouched}, {0.5f, 0xFFFFFF}, {1, 0xFFFFFF},
                  {6, 0x40FFFFFF},  {11, 0x80FFFFFF}, {50, 0x80FFFFFF}};
    for (const auto& c : kCases) {
        camera.mEye = {c.distance, 0, 0};
        camera.UpdateMatrices();
        colours[0] = kUntouched;
        list.Reset();
        group.Draw(camera, 0);
        EXPECT_EQ(colours[0], c.colour) << c.distance;
        EXPECT_EQ(list.GetRows().size(), c.colour == kUntouched ? 0u : 1u) << c.distance;
    }
    group.SetModelColour({1, 1, 1, 1});
    EXPECT_EQ(colours[0], 0x80FFFFFF);
}

#include "common/code/scene/geometry/BFPolygonalModel.h"
#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/scene/view/BFDrawBatchList.h"
#include "common/code/scene/view/BFSortedDrawQueue.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Two boxes, 10 and 40 in front of the camera.
struct ModelNodeTest : testing::Test {
    ModelNodeTest()
    {
        camera.mNear = 0.1f;
        camera.mFar = 100;
        camera.SetDrawQueue(&queue);
        camera.SetBatchList(&list);
        camera.UpdateMatrices();
        model.BuildCube(1);
        const auto far = model.GetSubMesh(0)->Copy(0);
        model.AddSubMesh(far);
        model.SetPosition({10, 0, 0});
        for (std::uint32_t i = 0; i < 2; ++i) {
            materials[i] = BFRef<TestMaterial>::Take(new TestMaterial);
            model.GetSubMesh(i)->SetMaterial(materials[i].Get());
        }
        model.SetLocalSphere({{15, 0, 0}, 20});
        model.UpdateTransform();
        far->SetLocalSphere({{30, 0, 0}, 2});
        far->OnOwnerMoved();
        near = {model.GetSubMesh(0), false, {10, 0, 0}, 0};
        other = {model.GetSubMesh(1), false, {10, 0, 0}, 0};
    }

    TestRenderer renderer;
    BFSortedDrawQueue queue;
    BFDrawBatchList list;
    BFCamera camera;
    BFPolygonalModel model;
    BFRef<TestMaterial> materials[2];
    TestDrawing near, other;
};

} // namespace

TEST_F(ModelNodeTest, DrawsVisibleParts)
{
    model.Draw(camera, 0);
    EXPECT_THAT(renderer.mDrawn, ElementsAre(near, other));
    EXPECT_EQ(renderer.GetCurrentNode(), &model);

    renderer.mDrawn.clear();
    camera.mFar = 30; // the second box is beyond it
    camera.UpdateMatrices();
    model.Draw(camera, 0);
    EXPECT_THAT(renderer.mDrawn, ElementsAre(near));
    EXPECT_EQ(camera.GetActivePlanes(), 0x3F);

    renderer.mDrawn.clear();
    model.GetSubMesh(0)->SetHidden(true);
    model.Draw(camera, 0);
    model.SetHidden(true);
    model.Draw(camera, 0);
    EXPECT_THAT(renderer.mDrawn, IsEmpty());
}

TEST_F(ModelNodeTest, DefersSortedAndBatchedParts)
{
    BFLightNode light;
    model.GetSubMesh(0)->AddPassEntry(light, 0);
    model.GetSubMesh(0)->SetSortedDraw(true, false);
    model.GetSubMesh(1)->SetBatchedDraw(true, false);
    camera.mSortedDraw = camera.mBatching = true;
    near.queued = other.queued = true;
    near.lights = 1;
    model.Draw(camera, 0);
    EXPECT_THAT(renderer.mDrawn, IsEmpty());
    list.FlushBatches(camera);
    queue.Flush(camera);
    EXPECT_THAT(renderer.mDrawn, ElementsAre(other, near));

    renderer.mDrawn.clear();
    renderer.SetDrawFade(0.5f); // fading models are sorted entirely
    model.Draw(camera, 0);
    list.FlushBatches(camera);
    EXPECT_THAT(renderer.mDrawn, IsEmpty());
    queue.Flush(camera);
    EXPECT_EQ(renderer.mDrawn.size(), 2u);
}

TEST_F(ModelNodeTest, CollectsGlowingParts)
{
    materials[1]->mMaterial.mHighlight = {0xFFFF0000, 1, {0, 1, 0}};
    model.Draw(camera, 0);
    ASSERT_EQ(list.GetRows().size(), 1u);
    EXPECT_EQ(list.GetRows()[0].buckets[0].colour, 0xFFFF0000u);
}

TEST_F(ModelNodeTest, PropertyTextDefinesTheVariant)
{
    static std::byte image;
    materials[0]->mTexture = reinterpret_cast<BFSurface*>(&image); // it is never dereferenced
    const struct {
        const char* text;
        float colour; // 0: none
        BFBatchKey highlight;
    } kCases[] = {
        {"", 0, {}},
        {"si(255)", 1, {}},
        {"wood si(51) old", 0.2f, {}},
        {"si(510)", 1, {}},
        {"si(51", 0, {}},
        {"glow(300,0,-1,1)", 0, {}},
        {"si(0)glow(300,0,-1,1)5)2.5)", 0, {0xFFFF00FF, 2.5f, {0, 1, 5}}},
        {"glow(1,2,3,0)(5)(2.5)", 0, {}},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.text);
        const BFString text(c.text);
        materials[0]->mPropertyText = &text;
        model.BuildVariants();
        BFGeometry* const normal = model.GetSubMesh(0);
        normal->SetDrawGroup(2, false);
        model.ToggleVariants();
        const BFPCPrimitive& look = *model.GetSubMesh(0)->GetMaterial();
        EXPECT_NE(model.GetSubMesh(0), normal);
        EXPECT_EQ(model.GetSubMesh(0)->GetDrawGroup(), 2u);
        EXPECT_EQ(look.Has(BFPCPrimitive::kHasColour),
                  std::string_view(c.text).find("si(") != std::string_view::npos &&
                      c.text != std::string_view("si(51"));
        if (c.colour > 0) {
            EXPECT_NEAR(look.GetOwnColour().green, c.colour, 1e-6);
        }
        EXPECT_EQ(look.GetProperties().mHighlight.colour, c.highlight.colour);
        EXPECT_EQ(look.GetProperties().mHighlight.bytes, c.highlight.bytes);
        EXPECT_EQ(look.GetProperties().mHighlight.strength, c.highlight.strength);
        model.ToggleVariants();
        EXPECT_EQ(model.GetSubMesh(0), normal);
        EXPECT_FALSE(model.AreVariantsActive());
    }
}

TEST_F(ModelNodeTest, DarkmapVariantOnlyReplacesTheMaterial)
{
    materials[1]->mHasDarkmap = true;
    model.BuildVariants();
    model.SetVariantMaterial(1, materials[0]);
    BFGeometry* const part = model.GetSubMesh(1);
    model.ToggleVariants();
    EXPECT_EQ(model.GetSubMesh(1), part);
    EXPECT_EQ(part->GetMaterial(), materials[0].Get());
    model.RemoveSubMesh(*model.GetSubMesh(0)); // also removes its variant
    model.ToggleVariants();
    EXPECT_EQ(part->GetMaterial(), materials[1].Get());
}

TEST_F(ModelNodeTest, AppliesColours)
{
    materials[0]->mStateFlags |= BFPCPrimitive::kHasColour | BFPCPrimitive::kHalvesColour;
    materials[0]->mColor = {1, 0, 0, 1};
    const auto colours = [this] {
        return std::vector{model.GetSubMesh(0)->Get<kPackedColours>()[0],
                           model.GetSubMesh(1)->Get<kPackedColours>()[0]};
    };
    model.ApplyColour({0, 1, 0, 1}, false);
    EXPECT_THAT(colours(), ElementsAre(0xFF800000, 0xFF00FF00));
    materials[1]->mHasDarkmap = true;
    model.ApplyColour({0, 0, 1, 1}, true);
    EXPECT_THAT(colours(), ElementsAre(0xFF0000FF, 0xFFFFFFFF));
}

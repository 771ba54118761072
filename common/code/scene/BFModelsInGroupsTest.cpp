/*
 * Tests how groups treat the models below them, with a stand-alone model that records the last
 * colour and the state of its variants. The first test builds a small tree and searches it by
 * helper point, name and serial, then switches variants and detaches a model. The second moves a
 * camera along x and reads back the alpha that a fade group gives its model, together with the
 * rows left in the batch list.
 */
#include "common/code/scene/BFDrawBatchList.h"
#include "common/code/scene/BFFadeGroupNode.h"
#include "common/code/scene/BFSortedDrawQueue.h"
#include "common/code/scene/TestRenderer.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

using testing::ElementsAre;

// Two parts, of which the first has one triangle that looks along x.
class TestModel : public BFModelNode {
public:
    explicit TestModel(const char* name) { mName = name; }

    std::uint32_t GetSubMeshCount() const override { return std::uint32_t(mParts.size()); }
    // The parts are held by value, so their addresses are fixed and a test can compare against
    // them.
    BFSceneNode* GetSubMesh(std::uint32_t index) override { return &mParts[index]; }
    void SetSubMeshColour(std::uint32_t, const BFColor& colour) override { mColour = colour; }
    BFTriangle GetTriangle(std::uint32_t, std::uint32_t) override
    {
        // The order of the corners gives the direction: (0, 0, 1) x (0, -1, 0) = (1, 0, 0), so it
        // faces positive x.
        return {{0, 0, 0}, {0, 0, 1}, {0, -1, 0}};
    }
    void ApplyColour(const BFColor& colour, bool) override { mColour = colour; }
    void NormalizeColours() override {}
    void MarkColoursChanged() override {}
    void SetSubMeshFlag25(bool) override {}
    bool AreVariantsActive() const override { return mVariants; }
    // A second call undoes the first, which lets a test notice one toggle too many.
    void ToggleVariants() override { mVariants = !mVariants; }

    std::array<BFSceneNode, 2> mParts;
    BFColor mColour;
    bool mVariants = false;
};

// The caller gets a reference of its own, so the model survives being detached from the group.
BFRef<TestModel> AddModel(BFGroupNode& group, const char* name)
{
    auto model = BFRef<TestModel>::Take(new TestModel(name));
    group.AddChild(model);
    return model;
}

BFRef<BFGroupNode> AddGroup(BFGroupNode& group)
{
    auto child = BFRef<BFGroupNode>::Take(new BFGroupNode);
    group.AddChild(child);
    return child;
}

} // namespace

TEST(BFGroupNode, FindsWhatItsModelsHold)
{
    BFGroupNode root;
    const BFRef<BFGroupNode> first = AddGroup(root), second = AddGroup(root);
    const BFRef<TestModel> bare = AddModel(*first, "wheel"), gun = AddModel(*second, "gun");
    gun->GetHelperPoints() = {{"Muzzle_1", {1, 0, 0}}, {"Muzzle_2", {2, 0, 0}}, {"Grip", {3, 0, 0}}};

    // Case does not matter here: GRIP finds Grip.
    EXPECT_EQ(root.FindHelperPoint("GRIP", true), &gun->GetHelperPoints()[2]);
    // The spelling is exact this time, so it is the flag that stops the search from reaching the
    // model two levels down.
    EXPECT_EQ(root.FindHelperPoint("Grip", false), nullptr);
    std::vector<BFHelperPoint*> muzzles;
    // The name works as a prefix: both muzzles match, in their stored order, and Grip does not.
    root.CollectHelperPoints("Muzzle", muzzles, true);
    EXPECT_THAT(muzzles, ElementsAre(&gun->GetHelperPoints()[0], &gun->GetHelperPoints()[1]));
    EXPECT_EQ(root.FindModelByPrefix("gu"), gun.Get());
    EXPECT_EQ(root.FindBySerial(gun->mParts[1].GetSerial()), &gun->mParts[1]);

    root.ApplyVisibilityMode(1);
    EXPECT_TRUE(bare->mVariants && gun->mVariants);
    // Asking for the mode already set must not toggle again, or the variants would be back to
    // false.
    root.ApplyVisibilityMode(1);
    EXPECT_TRUE(bare->mVariants && gun->mVariants);

    // The wheel comes first in child order. Once it is gone the search passes the emptied group
    // and reaches the gun.
    EXPECT_EQ(root.DetachFirstModel(true).Get(), bare.Get());
    EXPECT_EQ(root.FindFirstModel(true), gun.Get());
}

TEST(BFFadeGroupNode, GrowsDenserWithTheDistance)
{
    TestRenderer renderer;
    BFSortedDrawQueue queue;
    BFDrawBatchList list;
    BFCamera camera;
    camera.SetDrawQueue(&queue);
    camera.SetBatchList(&list);
    camera.mSortedDraw = true;
    BFFadeGroupNode group;
    const BFRef<TestModel> card = AddModel(group, "glow");
    group.UpdateTransform();
    const struct {
        float distance;
        // The values fit a ramp from 0 at distance 1 to 128 at 11, flat beyond: 6 is half way and
        // gives 64. At -5 the camera is behind the triangle.
        float alpha; // out of 255; none: not drawn
    } kCases[] = {{-5, -1}, {0.5f, 0}, {1, 0}, {6, 64}, {11, 128}, {50, 128}};
    for (const auto& c : kCases) {
        camera.mEye = {c.distance, 0, 0};
        camera.UpdateMatrices();
        // A mark no drawing would leave: if the group skips the model, the check below reads -1.
        card->mColour.alpha = -1.0f / 255;
        list.Reset();
        group.Draw(camera, 0);
        EXPECT_NEAR(card->mColour.alpha * 255, c.alpha, 1e-3) << c.distance;
        // Alpha 0 still counts as drawn and leaves its row; just the view from behind leaves none.
        EXPECT_EQ(list.GetRows().size(), c.alpha < 0 ? 0u : 1u) << c.distance;
    }
    // The black must not reach the model, whose red stays 1.
    group.SetModelColour({0, 0, 0, 0});
    EXPECT_EQ(card->mColour.red, 1);
}

/*
 * Tests that deferred geometry is drawn in the right order and with the state it had when it was
 * added. Each test hands parts to the camera, which passes them to a sorted queue or a batch list,
 * and then triggers the drawing. The parts append their numbers to a shared log, which shows the
 * order.
 */
#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/scene/view/BFDrawBatchList.h"
#include "common/code/scene/view/BFSortedDrawQueue.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

struct Part : BFSceneNode { // geometry that records when it is drawn
    explicit Part(std::vector<int>& drawn, int id) : log(drawn), number(id) {}
    void DrawImmediate(BFCamera& camera, int) override
    {
        log.push_back(number);
        lights = camera.GetLights().size();
        place = BFRenderer::Get()->GetWorldMatrix().r3.XYZ();
    }

    std::vector<int>& log;
    int number;
    std::size_t lights = 0;
    BFVector3 place;
};

// The renderer is declared first, so it is registered before the camera and node are constructed
// and is destroyed after them.
struct DrawQueueTest : testing::Test {
    TestRenderer renderer;
    BFCamera camera;
    BFXformObject node;
    std::vector<int> log;
};

} // namespace

TEST_F(DrawQueueTest, DrawsFromBackToFront)
{
    const struct {
        std::uint32_t priority;
        float distance;
    } kParts[] = {{0, 5}, {0, 20}, {0, 12}, {2, 1}, {0, 12}};
    BFSortedDrawQueue queue;
    camera.SetDrawQueue(&queue);
    BFLightNode light;
    std::vector<Part> parts;
    // Parts are referred to by address until they are drawn, so the vector must not reallocate.
    parts.reserve(std::size(kParts));
    node.SetPosition({7, 0, 0});
    node.UpdateTransform();
    camera.PushLight({&light, 1});
    for (const auto& [priority, distance] : kParts) {
        Part& part = parts.emplace_back(log, int(parts.size()));
        part.SetQueuePriority(priority);
        // The sphere's near side is at `distance` from the origin.
        part.SetWorldSphere({{distance + 1, 0, 0}, 1});
        EXPECT_TRUE(camera.DrawThroughListener(part, node, 0));
    }
    camera.PopLight();
    // Moving the node and removing the light before drawing proves that both were captured when
    // the part was added.
    node.SetPosition({});
    node.UpdateTransform();
    camera.EndListener();
    // Part 3 comes first for its higher priority despite being nearest; 2 and 4 are equally far
    // and keep the order in which they were added.
    EXPECT_THAT(log, ElementsAre(3, 1, 2, 4, 0));
    EXPECT_EQ(parts[0].lights, 1u); // the light that shone on it when it was added
    EXPECT_EQ(parts[0].place, (BFVector3{7, 0, 0}));
    EXPECT_TRUE(renderer.GetLightRegistry().GetLights(BFLightRegistry::kDynamic).empty());
    camera.EndListener();
    EXPECT_EQ(log.size(), 5u);
}

TEST_F(DrawQueueTest, DrawsPartsOfOneMaterialTogether)
{
    BFDrawBatchList list;
    camera.SetBatchList(&list);
    BFLightNode light;
    std::vector<Part> parts;
    parts.reserve(6);
    for (const std::size_t material : {0u, 1u, 0u, 1u, 0u, 2u}) {
        const int number = int(parts.size());
        Part& part = parts.emplace_back(log, number);
        part.SetMaterial(renderer.mMaterials[material].Get());
        if (number == 2) {
            camera.PushLight({&light, 0}); // a separate batch, drawn next to the other of its material
        }
        camera.CollectNode(part, node, number == 1, 0);
        if (number == 2) {
            camera.PopLight();
        }
    }
    camera.EndCollect();
    // Parts 0 and 4 share a batch, and 2 follows because its material is the same. Part 1 is in
    // the second list, so it comes last and doesn't join 3.
    EXPECT_THAT(log, ElementsAre(0, 4, 2, 3, 5, 1));
    EXPECT_EQ(parts[2].lights, 1u);
    camera.EndCollect();
    EXPECT_EQ(log.size(), 6u);
}

TEST_F(DrawQueueTest, GroupsGlowingPartsByKindAndColour)
{
    BFDrawBatchList list;
    camera.SetBatchList(&list);
    Part part(log, 0), card(log, 1);
    // The second part differs from the first only in colour and gets a new bucket; the third
    // differs in strength and gets a new row.
    camera.CollectPart(part, nullptr, node, {0xFF0000, 0.5f, {1, 2, 3}}, 0);
    camera.CollectPart(part, &card, node, {0x00FF00, 0.5f, {1, 2, 3}}, 0);
    camera.CollectPart(part, nullptr, node, {0x00FF00, 0.6f, {1, 2, 3}}, 0);
    ASSERT_EQ(list.GetRows().size(), 2u);
    ASSERT_EQ(list.GetRows()[0].buckets.size(), 2u);
    BFDrawBatchList::DrawRow(camera, list.GetRows()[0]);
    EXPECT_EQ(log.size(), 1u); // only the overlay with a card
    BFDrawBatchList::DrawRowBucket(camera, list.GetRows()[0].buckets[0]);
    EXPECT_EQ(log.size(), 2u);
    camera.BeginCollect();
    EXPECT_TRUE(list.GetRows().empty());
}

/*
 * Tests the shapes, strips, copies, streams, ray picks and transform resets of polygonal models.
 * Many expected values follow from the corner order of BuildBox, where pool position i has its x,
 * y and z chosen by bits 0, 1 and 2, and vertices come in groups of four per side.
 */
#include "common/code/scene/geometry/BFPolygonalModel.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFRayPick.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

using Model = BFPolygonalModelBase;
using testing::ElementsAre;

} // namespace

TEST(BFPolygonalModel, BuildsShapes)
{
    const struct {
        const char* name;
        void (*build)(Model& model);
        std::uint32_t vertices, faces;
        BFVector3 min, max;
        bool twoSided;
    } kCases[] = {
        {"cone", [](Model& m) { m.BuildCone(4, 2, 90, 1); }, 5, 8, {-1, -1, 0}, {1, 1, 1}, true},
        {"cylinder", [](Model& m) { m.BuildCylinder(4, 0, 2, 1); }, 8, 16, {-1, -2, -2}, {1, 2, 2}, true},
        {"capsule",
         [](Model& m) { m.BuildCapsule({0, 1, 0}, {4, 0, 0}, 1); },
         38,
         72,
         {-1, 0, -1},
         {5, 2, 1},
         false},
        {"sphere", [](Model& m) { m.BuildSphere(4, 1); }, 20, 64, {-1, -1, -1}, {1, 1, 1}, true},
        {"box", [](Model& m) { m.BuildBox({1, 2, 3}); }, 24, 12, {-1, -2, -3}, {1, 2, 3}, false},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        Model model;
        c.build(model);
        // Building twice shows that StartShape removes the earlier part: the counts below would
        // not fit otherwise.
        c.build(model); // replaces the first
        const BFPolygonalGeometry& part = model.GetPart(0);
        EXPECT_EQ(model.GetSubMeshCount(), 1u);
        EXPECT_EQ(part.GetVertexCount(), c.vertices);
        EXPECT_EQ(part.GetFaceCount(), c.faces);
        EXPECT_TRUE(model.HasSoundIndices());
        const BFBox box = model.GetLocalBox();
        // The tolerance is for the capsule. Its rings have six corners and reach only sin(60
        // degrees) = 0.866 along y, which is 0.134 short of the radius.
        EXPECT_LT(BFVector3::Distance(box.min, c.min), 0.15f) << box.min;
        EXPECT_LT(BFVector3::Distance(box.max, c.max), 0.15f) << box.max;

        // Sums up the signed volume. It cancels out for two-sided shapes; the others are closed surfaces.
        float volume = 0;
        for (std::uint32_t i = 0; i < c.faces; ++i) {
            const BFTriangle t = part.GetTriangle(i);
            // Signed volume of the tetrahedron between the triangle and the origin. For a closed
            // surface the sum does not depend on where the origin is, so the capsule may lie off
            // centre.
            volume += t.a.Dot(t.b.Cross(t.c)) / 6;
        }
        if (c.twoSided) {
            EXPECT_NEAR(volume, 0, 1e-4);
        } else {
            const BFVector3 size = c.max - c.min;
            // Faces with mixed windings would cancel out in part and miss this bound. For the box,
            // the volume of 48 must exceed 24. The absolute value leaves open which way the faces
            // point.
            EXPECT_GT(std::abs(volume), 0.5f * size.x * size.y * size.z);
        }
    }
}

TEST(BFPolygonalModel, BoxHasAMatchingStrip)
{
    BFPolygonalModel model;
    model.BuildBox({1, 2, 3});
    const BFPolygonalGeometry& part = model.GetPart(0);
    EXPECT_EQ(part.GetKind(), BFGeometry::kStrips);
    EXPECT_THAT(part.Get<kStripLengths>(), ElementsAre(34));
    const auto strip = part.Get<kStripIndices>();
    std::vector<BFIndexedFace> faces;
    // Each index from the third on forms a triangle with the two before it, so 34 indices give 32
    // triangles. Of these, 20 only join the sides, such as 2, 3, 3, and 12 remain.
    for (std::size_t i = 2; i < strip.size(); ++i) {
        BFIndexedFace face = {std::uint16_t(strip[i - 2]), std::uint16_t(strip[i - 1]),
                              std::uint16_t(strip[i])};
        std::ranges::sort(face);
        // Sorting has put equal indices next to each other, so two comparisons find any
        // repetition.
        if (face[0] != face[1] && face[1] != face[2]) {
            faces.push_back(face);
        }
    }
    std::vector<BFIndexedFace> expected(part.Get<kFaces>().begin(), part.Get<kFaces>().end());
    std::ranges::for_each(expected, [](BFIndexedFace& face) { std::ranges::sort(face); });
    EXPECT_EQ(faces.size(), expected.size());
    model.BuildSphere(4, 1); // unsupported: the box stays
    EXPECT_EQ(model.GetPart(0).GetVertexCount(), 24u);
}

TEST(BFPolygonalModel, CopiesSharePositionsOnRequest)
{
    for (const bool isShared : {true, false}) {
        auto model = BFRef<BFPolygonalModel>::Take(new BFPolygonalModel);
        model->BuildCube(1);
        model->GetHelperPoints().resize(1);
        const BFRef<BFGeometryNode> copy = model->Clone(isShared ? BFGeometryNode::kShareAll : 0);
        auto& part = static_cast<BFPolygonalGeometry&>(*copy->GetSubMesh(0));
        // Changes the original after cloning, so the copy's part sees it only if both use the same
        // pool.
        model->GetPositions()[0] = {9, 9, 9};
        EXPECT_EQ(part.GetPosition(0), isShared ? BFVector3(9, 9, 9) : BFVector3(-1, -1, -1));
        // Helper points must belong to the copy, even when everything is shared.
        EXPECT_EQ(copy->GetHelperPoints()[0].owner, copy.Get());
        model = {};
        // Vertex 23 is the last corner of the last side, which is position 2: only y is at the
        // upper end.
        EXPECT_EQ(part.GetPosition(23), BFVector3(-1, 1, -1)); // the pool outlives the original
    }
}

TEST(BFPolygonalModel, SurvivesABinaryRoundTrip)
{
    BFGroupNode root;
    const auto model = BFRef<BFPolygonalModel>::Take(new BFPolygonalModel);
    model->BuildBox({1, 2, 3});
    root.AddChild(model);
    std::stringstream stream;
    ASSERT_TRUE(root.WriteBinary(stream));
    const std::string bytes = stream.str();
    BFGroupNode read;
    ASSERT_TRUE(read.ReadBinary(stream));
    auto& copy = static_cast<BFPolygonalModel&>(*read.GetChildren()[0]);
    EXPECT_EQ(copy.GetCode(), BFModelNode::kStripped);
    // Vertex 9 is the second corner of the third side, which is position 4: only z is at the upper
    // end.
    EXPECT_EQ(copy.GetPart(0).GetPosition(9), BFVector3(-1, -2, 3));
    EXPECT_EQ(copy.GetPart(0).Get<kStripIndices>().size(), 34u);

    // Too few positions for the indices.
    constexpr std::size_t kPositionBytes = 8 * 12, kEnd = 1;
    std::string fewer = bytes;
    // Changes the first byte of the position count, which precedes the positions, from 8 to 7. The
    // box still refers to position 7, which is now out of range.
    fewer[bytes.size() - kEnd - kPositionBytes - 4] = 7;
    std::istringstream damaged(fewer);
    EXPECT_FALSE(BFGroupNode().ReadBinary(damaged));

    model->GetSubMesh(0)->RemoveChannel(kPoolIndices);
    std::stringstream withoutPositions;
    // Writing does not check the indices, so the missing channel is noticed only on reading.
    ASSERT_TRUE(root.WriteBinary(withoutPositions));
    EXPECT_FALSE(BFGroupNode().ReadBinary(withoutPositions));
}

TEST(BFPolygonalModel, IsPickedByRays)
{
    Model model;
    model.BuildBox({1, 1, 1});
    model.SetPosition({10, 0, 0});
    model.SetScale(2);
    model.UpdateTransform();
    // The box spans x from 8 to 12 in the world, and y and z from -2 to 2. The straight ray meets
    // its sides away from their diagonals, where it would hit two triangles at once. The other
    // passes at y = 8, outside the bounds.
    const BFRay kStraight = {{0, 0.5f, 0.2f}, {1, 0, 0}}, kBeside = {{0, 8, 0}, {1, 0, 0}};
    const struct {
        const char* name;
        BFRay ray;
        BFRayPick pick;
        std::vector<float> distances; // 0 for bounds
    } kCases[] = {
        {"bounds", kStraight, {.boundsEndSearch = true}, {0}},
        {"everything", kStraight, {}, {0, 0, 8, 12}},
        {"triangles", kStraight, {.trianglesOnly = true}, {8, 12}},
        {"first", kStraight, {.boundsEndSearch = true, .stopAfterFirst = true, .trianglesOnly = true}, {8}},
        {"from the front", kStraight, {.trianglesOnly = true, .cullBackFaces = true}, {8}},
        {"beside", kBeside, {}, {}},
    };
    for (const auto& c : kCases) {
        BFRayPick pick = c.pick;
        pick.wantsTexture = pick.wantsNormal = true;
        model.IntersectRay(c.ray, pick);
        std::vector<float> distances;
        for (const BFRayPickHit& hit : pick.hits) {
            distances.push_back(std::round(hit.distance * 1000) / 1000);
            if (hit.distance > 0) {
                EXPECT_EQ(hit.point, BFVector3(hit.distance, 0.5f, 0.2f)) << c.name;
                // All vertices of a side have the same normal and the weights add up to 1, so
                // blending keeps its length.
                EXPECT_NEAR(std::abs(hit.normal.x), 1, 1e-5) << c.name;
            }
        }
        std::ranges::sort(distances);
        EXPECT_EQ(distances, c.distances) << c.name;
    }
}

TEST(BFPolygonalModel, StaysInPlaceWhenItsTransformIsReset)
{
    Model model;
    model.BuildCube(1);
    model.SetPosition({10, 0, 0});
    model.SetScale(2);
    // ResetTransform applies the stored world transform, so that has to be current first.
    model.UpdateTransform();
    model.ResetTransform();
    model.UpdateTransform();
    EXPECT_EQ(model.GetPositions()[7], BFVector3(12, 2, 2));
    EXPECT_EQ(model.GetWorld().scale, 1);
    EXPECT_TRUE(model.GetWorldSphere().Contains({12, -2, 2}, 0.01f));
    // Face 0 lies at z = -2 with its plane facing down, so the centre is 2 behind it. A plane from
    // before the reset would give another distance.
    EXPECT_NEAR(model.GetPart(0).Get<kFacePlanes>()[0].GetDistance({10, 0, 0}), -2, 1e-5);
}
